#pragma once

#include "compute/language/decoder_configuration.h"
#include "compute/program/kernels/packed_kernels.h"

#include <memory>
#include <vector>

namespace tindrel::compute
{

// The keys and values of the tokens read so far, for every layer. Grows with them, and lets go of those that
// attention no longer reaches.
class TokenMemory
{
public:
    explicit TokenMemory(const DecoderConfiguration &configuration);
    ~TokenMemory();

    int64_t count() const { return m_count; }
    void makeRoom(int64_t tokens); // for so many more
    void add(int64_t tokens) { m_count += tokens; }
    void clear();

    HeadMemory head(int64_t layer, int64_t head) const;
    void remember(int64_t layer, int64_t head, int64_t token, const float *key, const float *value);

private:
    using Piece = std::unique_ptr<std::byte[]>;
    struct Layer {
        std::vector<Piece> pieces; // none where attention no longer reaches
        std::vector<const std::byte *> places;
    };

    int64_t pieceBytes() const;
    void append(Layer &layer);
    void release(Piece piece);

    int64_t m_heads;
    int64_t m_channels;
    std::optional<int64_t> m_window;
    std::vector<Layer> m_layers;
    std::vector<Piece> m_unused;
    int64_t m_count = 0;
};

} // namespace tindrel::compute
