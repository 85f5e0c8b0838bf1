import QtQuick
import Tindrel.Studio

// The videos of the library, below what the next one is made from.
ResultGrid {
    id: videos

    // Qt 6.4 makes no header in a file whose components are bound.
    header: VideoPanel {
        width: videos.width // qmllint disable
    }
    onHeaderItemChanged: positionViewAtBeginning()

    Connections {
        target: videos.headerItem
        function onHeightChanged() {
            if (videos.atYBeginning)
                videos.positionViewAtBeginning();
        }
    }
}
