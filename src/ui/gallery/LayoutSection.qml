pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

ColumnLayout {
    id: section

    Layout.fillWidth: true
    spacing: 32

    component Place: Rectangle {
        width: 240
        height: 200
        radius: Theme.smallRadius
        color: Theme.backgroundOff
        clip: true
    }

    GallerySection {
        title: "Layout"

        Place {
            ListView {
                id: list
                anchors.fill: parent
                model: 20
                delegate: Label {
                    required property int index
                    padding: Theme.spacing
                    text: "Row " + (index + 1)
                }
            }
            PullToRefresh {
                flickable: list
                loading: pause.running
                onRefresh: pause.start()
            }
            Timer { id: pause; interval: 1500 }
        }
        Place {
            Repeater {
                model: [3, 8]

                FittingScrollView {
                    id: row
                    required property int modelData
                    anchors { fill: parent; bottomMargin: modelData * 15 }

                    Row {
                        Repeater {
                            model: row.modelData
                            Button {
                                required property int index
                                text: "Tab " + (index + 1)
                                look: Button.Lowkey
                            }
                        }
                    }
                }
            }
        }
        Place {
            Label { anchors.centerIn: parent; scale: sheet.pageScale; text: "Page"; type: Type.Title }
            BottomSheet {
                id: sheet
                anchors.fill: parent
                displayType: BottomSheet.HalfScreen

                Label { anchors.horizontalCenter: parent.horizontalCenter; text: "Sheet" }
            }
        }
        Place {
            CurvedText { anchors.centerIn: parent; radius: 70; text: "Dreams in colour"; font: Type.font(Type.Title3) }
            CurvedText { anchors.centerIn: parent; radius: 40; text: "turned round"; rotate: true }
        }
        Button {
            text: "Popover"
            onClicked: popover.open()

            Popover {
                id: popover
                Slider { Accessible.name: "Value" }
            }
        }
        CStack { regularContent: Label { text: "Wide form" } }
        DStack {
            Label { text: "One" }
            Label { text: "Two"; type: Type.Title }
        }
    }
}
