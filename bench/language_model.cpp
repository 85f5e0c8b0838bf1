// How long a language model of usual size needs for a token, beside what the same threads need merely to read
// its weights and memory; and how fast it reads a prompt, beside oneDNN's product of two large matrices.
//
//   ninja -C build/release language_model && build/release/bench/language_model [LAYERS [busy]]
//
// Writes a model of made-up weights (32 layers: 2.3 GB) to the folder for temporary files first. With "busy",
// one core works on something else meanwhile.

#include "compute/language/language_decoder.h"
#include "compute/language/memory_use.h"
#include "compute/program/kernels/kernels.h"
#include "compute/program/steps/onednn.h"
#include "compute/program/threads.h"
#include "sample-model/decoder_writer.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <thread>

using namespace tindrel;
using namespace tindrel::compute;

namespace
{

double secondsOf(const std::function<void()> &work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double median(std::vector<double> values)
{
    std::ranges::nth_element(values, values.begin() + std::ptrdiff_t(values.size() / 2));
    return values[values.size() / 2];
}

void readAll(std::span<const uint64_t> memory)
{
    uint64_t sum = 0;
#pragma omp parallel for reduction(^ : sum) schedule(static)
    for (size_t i = 0; i < memory.size(); i++)
        sum ^= memory[i];
    volatile uint64_t kept = sum; // or the compiler leaves the reading out
    (void)kept;
}

// Operations a second.
double largeProduct()
{
    using namespace dnnl;
    constexpr int64_t size = 4096;
    const auto rows = memory::format_tag::ab, any = memory::format_tag::any;
    const auto type = Primitive::type(kernels().hasShort ? Kind::shortReal : Kind::real);
    const auto matrix = [](memory::data_type type, memory::format_tag order) {
        return memory::desc({size, size}, type, order);
    };
    const auto details = Primitive::choose<matmul>({}, matrix(type, rows), matrix(type, any),
                                                   matrix(memory::data_type::f32, rows));
    const memory x(details.src_desc(), Primitive::engine()), y(details.weights_desc(), Primitive::engine()),
        result(details.dst_desc(), Primitive::engine());
    for (const memory &matrix : {x, y})
        std::memset(matrix.get_data_handle(), 0, matrix.get_desc().get_size());
    const matmul product(details);
    stream stream(Primitive::engine());
    return 2.0 * size * size * size / secondsOf([&] {
               product.execute(stream, {{DNNL_ARG_SRC, x}, {DNNL_ARG_WEIGHTS, y}, {DNNL_ARG_DST, result}});
               stream.wait();
           });
}

} // namespace

int main(int count, char **arguments)
{
    const int layers = count > 1 ? std::atoi(arguments[1]) : 32;
    const DecoderForm form = fullSizeDecoder(layers);
    const auto folder = std::filesystem::temp_directory_path() / "bench_language_model";
    writeDecoder(folder, form, 1);
    const ThreadCount threads(std::max(coreCount() - 1, 1));
    std::jthread other;
    if (count > 2)
        other = std::jthread([](std::stop_token stop) {
            for (volatile int i = 0; !stop.stop_requested(); i = i + 1)
                ;
        });

    const int64_t before = MemoryUse::now().activeMemory;
    LanguageDecoder decoder(folder);
    std::filesystem::remove_all(folder); // stays readable as long as it is open
    constexpr int prompt = 512;
    const std::vector<int> tokens(prompt, 7);
    const double weights = double(layers) * (3072 * (9216.0 + 3072 + 16384) + 8192 * 3072.0);
    for (int run = 0; run < 3; run++) {
        decoder.forget();
        const double large = std::max(largeProduct(), largeProduct());
        const double speed = 2 * weights * prompt / secondsOf([&] { decoder.read(tokens); });
        std::printf(
            "A prompt of %d tokens: %.0f billion operations a second, %.2f of oneDNN's large product\n",
            prompt, speed / 1e9, speed / large);
    }

    const auto used = size_t(MemoryUse::now().activeMemory - before);
    std::vector<uint64_t> memory(used / sizeof(uint64_t), 1);
    std::vector<double> reading, answering;
    for (int i = 0; i < 40; i++) {
        reading.push_back(secondsOf([&] { readAll(memory); }));
        answering.push_back(secondsOf([&] { decoder.read({tokens.data(), 1}); }));
    }
    std::printf("%.2f GB in use. A token takes %.1f ms, reading as much memory %.1f ms: %.2f times as long\n",
                double(used) / 1e9, 1000 * median(answering), 1000 * median(reading),
                median(answering) / median(reading));
}
