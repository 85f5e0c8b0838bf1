#pragma once

#include <QImage>

namespace tindrel::service
{

int drawingCount();

// One of the sample model's drawings for each number: first each of them once, then the other way round.
QImage samplePicture(int number, const QSize &size);

// The numbers of the pictures that move: for each of them the build makes a film.
constexpr int firstFilm = 130;
constexpr int filmCount = 28;

// What somebody may have typed to get it.
QString samplePrompt(int number);

} // namespace tindrel::service
