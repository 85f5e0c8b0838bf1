#pragma once

#include "drawings/drawings.h"
#include "latent_space.h"

#include <string>
#include <vector>

namespace tindrel
{

// The pages as a Unet knows them. The direction that shows no colour makes comparing simple:
// - All are equally long, so that noise prefers none. What a pale picture lacks is a wave of its own.
// - A picture to compare with them carries `mark` there, and each page answers to it with half the length of its
//   colours, taken away. So the product of the two is greatest for the page that looks most like the picture.
struct Latents {
    std::vector<float> pages; // [pages, 4, height, width]
    float mark = 0;
};

// The drawings at one size, and what the networks must know of them.
class Album
{
public:
    struct Page {
        std::string motif;
        std::vector<std::string> moods;
        drawings::Picture picture; // each channel -1 … 1
    };

    Album(int width, int height, int variants); // of each motif, up to eight

    int width() const { return m_width; }
    int height() const { return m_height; }
    int latentWidth() const { return m_width / 8; }
    int latentHeight() const { return m_height / 8; }
    const std::vector<Page> &pages() const { return m_pages; }

    Latents latents(const LatentSpace &space) const;

private:
    int m_width;
    int m_height;
    std::vector<Page> m_pages;
};

// The mean colour of each block of pixels.
drawings::Picture reduced(const drawings::Picture &picture, int block);

} // namespace tindrel
