#include "compute/program/interpreter.h"

#include "compute/error.h"
#include "compute/program/description.h"

#include <dlfcn.h>
#include <set>

namespace tindrel::compute
{

namespace
{

const Operations &openOperations()
{
    static const Operations *operations = [] {
        void *library = dlopen("libtensor_operations.so", RTLD_NOW | RTLD_LOCAL);
        if (!library)
            throw ModelError(std::string("The tensor library cannot be opened: ") + dlerror());
        const auto open = reinterpret_cast<const Operations *(*)()>(dlsym(library, "tindrelOperations"));
        return open();
    }();
    return *operations;
}

ModelError failure(const std::filesystem::path &file, const Statement &statement, const std::string &what)
{
    return ModelError(file.string() + ", line " + std::to_string(statement.line) + ": " +
                      statement.operation + " \"" + statement.results.front().name + "\": " + what);
}

} // namespace

Interpreter::Interpreter(const std::filesystem::path &folder)
    : m_file(folder / "model.mil")
    , m_operations(openOperations())
{
    if (!std::filesystem::exists(m_file) && std::filesystem::exists(folder / "model.espresso.net"))
        throw ModelError(folder.string() +
                         ": holds an older kind of network, which is not supported. Choose a newer version "
                         "of the model.");
    try {
        m_program = parseProgram(readText(m_file));
    } catch (const ModelError &error) {
        throw ModelError(m_file.string() + ", " + error.what());
    }
    Constants constants(folder);
    std::set<std::string> unknown;
    for (const Statement &statement : m_program.statements) {
        if (!Constants::isConstant(statement)) {
            if (!m_operations.isKnown(statement.operation))
                unknown.insert(statement.operation);
            continue;
        }
        try {
            m_constants[statement.results.front().name] = constants.evaluate(statement);
        } catch (const ModelError &error) {
            throw failure(m_file, statement, error.what());
        }
    }
    if (!unknown.empty()) {
        std::string names;
        for (const std::string &name : unknown)
            names += (names.empty() ? "" : ", ") + name;
        throw ModelError(m_file.string() + ": uses operations that are not supported: " + names);
    }
    findLastUses();
}

void Interpreter::findLastUses()
{
    m_lastUses.resize(m_program.statements.size());
    std::set<std::string> seen(m_program.outputs.begin(), m_program.outputs.end());
    for (size_t i = m_program.statements.size(); i-- > 0;)
        for (const auto &[name, operands] : m_program.statements[i].arguments)
            for (const Operand &operand : operands)
                if (const auto *value = std::get_if<ValueName>(&operand);
                    value && seen.insert(value->name).second)
                    m_lastUses[i].push_back(value->name);
}

std::map<std::string, Array> Interpreter::run(std::map<std::string, Array> values) const
{
    Constants literals({});
    const auto find = [&](const std::string &name) -> const Array & {
        if (const auto found = values.find(name); found != values.end())
            return found->second;
        if (const auto found = m_constants.find(name); found != m_constants.end())
            return found->second;
        throw std::invalid_argument("there is no value \"" + name + "\"");
    };
    for (size_t i = 0; i < m_program.statements.size(); i++) {
        const Statement &statement = m_program.statements[i];
        if (Constants::isConstant(statement))
            continue;
        try {
            Arguments arguments;
            for (const auto &[name, operands] : statement.arguments)
                for (const Operand &operand : operands) {
                    const auto *value = std::get_if<ValueName>(&operand);
                    arguments[name].push_back(value ? find(value->name)
                                                    : literals.value(std::get<Literal>(operand)));
                }
            std::vector<Array> results = m_operations.run(statement.operation, arguments);
            for (size_t k = 0; k < std::min(results.size(), statement.results.size()); k++)
                values[statement.results[k].name] = std::move(results[k]);
        } catch (const std::exception &error) {
            throw failure(m_file, statement, error.what());
        }
        for (const std::string &name : m_lastUses[i])
            values.erase(name);
    }
    std::map<std::string, Array> outputs;
    for (const std::string &name : m_program.outputs)
        outputs[name] = find(name);
    return outputs;
}

} // namespace tindrel::compute
