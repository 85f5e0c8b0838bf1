#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace tindrel::compute
{

using Shape = std::vector<int64_t>;

// A value that crosses the border of a model: float32, row-major.
struct Tensor {
    Shape shape;
    std::vector<float> values;

    bool operator==(const Tensor &) const = default;
};

using NamedTensors = std::map<std::string, Tensor>;

// An input or output as the model declares it.
struct Feature {
    std::string name;
    std::string type;                                // "fp16", "fp32", "int32" …
    Shape shape;                                     // the default shape where the model is flexible
    std::vector<Shape> shapes;                       // every shape it accepts, when it enumerates them
    std::vector<std::pair<int64_t, int64_t>> ranges; // per dimension, when it accepts ranges
    bool isOptional = false;
};

// How a model's converter wrote attention: as it was, or taken apart head by head.
enum class AttentionImplementation { original, splitEinsum };

struct ModelOptions {
    int threads = 0;                      // 0: as many as pay on this machine
    std::optional<bool> reducedPrecision; // bfloat16 products; unset: where they are fast and pay
};

struct ModelSource;

// One network: a compiled model folder ("….mlmodelc"), or a program for open weights. Opening reads its
// description only; weights come with load(). Throws ModelError, which names the file, the operation
// and the way out.
class Model
{
public:
    Model(const std::filesystem::path &folder, ModelOptions options = {}); // NOLINT: a path stands for it
    explicit Model(ModelSource source, ModelOptions options = {});
    Model(Model &&) noexcept;
    Model &operator=(Model &&) noexcept;
    ~Model();

    const std::filesystem::path &path() const;
    const std::vector<Feature> &inputs() const;
    const std::vector<Feature> &outputs() const;
    const std::map<std::string, std::string> &userFields() const; // free texts of metadata.json
    AttentionImplementation attentionImplementation() const;

    void load();
    void unload();
    bool isLoaded() const;
    // What load() will take, in bytes. It is known from the shapes: no weights are read.
    size_t memoryToLoad();

    // Loads when needed. Inputs that the program doesn't declare are ignored; types are converted.
    NamedTensors predict(const NamedTensors &inputs);

private:
    struct Implementation;
    std::unique_ptr<Implementation> m;
};

} // namespace tindrel::compute
