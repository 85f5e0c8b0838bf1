pragma Singleton
import QtQuick

// Tells that somebody uses the application: every control reports hovering and pressing here.
QtObject {
    signal noticed
}
