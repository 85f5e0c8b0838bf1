#pragma once

#include <QAbstractNativeEventFilter>

namespace tindrel
{

// What ibus makes of a key, such as â, is a message of its own, and the letters behind it would overtake that. Here it is
// delivered, after the keys before it, as soon as X tells more. The messages of others wait for their turn.
class IbusInTurn : public QAbstractNativeEventFilter
{
public:
    IbusInTurn(); // does nothing where letters come in another way

    static void prepare(); // before the QGuiApplication is made

    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *result) override;
};

} // namespace tindrel
