pragma Singleton
import QtQuick
import Tindrel.Ui

// The colours of figures that say which way something goes.
QtObject {
    function colorOf(indicator: string): color {
        return indicator === "green" ? Theme.success : indicator === "red" ? Theme.error : Theme.hierarchyMedium;
    }
}
