#include "cards/card_layout.h"

#include <cmath>

namespace tindrel
{

CardLayout::CardLayout(const Columns &columns, int missing, const std::vector<float> &aspects)
    : m_columns(columns)
    , m_missing(missing)
{
    m_heights.reserve(aspects.size());
    for (const float aspect : aspects)
        m_heights.push_back(std::round(aspect * float(columns.width - columns.gap)));
    for (int row = 0; firstOf(row) < count(); ++row) {
        const auto highest =
            std::max_element(m_heights.begin() + firstOf(row), m_heights.begin() + firstOf(row + 1));
        m_tops.push_back(m_tops.back() + qreal(*highest) + columns.gap);
    }
}

QRectF CardLayout::placeOf(int card) const
{
    const int row = rowOf(card);
    const qreal height = m_heights[size_t(card)];
    const qreal spare = top(row + 1) - top(row) - height;
    return {placeInRow(card) * m_columns.width + m_columns.gap / 2, top(row) + std::floor(spare / 2),
            m_columns.width - m_columns.gap, height};
}

int CardLayout::rowAt(qreal y) const
{
    const auto ends = m_tops.begin() + 1;
    return int(std::upper_bound(ends, m_tops.end(), y) - ends);
}

int CardLayout::across(int card, int rows) const
{
    const int row = rowOf(card) + rows;
    if (row < 0 || firstOf(row) == count())
        return card;
    return std::min(firstOf(row) + placeInRow(card), firstOf(row + 1) - 1);
}

} // namespace tindrel
