import QtQuick
import QtQuick.Layouts
import Tindrel.Market
import Tindrel.Services
import Tindrel.Ui

// A key at one end of the line, and its value at the other. One with an address opens it over the page.
Item {
    id: row

    required property var figure // { key, value, colorIndicator, url }

    implicitHeight: line.implicitHeight

    Button {
        anchors { fill: parent; margins: -Theme.spacing / 2 }
        visible: String(row.figure.url) !== ""
        look: Button.Cell
        radius: Theme.smallRadius
        Accessible.name: row.figure.key
        onClicked: Presenter.showWebsite(row.figure.url)
    }
    RowLayout {
        id: line

        width: parent.width
        spacing: Theme.spacing

        Label {
            text: row.figure.key
            type: Type.Headline
            weight: Font.Light
            color: Qt.alpha(Theme.primary, 0.76)
            Layout.alignment: Qt.AlignTop
        }
        Label {
            text: row.figure.value
            type: Type.Headline
            weight: Font.Light
            color: ColorIndicator.colorOf(row.figure.colorIndicator)
            horizontalAlignment: Text.AlignRight
            wrapMode: /\s/.test(text) ? Text.Wrap : Text.NoWrap // a figure is cut rather than taken apart
            elide: Text.ElideRight
            Layout.fillWidth: true
            Layout.alignment: Qt.AlignTop
        }
    }
}
