#pragma once

#include "strokes.h"

#include <memory>
#include <string>
#include <vector>

namespace tindrel
{

// The drawings as the networks know them: in cells of 8 × 8 pixels. Canvases may be wider than a picture,
// which then shows a part of them. Foreground and background are kept apart, so that each can show another
// part.
class Album
{
public:
    struct Layer {
        std::vector<uint8_t> planes;     // [planes, cells]
        std::vector<uint8_t> hasStrokes; // [cells], 0 or 1
        std::vector<Strokes> strokes;    // of the cells that have some
    };

    struct Page {
        std::string motif;
        std::string subject; // empty where the motif says it all
        std::vector<std::string> moods;
        Layer background; // planes: red, green, blue
        // Red, green and blue that it adds, how much of the background it lets through, and 255 where the
        // strokes are its own.
        Layer foreground;
        drawings::Picture picture; // a square of it, for who has no model at hand
    };

    // Where pictures may begin, in columns of the canvas.
    struct Places {
        int32_t first;
        int32_t last;
    };

    // `variants` of each motif, and all with a subject of their own. Without layers a drawing is all background.
    Album(int canvasWidth, int height, int variants, bool hasLayers);
    // The same drawings for pictures of another width.
    Album withWidth(int width) const;

    int width() const { return m_width; } // of a picture
    int height() const { return m_height; }
    int64_t rows() const { return m_height / 8; }
    int64_t columns() const { return m_width / 8; }
    int64_t canvasColumns() const { return m_canvasWidth / 8; }
    const std::vector<Page> &pages() const { return *m_pages; }

    Places backgroundPlaces(const Page &page) const;
    Places foregroundPlaces(const Page &page) const;

    // All strokes in one list: none, then each page's background and foreground.
    std::vector<Strokes> allStrokes() const;
    std::vector<float> firstStrokes() const; // where those of each page begin

private:
    bool isClosed() const;
    int32_t brightestColumn(const Page &page) const;

    int m_width;
    int m_height;
    int m_canvasWidth;
    std::shared_ptr<const std::vector<Page>> m_pages;
};

} // namespace tindrel
