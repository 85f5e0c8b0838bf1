#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// A second of shaking in a game controller, which grows or fades: Haptic.playRamp(Haptic.LowHigh). Without a
// controller nothing happens.
class Haptic : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    enum Mode { LowHigh, HighLow };
    Q_ENUM(Mode)

    Q_INVOKABLE static void playRamp(Mode mode);
    static double strengthAt(Mode mode, double time); // from 0 to 1, within that second
};

} // namespace tindrel
