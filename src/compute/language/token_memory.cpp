/*
 * Holds the keys and values of past tokens for each layer, in pieces of `memoryPiece` tokens for
 * all heads. makeRoom() has to come before remember(), which writes into pieces that exist.
 * Released pieces go to a store shared by the layers, and each move is counted as active or cached
 * memory.
 */
#include "compute/language/token_memory.h"

#include "compute/language/memory_use.h"

#include <algorithm>

namespace tindrel::compute
{

TokenMemory::TokenMemory(const DecoderConfiguration &configuration)
    : m_heads(configuration.keyHeads)
    , m_channels(configuration.headWidth)
    , m_window(configuration.window)
    , m_layers(size_t(configuration.layers))
{
}

TokenMemory::~TokenMemory()
{
    // First moves the pieces to the store or frees them; only then is the size of the store final
    // and can be taken off the count.
    clear();
    countMemory(0, -int64_t(m_unused.size()) * pieceBytes());
}

int64_t TokenMemory::pieceBytes() const
{
    constexpr int64_t numbers = 2, halfSize = 2; // a key and a value
    return m_heads * m_channels * memoryPiece * numbers * halfSize;
}

void TokenMemory::makeRoom(int64_t tokens)
{
    const int64_t needed = (m_count + tokens + memoryPiece - 1) / memoryPiece;
    // Pieces wholly before the window. With 5 pieces full and a window of 2, this is 3, and pieces
    // 0 to 2 go.
    const int64_t reached = m_window ? std::max<int64_t>(m_count - *m_window, 0) / memoryPiece : 0;
    for (Layer &layer : m_layers) {
        // Backwards up to the first empty slot, since older ones went earlier. Slots stay, so that
        // a token's piece keeps its index.
        for (int64_t i = reached - 1; i >= 0 && layer.pieces[size_t(i)]; i--)
            release(std::move(layer.pieces[size_t(i)]));
        while (int64_t(layer.pieces.size()) < needed)
            append(layer);
    }
}

void TokenMemory::append(Layer &layer)
{
    const bool isReused = !m_unused.empty();
    if (isReused) {
        layer.pieces.push_back(std::move(m_unused.back()));
        m_unused.pop_back();
    } else {
        layer.pieces.push_back(std::make_unique<std::byte[]>(size_t(pieceBytes())));
    }
    layer.places.push_back(layer.pieces.back().get());
    // A reused piece moves from cached to active; a new one only adds to active.
    countMemory(pieceBytes(), isReused ? -pieceBytes() : 0);
}

void TokenMemory::release(Piece piece)
{
    const bool isKept = int64_t(m_unused.size() + 1) * pieceBytes() <= cacheLimit;
    countMemory(-pieceBytes(), isKept ? pieceBytes() : 0);
    if (isKept)
        m_unused.push_back(std::move(piece));
}

void TokenMemory::clear()
{
    for (Layer &layer : m_layers) {
        for (Piece &piece : layer.pieces)
            if (piece)
                release(std::move(piece));
        layer = {};
    }
    m_count = 0;
}

HeadMemory TokenMemory::head(int64_t layer, int64_t head) const
{
    // A piece has the keys of all heads in its first half and the values in its second. The 2 is
    // the bytes per number, as in pieceBytes().
    const int64_t keys = head * m_channels * memoryPiece * 2;
    return {m_layers[size_t(layer)].places.data(), size_t(keys), size_t(keys + pieceBytes() / 2)};
}

void TokenMemory::remember(int64_t layer, int64_t head, int64_t token, const float *key, const float *value)
{
    const HeadMemory memory = this->head(layer, head);
    std::byte *piece = m_layers[size_t(layer)].pieces[size_t(token / memoryPiece)].get();
    packedKernels().remember(key, value, m_channels, piece + memory.keysAt, piece + memory.valuesAt,
                             token % memoryPiece);
}

} // namespace tindrel::compute
