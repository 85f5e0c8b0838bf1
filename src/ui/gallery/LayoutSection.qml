pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Ui

GallerySection {
    id: section

    title: "Layout"

    component Place: Rectangle {
        width: 240
        height: 200
        radius: Theme.smallRadius
        color: Theme.backgroundOff
        clip: true
    }

    Specimen {
        name: "PullToRefresh"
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
    }
    Specimen {
        name: "FittingScrollView, with RouteButtons"
        Place {
            Repeater {
                model: [3, 8]

                FittingScrollView {
                    id: row
                    required property int modelData
                    property int chosen: 0
                    anchors { fill: parent; bottomMargin: modelData * 15 }

                    Row {
                        Repeater {
                            model: row.modelData
                            RouteButton {
                                required property int index
                                text: "Tab " + (index + 1)
                                strip: row.strip
                                current: row.chosen === index
                                onClicked: row.chosen = index
                            }
                        }
                    }
                }
            }
        }
    }
    Specimen {
        name: "BottomSheet"
        Place {
            Label {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 24
                scale: sheet.pageScale
                text: "Page"
                type: Type.Title
            }
            BottomSheet {
                id: sheet
                anchors.fill: parent
                displayType: BottomSheet.HalfScreen

                Label { anchors.horizontalCenter: parent.horizontalCenter; text: "Sheet" }
            }
        }
    }
    Specimen {
        name: "CurvedText"
        Place {
            CurvedText {
                anchors.centerIn: parent
                radius: 70
                text: "Dreams in colour"
                font: Type.font(Type.Title3)
                lift: 6
                underlineColor: Theme.accent
            }
            CurvedText { anchors.centerIn: parent; radius: 40; text: "turned round"; rotate: true }
        }
    }
    Specimen {
        name: "Popover"
        Button {
            text: "Seed"
            onClicked: popover.open()

            Popover {
                id: popover
                Slider { Accessible.name: "Value" }
            }
        }
    }
    Specimen {
        name: "CStack"
        CStack { regularContent: Label { text: "Wide form" } }
    }
    Specimen {
        name: "DStack"
        Label { text: "One" }
        Label { text: "Two"; type: Type.Title }
    }
}
