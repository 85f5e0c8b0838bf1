#pragma once

#include "compute/program/constants.h"
#include "compute/program/operations/operations.h"

#include <filesystem>

namespace tindrel::compute
{

// Runs a program statement by statement.
class Interpreter
{
public:
    // Reads the program and all of its constants. Throws ModelError.
    explicit Interpreter(const std::filesystem::path &modelFolder);

    const std::vector<Variable> &inputs() const { return m_program.inputs; }
    std::map<std::string, Array> run(std::map<std::string, Array> values) const;

private:
    void findLastUses();

    std::filesystem::path m_file;
    Program m_program;
    std::map<std::string, Array> m_constants;
    std::vector<std::vector<std::string>> m_lastUses; // the values that no later statement needs
    const Operations &m_operations;
};

} // namespace tindrel::compute
