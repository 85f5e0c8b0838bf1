#pragma once

#include <QElapsedTimer>

namespace tindrel
{

// When something was pressed.
//
// A busy window hears of keys late and several at once: their events tell when it was. But programs that type may tell
// no time, and on KDE's desktop each key that an input method hands on has the time of an older event.
struct Moment {
    Moment(quint64 told = 0) : told(told) { heard.start(); }

    // The pause between two keys in milliseconds, as told or as heard: the shorter one, in which nobody has seen more.
    qint64 since(const Moment &earlier) const;

    quint64 told; // by the event, in milliseconds
    QElapsedTimer heard;
};

} // namespace tindrel
