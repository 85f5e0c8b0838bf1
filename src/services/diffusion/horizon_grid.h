#pragma once

#include <QImage>

namespace tindrel
{

// A floor and a ceiling of squares, as a 360-degree image shows them: lines that lead a generated one.
QImage horizonGrid();

} // namespace tindrel
