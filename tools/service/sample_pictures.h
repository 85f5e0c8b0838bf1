#pragma once

#include <QImage>

namespace tindrel::service
{

int drawingCount();

// One of the sample model's drawings for each number: first each of them once, then the other way round. A
// size of another shape shows its middle.
QImage samplePicture(int number, const QSize &size);

// The numbers of the pictures that move: for each of them the build makes a film.
constexpr int firstFilm = 130;
constexpr int filmCount = 28;

// Some of these show what is all around, twice as wide as high. They follow each other, to fill rows of
// cards.
constexpr bool isSphere(int number)
{
    constexpr int first = firstFilm + 18;
    return number >= first && number < first + 6;
}
constexpr QSize sampleSize(int number, int side)
{
    return isSphere(number) ? QSize(side * 4 / 3, side * 2 / 3) : QSize(side, side);
}

// What somebody may have typed to get it.
QString samplePrompt(int number);

} // namespace tindrel::service
