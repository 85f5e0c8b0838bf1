#pragma once

#include <QObject>

namespace tindrel
{

// One press is one action: a key that is held goes on only with what moves, scrolls or edits text. For all
// windows, their shortcuts and whatever has the focus, from its making to its end.
class HeldKeys : public QObject
{
public:
    HeldKeys();

protected:
    bool eventFilter(QObject *receiver, QEvent *event) override;
};

} // namespace tindrel
