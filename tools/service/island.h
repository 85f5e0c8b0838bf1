#pragma once

// An invented island, to look at from above. Its places are points of the world's square (core/mercator.h).

#include "records/point_of_interest.h"

#include <QImage>

namespace tindrel::service::island
{

// Above the sea from 0; about 1 on the highest summit.
double heightAt(double x, double y);

QImage satellitePicture(int zoom, int x, int y);

// Some sixty, all on the island, each where its kind belongs.
const QList<PointOfInterest> &places();

} // namespace tindrel::service::island
