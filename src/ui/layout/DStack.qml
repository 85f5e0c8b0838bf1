import QtQuick

// Lays its content out in a row, as there is room for it on a desktop.
Row {
    id: stack

    property int verticalAlignment: Qt.AlignVCenter

    spacing: 8
    onPositioningComplete: {
        for (let i = 0; i < children.length; ++i) {
            const child = children[i];
            const room = height - child.height;
            child.y = verticalAlignment === Qt.AlignTop ? 0 : verticalAlignment === Qt.AlignBottom ? room : room / 2;
        }
    }
}
