/*
 * Checks a program's arguments before anything is built from it. checkArguments walks the inputs
 * and then the statements in program order, while a Checker remembers the kind of each value
 * declared so far; a statement is checked against those kinds first and its results are recorded
 * after. Tables of names say which arguments an operation needs, which hold text and which must
 * hold reals. The first violation ends the walk with a ModelError.
 */
#include "compute/program/arguments.h"

#include "compute/error.h"
#include "compute/program/constants.h"

#include <algorithm>
#include <set>
#include <unordered_map>

namespace tindrel::compute
{

namespace
{

using Names = std::vector<std::string>;

// An operation without an entry needs just "x", which check falls back to. Optional arguments
// don't belong here, as a listed name that is absent is an error.
const std::map<std::string, Names> &required()
{
    static const Names x{"x"}, both{"x", "y"}, pool{"x", "kernel_sizes"}, weighted{"x", "weight"},
        joined{"values"};
    static const std::map<std::string, Names> result{
        {"add", both},
        {"avg_pool", pool},
        {"batch_norm", {"x", "mean", "variance"}},
        {"concat", joined},
        {"conv", weighted},
        {"conv_transpose", weighted},
        {"crop", {"x", "crop_height", "crop_width"}},
        {"depth_to_space", {"x", "block_size"}},
        {"einsum", {"values", "equation"}},
        {"equal", both},
        {"expand_dims", {"x", "axes"}},
        {"fill", {"shape"}},
        {"floor_div", both},
        {"gather", {"x", "indices"}},
        {"gather_along_axis", {"x", "indices"}},
        {"gather_nd", {"x", "indices"}},
        {"greater", both},
        {"greater_equal", both},
        {"less", both},
        {"less_equal", both},
        {"linear", weighted},
        {"logical_and", both},
        {"logical_or", both},
        {"logical_xor", both},
        {"matmul", both},
        {"max_pool", pool},
        {"maximum", both},
        {"minimum", both},
        {"mod", both},
        {"mul", both},
        {"not_equal", both},
        {"one_hot", {"indices", "one_hot_vector_size"}},
        {"pad", {"x", "pad"}},
        {"pixel_shuffle", {"x", "upscale_factor"}},
        {"pixel_unshuffle", {"x", "downscale_factor"}},
        {"pow", both},
        {"prelu", {"x", "alpha"}},
        {"range_1d", {"start", "end", "step"}},
        {"real_div", both},
        {"reshape", {"x", "shape"}},
        {"resize_bilinear", {"x", "target_size_height", "target_size_width"}},
        {"resize_nearest_neighbor", {"x", "target_size_height", "target_size_width"}},
        {"scaled_dot_product_attention", {"query", "key", "value"}},
        {"select", {"cond", "a", "b"}},
        {"slice_by_index", {"x", "begin", "end"}},
        {"slice_by_size", {"x", "begin", "size"}},
        {"space_to_depth", {"x", "block_size"}},
        {"stack", joined},
        {"sub", both},
        {"tile", {"x", "reps"}},
        {"transpose", {"x", "perm"}},
    };
    return result;
}

bool isText(const std::string &argument)
{
    // Whatever isn't listed has to be a number, so a new argument that holds text needs an entry,
    // or checkKind refuses it.
    static const std::set<std::string> names{"coordinates_mode", "dtype",        "equation",     "mode",
                                             "pad_type",         "output_dtype", "padding_mode", "name",
                                             "sampling_mode"};
    return names.contains(argument);
}

// Products and norms take reals, and give them.
bool takesReals(const std::string &operation)
{
    static const std::set<std::string> names{
        "avg_pool", "batch_norm", "conv",   "conv_transpose", "einsum",  "instance_norm",
        "l2_norm",  "layer_norm", "linear", "matmul",         "softmax", "scaled_dot_product_attention"};
    return names.contains(operation);
}

bool isOperand(const std::string &argument)
{
    // Among the arguments of an operation on reals, only these must be reals themselves: the "x"
    // of avg_pool is held to it, while its "kernel_sizes" may be integers.
    static const std::set<std::string> names{"x",    "y",    "weight",   "bias",  "values", "gamma",
                                             "beta", "mean", "variance", "query", "key",    "value"};
    return names.contains(argument);
}

// Holds the kinds of the values known so far, by name. A value used before its statement counts as
// unknown, so calls must keep the program's order.
class Checker
{
public:
    void check(const Statement &statement)
    {
        const auto found = required().find(statement.operation);
        for (const std::string &name : found == required().end() ? Names{"x"} : found->second)
            if (!statement.arguments.contains(name))
                throw ModelError("the argument \"" + name + "\" is missing");
        for (const auto &[name, terms] : statement.arguments) {
            // An empty tuple is refused, so that later code may take an argument's first value
            // without asking.
            if (terms.empty())
                throw ModelError("the argument \"" + name + "\" is empty");
            // Each term of a tuple is checked: one integer among the "values" of an einsum is
            // enough to fail.
            for (const Term &term : terms)
                checkKind(name, kindOf(term), takesReals(statement.operation) && isOperand(name));
        }
    }

    void add(const Statement &statement)
    {
        // A constant may be a text whatever its name is, so its result is recorded without a
        // check. Its kind matters where it is used: a text passes as "equation" and fails as "x".
        const bool isConstant = Constants::isConstant(statement);
        for (const Variable &result : statement.results) {
            // Spelled with its namespace, since the member kindOf hides the function for element
            // types.
            const Kind kind = compute::kindOf(result.type.element);
            if (!isConstant)
                checkKind(result.name, kind, takesReals(statement.operation));
            m_kinds[result.name] = kind;
        }
    }

    void add(const Variable &input)
    {
        m_kinds[input.name] = compute::kindOf(input.type.element);
        checkKind(input.name, m_kinds[input.name], false);
    }

private:
    Kind kindOf(const Term &term) const
    {
        if (const auto *literal = std::get_if<Literal>(&term))
            return compute::kindOf(literal->type.element);
        const std::string &name = std::get<ValueName>(term).name;
        const auto known = m_kinds.find(name);
        if (known == m_kinds.end())
            throw ModelError("there is no value \"" + name + "\"");
        return known->second;
    }

    static void checkKind(const std::string &name, Kind kind, bool isReal)
    {
        const bool wantsText = isText(name);
        if (wantsText != (kind == Kind::text))
            throw ModelError('"' + name + "\" should be a " +
                             (wantsText ? "text, but is a number" : "number, but is a text"));
        // Only Kind::real will do: booleans fail here just as integers do.
        if (isReal && kind != Kind::real)
            throw ModelError('"' + name + "\" should hold fractions, but holds whole numbers");
    }

    std::unordered_map<std::string, Kind> m_kinds;
};

} // namespace

void checkArguments(const Program &program)
{
    Checker checker;
    for (const Variable &input : program.inputs)
        checker.add(input);
    for (const Statement &statement : program.statements) {
        try {
            if (!Constants::isConstant(statement))
                checker.check(statement);
            // Comes after check, so that a statement can't take its own result as an argument.
            checker.add(statement);
        } catch (const ModelError &error) {
            throw ModelError("line " + std::to_string(statement.line) + ", " + statement.operation + " \"" +
                             statement.results.front().name + "\": " + error.what());
        }
    }
}

} // namespace tindrel::compute
