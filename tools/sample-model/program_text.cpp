/*
 * Spells a Program as the text of "model.mil", with two helpers that the metadata uses as well.
 * programText() takes inputs, statements and outputs in their given order; each statement goes
 * through statementText(), where arguments are names or literals and attributes are literals, and
 * a literal is its type followed by its value in parentheses. Everything here builds strings from
 * its parameters and keeps no state, so the order of calls doesn't matter.
 */
#include "program_text.h"

#include "files.h"

#include <cctype>
#include <cmath>
#include <cstdio>

namespace tindrel
{

namespace
{

using namespace compute;

std::string typeText(const ValueType &type)
{
    return "tensor<" + type.element + ", " + listed(type.shape) + ">";
}

// Types that don't begin with "fp" are rounded to whole numbers. Floats are written in
// hexadecimal, which loses no bits: 0.5 becomes 0x1p-1 and is read back as exactly the same value.
std::string numberText(const std::string &type, double value)
{
    if (type == "bool")
        return value != 0 ? "true" : "false";
    if (!type.starts_with("fp"))
        return std::to_string(std::llround(value));
    char text[32];
    std::snprintf(text, sizeof text, "%a", value);
    return text;
}

std::string valueText(const Literal &literal)
{
    if (const auto *blob = std::get_if<BlobReference>(&literal.value))
        return "BLOBFILE(path = tensor<string, []>(" + inQuotes(blob->path) +
               "), offset = tensor<uint64, []>(" + std::to_string(blob->offset) + "))";
    // Of several texts only the first is written, so the list must not be empty.
    if (const auto *texts = std::get_if<std::vector<std::string>>(&literal.value))
        return inQuotes(texts->front());
    std::string list;
    for (const double value : std::get<std::vector<double>>(literal.value))
        list += (list.empty() ? "" : ", ") + numberText(literal.type.element, value);
    // An empty shape means a single number, which has no brackets. More dimensions are not nested:
    // four whole numbers of shape [2, 2] come out flat, as [1, 2, 3, 4].
    return literal.type.shape.empty() ? list : "[" + list + "]";
}

std::string literalText(const Literal &literal)
{
    return typeText(literal.type) + "(" + valueText(literal) + ")";
}

std::string operandText(const Term &term)
{
    const auto *name = std::get_if<ValueName>(&term);
    return name ? name->name : literalText(std::get<Literal>(term));
}

std::string argumentText(const std::vector<Term> &terms)
{
    // One term stands bare; several, such as the parts of a concat, become "(a, b)".
    if (terms.size() == 1)
        return operandText(terms.front());
    std::string names;
    for (const Term &term : terms)
        names += (names.empty() ? "" : ", ") + operandText(term);
    return "(" + names + ")";
}

std::string statementText(const Statement &statement)
{
    // The attribute "name" repeats the name of the first result, so a statement needs at least
    // one.
    std::string results, arguments,
        attributes = "name = tensor<string, []>(" + inQuotes(statement.results.front().name) + ")";
    for (const Variable &result : statement.results)
        results += (results.empty() ? "" : ", ") + typeText(result.type) + " " + result.name;
    for (const auto &[name, terms] : statement.arguments)
        arguments += (arguments.empty() ? "" : ", ") + name + " = " + argumentText(terms);
    for (const auto &[name, literal] : statement.attributes)
        attributes += ", " + name + " = " + literalText(literal);
    return "            " + results + " = " + statement.operation + "(" + arguments + ")[" + attributes +
           "];\n";
}

} // namespace

std::string programText(const Program &program)
{
    std::string inputs, body, outputs;
    for (const Variable &input : program.inputs)
        inputs += (inputs.empty() ? "" : ", ") + typeText(input.type) + " " + input.name;
    for (const Statement &statement : program.statements)
        body += statementText(statement);
    for (const std::string &output : program.outputs)
        outputs += (outputs.empty() ? "" : ", ") + output;
    return "program(1.0)\n[buildInfo = dict<tensor<string, []>, tensor<string, []>>({})]\n{\n    func "
           "main<ios16>(" +
           inputs + ") {\n" + body + "        } -> (" + outputs + ");\n}\n";
}

std::string listed(const std::vector<int64_t> &numbers)
{
    std::string text;
    for (const int64_t number : numbers)
        text += (text.empty() ? "" : ", ") + (number < 0 ? "?" : std::to_string(number));
    return "[" + text + "]";
}

std::string histogramKey(const std::string &operation)
{
    std::string key = "Ios16.";
    // Underscores are dropped and the letter after each is raised, so "constexpr_lut_to_dense"
    // becomes "Ios16.constexprLutToDense".
    for (size_t i = 0; i < operation.size(); ++i)
        if (operation[i] != '_')
            key += i > 0 && operation[i - 1] == '_' ? static_cast<char>(std::toupper(operation[i]))
                                                    : operation[i];
    return key;
}

} // namespace tindrel
