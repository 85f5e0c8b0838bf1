/*
 * Prints what a compiled model folder contains: inputs, outputs, settings, the kind of attention
 * and how often each operation occurs. With --run it also loads the program, makes random tensors
 * for its inputs and runs it twice, profiling the second run. The description is printed first, so
 * it is there even when running the model fails. Errors reach main as exceptions and end the
 * program with 1, wrong usage with 2.
 */
#include "compute/parse_number.h"
#include "compute/program/loaded_program.h"
#include "compute/program/profile.h"
#include "compute/program/tensor_library.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <chrono>
#include <iomanip>
#include <iostream>
#include <random>

using namespace tindrel::compute;

namespace
{

// A shape {1, -1} with ranges {1, 1} and {1, 77} reads "1 × any (1 to 77)". Ranges may be fewer
// than dimensions; one whose ends are equal adds nothing.
std::string sizeText(const Feature &feature)
{
    std::string result;
    for (size_t i = 0; i < feature.shape.size(); i++) {
        const int64_t size = feature.shape[i];
        std::string text = size < 0 ? "any" : std::to_string(size);
        if (i < feature.ranges.size() && feature.ranges[i].first != feature.ranges[i].second)
            text += " (" + std::to_string(feature.ranges[i].first) + " to " +
                    std::to_string(feature.ranges[i].second) + ")";
        result += (result.empty() ? "" : " × ") + text;
    }
    return result;
}

void print(const char *title, const std::vector<Feature> &features)
{
    std::cout << title << '\n';
    // A width counts for one output only, so each column sets its own. Longer names push the rest
    // aside instead of being cut.
    for (const Feature &feature : features)
        std::cout << "  " << std::left << std::setw(28) << feature.name << ' ' << std::setw(6) << feature.type
                  << sizeText(feature) << '\n';
}

void describe(const std::filesystem::path &folder)
{
    const Description description = compiledModel(folder).description;
    print("Inputs", description.inputs);
    print("Outputs", description.outputs);
    if (!description.userFields.empty())
        std::cout << "Settings\n";
    for (const auto &[key, value] : description.userFields)
        std::cout << "  " << std::left << std::setw(28) << key << ' ' << value << '\n';

    const bool isSplit = description.attention == AttentionImplementation::splitEinsum;
    std::cout << "Attention\n  " << (isSplit ? "Split einsum" : "Original") << '\n';

    // Constants are left out, and the map lists the operations by name.
    std::map<std::string, int> counts;
    for (const Statement &statement : readProgram(folder).statements)
        if (!Constants::isConstant(statement))
            counts[statement.operation]++;
    std::cout << "Operations\n";
    for (const auto &[operation, count] : counts)
        std::cout << "  " << std::left << std::setw(28) << operation << ' ' << count
                  << (isSupported(operation, tensorLibrary()) ? "" : "  not supported") << '\n';
}

// Small enough to be a place in a list as well.
std::vector<Tensor> randomInputs(const LoadedProgram &program, const std::vector<Feature> &features)
{
    // Starts from the default seed, so each run of the tool gets the same numbers.
    std::mt19937 random;
    std::uniform_real_distribution<float> numbers(0, 1);
    std::vector<Tensor> result;
    for (const Variable &input : program.inputs()) {
        Tensor tensor{input.type.shape, {}};
        // Where the description has an input of the same name and number of dimensions, its shape
        // wins; otherwise the program's own stays.
        for (const Feature &feature : features)
            if (feature.name == input.name && feature.shape.size() == tensor.shape.size())
                tensor.shape = feature.shape;
        tensor.values.resize(size_t(elementCount(tensor.shape)));
        std::ranges::generate(tensor.values, [&] { return numbers(random); });
        result.push_back(std::move(tensor));
    }
    return result;
}

void run(const std::filesystem::path &folder, const ModelOptions &options)
{
    const auto start = std::chrono::steady_clock::now();
    // Counts from the top of this function, so the time printed below includes reading the model,
    // making the inputs and planning, not only load().
    const auto seconds = [&] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    LoadedProgram program(compiledModel(folder), options);
    const std::vector<Tensor> inputs = randomInputs(program, compiledModel(folder).description.inputs);
    std::vector<Sizes> shapes;
    for (const Tensor &input : inputs)
        shapes.push_back(input.shape);
    // The plan is chosen by the inputs' sizes, so the inputs exist first. It is held by reference,
    // and the same one is watched below.
    Plan &plan = program.planFor(shapes);
    program.load();
    std::cout << std::fixed << std::setprecision(2) << "Loaded in " << seconds() << " s, with "
              << double(plan.weightSize()) / 1e9 << " GB of weights and " << double(plan.memorySize()) / 1e9
              << " GB for values\n";
    program.run(inputs); // the first run is slower
    Profile profile;
    // Watched only from the second run on, so the first doesn't count in the profile.
    profile.watch(plan);
    program.run(inputs);
    std::cout << "One run\n";
    profile.print(std::cout);
}

} // namespace

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    QCommandLineParser options;
    options.setApplicationDescription("Describes a compiled model folder, and can try it.");
    options.addHelpOption();
    options.addPositionalArgument("folder", "A folder \"….mlmodelc\".");
    options.addOptions({
        {"run", "Run it on random input, and say where the time goes."},
        {"exact", "Don't use bfloat16."},
        {"threads", "How many; 0: as many as pay.", "number", "0"},
    });
    options.process(application);
    const auto threads = parseNumber<int>(options.value("threads").toStdString());
    // showHelp exits, so below there is exactly one folder and a thread count.
    if (options.positionalArguments().size() != 1 || !threads)
        options.showHelp(2);
    const std::filesystem::path folder = options.positionalArguments().constFirst().toStdString();
    try {
        describe(folder);
        // Without --exact the choice about bfloat16 is passed on as open, not as true.
        if (options.isSet("run"))
            run(folder, {*threads, options.isSet("exact") ? std::optional(false) : std::nullopt});
    } catch (const std::exception &error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
