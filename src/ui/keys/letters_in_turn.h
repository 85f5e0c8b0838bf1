#pragma once

#include <QAbstractNativeEventFilter>

class QEvent;

namespace tindrel
{

// Letters come in the order in which they were typed, also in a busy window. What an input method or Qt itself makes of
// several keys, such as â, takes another way than the rest: it would pass the keys before it, or be passed by those behind.
class LettersInTurn : public QAbstractNativeEventFilter
{
public:
    LettersInTurn();

    static void prepare(); // before the QGuiApplication is made

    bool takes(QEvent &event);
    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *result) override;

private:
    bool m_isUnfinished = false; // what the input method has written, and may still change
};

} // namespace tindrel
