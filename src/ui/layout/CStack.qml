import QtQuick
import Tindrel.Ui

// Holds a wide and a compact form of its content; on a desktop it shows the wide one and never makes the other.
Lazy {
    required property Component regularContent
    property Component compactContent

    content: regularContent
}
