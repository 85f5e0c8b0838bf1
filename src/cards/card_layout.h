#pragma once

#include <QRectF>
#include <algorithm>
#include <vector>

namespace tindrel
{

// Where cards stand: in columns of one width, and in rows as high as the highest card of each.
class CardLayout
{
public:
    struct Columns {
        int count = 1;
        qreal width = 0; // with the gap beside it
        qreal gap = 0;
        bool operator==(const Columns &) const = default;
    };

    CardLayout() = default;
    // `aspects` are the heights of the cards for their width. The first row may lack some cards at its end.
    CardLayout(const Columns &columns, int missing, const std::vector<float> &aspects);

    const Columns &columns() const { return m_columns; }
    int missing() const { return m_missing; }
    int count() const { return int(m_heights.size()); }

    QRectF placeOf(int card) const;
    int rowOf(int card) const { return (card + m_missing) / m_columns.count; }
    int columnOf(int card) const { return (card + m_missing) % m_columns.count; }
    int rowAt(qreal y) const; // the first that reaches below it, or the number of rows
    int firstOf(int row) const { return std::clamp(row * m_columns.count - m_missing, 0, count()); }
    qreal top(int row) const { return m_tops[size_t(row)]; }
    qreal height() const { return m_tops.back(); }

    int across(int card,
               int rows) const; // the card that many rows further down, or itself when there is none

private:
    int placeInRow(int card) const { return card - firstOf(rowOf(card)); } // the first row begins on the left

    Columns m_columns;
    int m_missing = 0;
    std::vector<float> m_heights; // of the cards
    std::vector<qreal> m_tops{0}; // of the rows, and the end of the last one
};

} // namespace tindrel
