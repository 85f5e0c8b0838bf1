pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Ui

// Daily prices as candles: from the lowest to the highest as a line, from the first to the last as a body.
Rectangle {
    id: view

    required property var chart // { candles, prices, days }, all in shares of the room

    radius: 18
    clip: true
    gradient: Gradient {
        GradientStop { position: 0; color: Theme.backgroundOff }
        GradientStop { position: 1; color: Theme.backgroundOn }
    }
    Accessible.role: Accessible.Chart
    Accessible.name: qsTr("Prices")

    Item {
        id: room

        anchors { fill: parent; margins: Theme.largeRadius; rightMargin: 64; bottomMargin: 40 }

        Repeater {
            model: view.chart.prices

            Rectangle {
                id: line

                required property var modelData

                y: Math.round(modelData.place * room.height)
                width: room.width
                height: 1
                color: Theme.line

                Label {
                    x: parent.width + Theme.spacing
                    anchors.verticalCenter: parent.verticalCenter
                    text: line.modelData.text
                    type: Type.Caption
                    color: Theme.secondary
                }
            }
        }
        Repeater {
            model: view.chart.days

            Label {
                required property var modelData

                x: modelData.place * room.width - width / 2
                y: room.height + Theme.spacing
                text: modelData.text
                type: Type.Caption
                color: Theme.secondary
            }
        }
        Repeater {
            model: view.chart.candles

            Item {
                id: candle

                required property var modelData
                readonly property color color: modelData.rises ? Theme.accentGreen : Theme.accentRed

                x: Math.round(modelData.place * room.width)

                Rectangle {
                    x: -1
                    y: candle.modelData.high * room.height
                    width: 2
                    height: Math.max(1, candle.modelData.low * room.height - y)
                    color: Theme.secondary
                }
                Rectangle {
                    x: -3.5
                    y: candle.modelData.top * room.height
                    width: 7
                    height: Math.max(1, candle.modelData.bottom * room.height - y)
                    gradient: Gradient {
                        GradientStop { position: 0; color: Qt.lighter(candle.color, 1.12) }
                        GradientStop { position: 1; color: candle.color }
                    }
                }
            }
        }
    }
}
