import QtQuick

// Tells when the item it lies in is pressed, at each move while it is held, and when it is let go. What else the
// item does with the pointer goes on.
PointHandler {
    signal pressed
    signal released

    onActiveChanged: active ? pressed() : released()
    onPointChanged: {
        if (active && point.position !== point.pressPosition) // the first contact is told already
            pressed();
    }
}
