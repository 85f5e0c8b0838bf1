import QtQuick
import QtQuick.Layouts
import Tindrel.Studio
import Tindrel.Ui

// A tile with a number: pressed, it opens a slider; a double click on the value there, or Return, takes a typed one.
//
// It shows (value − subtractor) × multiplier between prefix and suffix.
PaletteTile {
    id: control

    property real value: 0
    property real min: 0
    property real max: 1
    property var defaultValue // without one there is nothing to go back to
    property string prefix
    property string suffix
    property int roundingLevel: 0
    property real subtractor: 0
    property real multiplier: 1

    readonly property real shownNumber: (value - subtractor) * multiplier
    readonly property string valueText: prefix + shownNumber.toFixed(roundingLevel) + suffix

    signal edited(real value)

    function askForNumber() {
        popover.close();
        question.ask(title, symbol, shownNumber);
    }

    numeric: true
    accent: popover.opened ? Theme.accent : Theme.hierarchyLow
    firstText: valueText
    secondText: title
    Accessible.description: valueText
    onClicked: popover.opened ? popover.close() : popover.open()
    onEnabledChanged: if (!enabled) popover.close() // something lies over the page
    onVisibleChanged: if (!visible) popover.close()

    Button {
        anchors.right: parent.right
        visible: control.defaultValue !== undefined && !(Math.abs(control.value - control.defaultValue) <= 1e-6)
                 && (control.hovered || hovered || popover.opened)
        look: Button.Lowkey
        color: Theme.tertiary
        symbol: "arrow.clockwise"
        symbolSize: 12
        padding: 7
        horizontalPadding: 7
        Accessible.name: qsTr("Reset %1").arg(control.title)
        onClicked: control.edited(control.defaultValue)
    }

    NumberQuestion {
        id: question
        onAnswered: number => control.edited(number / control.multiplier + control.subtractor)
    }

    Popover {
        id: popover

        ColumnLayout {
            spacing: 12

            Lazy {
                visible: false
                active: popover.opened
                PopoverKeys {}
            }
            RowLayout {
                Label {
                    text: control.title + ": "
                    type: Type.Title3
                    weight: Font.Light
                }
                Item {
                    Layout.fillWidth: true
                }
                Label {
                    text: control.valueText
                    type: Type.Title3
                    design: Type.Monospaced
                    weight: Font.Light
                }
                TapHandler {
                    gesturePolicy: TapHandler.ReleaseWithinBounds
                    onDoubleTapped: control.askForNumber()
                }
                HelpTag {
                    text: qsTr("Double-click to type a number (Return)")
                }
            }
            Slider {
                implicitHeight: 12
                from: control.min
                to: control.max
                value: control.value
                stepSize: Math.pow(10, -control.roundingLevel) / control.multiplier // the last digit that is shown
                focus: true
                Accessible.name: control.title
                Layout.preferredWidth: 268
                onMoved: control.edited(value)
                Keys.onReturnPressed: event => {
                    event.accepted = event.modifiers === Qt.NoModifier;
                    if (event.accepted)
                        control.askForNumber();
                }
            }
        }
    }
}
