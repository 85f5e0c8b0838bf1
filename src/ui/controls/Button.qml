pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Templates as T
import Tindrel.Ui

// Every button of the application. Its look sets the usual values; a page gives others where it needs them:
//
//   Button { text: qsTr("Publish"); symbol: "arrow.up"; look: Button.Prominent; busy: publish.running }
//   Button { look: Button.Icon; symbol: "xmark"; Accessible.name: qsTr("Close") }
//   Button { look: Button.Cell; radius: 24; contentItem: UserRow { … } }
T.Button {
    id: button

    enum Look {
        Regular, // on a translucent ground, with a border
        Prominent, // filled with its colour
        Lowkey, // the label alone
        Icon, // a symbol in a circle
        Cell // a row or a tile: a faint tint shows that it can be pressed
    }

    property int look: Button.Regular
    property string symbol
    property string trailingSymbol
    property real symbolSize: Theme.symbolSize
    property bool ruled: false // a line fills the room behind the text
    property int alignment: Qt.AlignHCenter
    property string help: text === "" && symbol !== "" ? Accessible.name : "" // when the pointer rests on it
    property bool helpBeside: false // and not below it
    property bool busy: false // shows the busy view in place of the label, and takes no press
    property Component busyView: Spinner {
        anchors.fill: parent
        color: button.labelColor
    }
    property color shadowColor: "transparent" // of a soft shadow behind the button

    readonly property bool active: down || hovered
    property color color: look === Button.Prominent ? Theme.accent
                          : look === Button.Regular || look === Button.Icon ? Qt.alpha(Theme.primary, 0.76)
                          : look === Button.Lowkey ? Theme.accent : Theme.primary
    property color fill: look === Button.Prominent ? color
                         : look === Button.Cell && active ? Theme.cellTint
                         : look === Button.Icon && active ? Qt.alpha(Theme.primary, 0.12) : "transparent"
    property bool material: look === Button.Regular || look === Button.Icon
    property real borderWidth: look === Button.Lowkey || look === Button.Cell ? 0 : 1
    property color borderColor: look !== Button.Icon && active ? Theme.accent : color
    property real radius: look === Button.Icon ? height / 2 : Theme.largeRadius
    property color tint: "transparent" // over the label
    property real pressedScale: look === Button.Cell ? 1 : 0.88

    // The pointer lights or shades the label, or the fill where that has the button's colour.
    readonly property color labelColor: look === Button.Prominent ? Qt.tint(Theme.accentText, tint)
                                        : shaded(Qt.tint(color, tint))
    function shaded(color: color): color {
        return hovered && look !== Button.Cell ? Qt.tint(color, Theme.hoverTint) : color;
    }

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    padding: 9
    horizontalPadding: look === Button.Icon ? padding : 15
    spacing: Theme.spacing
    hoverEnabled: true
    focusPolicy: Qt.TabFocus // a click leaves the keys to what somebody types in
    opacity: isOff && !busy ? 0.42 : 1
    font: Type.font(Type.Body)

    Accessible.name: text
    Accessible.onPressAction: if (enabled) clicked()
    Keys.onReturnPressed: event => press(event)
    Keys.onEnterPressed: event => press(event)
    function press(event: var): void {
        event.accepted = (event.modifiers & Qt.ControlModifier) === 0; // with Ctrl it is the page's
        if (event.accepted)
            clicked();
    }
    onHoveredChanged: Activity.noticed()
    onPressedChanged: Activity.noticed()

    enabled: !busy // a binding to return to: a plain value would be read while the page rests, and stay false
    Binding { // whatever the page binds it to
        target: button
        property: "enabled"
        value: false
        when: button.busy
    }

    // Switched off itself. While the whole page rests beneath something, it looks as it did before.
    property bool isOff: false
    Binding {
        target: button
        property: "isOff"
        value: !button.enabled
        when: button.parent?.enabled ?? true
        delayed: true // the button rests a moment before its parent tells that it does
        restoreMode: Binding.RestoreNone
    }

    Item { // a pointer handler in the button itself would let it take the right mouse button, too
        anchors.fill: parent
        HelpTag {
            text: button.opacity > 0 ? button.help : "" // one that isn't there yet explains nothing
            beside: button.helpBeside
            pressed: button.down
        }
    }

    property real labelScale: down ? pressedScale : 1
    Behavior on labelScale { NumberMotion { curve: Motion.press } }
    Binding {
        target: button.contentItem
        property: "scale"
        value: button.labelScale
    }
    Binding {
        target: button.contentItem
        property: "opacity"
        value: button.busy ? 0 : 1
    }

    contentItem: IconLabel {
        text: button.text
        symbol: button.symbol
        trailingSymbol: button.trailingSymbol
        symbolSize: button.symbolSize
        spacing: button.spacing
        ruled: button.ruled
        alignment: button.alignment
        color: button.labelColor
        font: button.font
    }

    background: Item {
        Lazy {
            anchors.fill: parent
            active: button.shadowColor.a > 0

            Shadow {
                radius: button.radius
                offset: 3
                glowRadius: 6
                color: button.shadowColor
            }
        }
        Panel {
            anchors.fill: parent
            visible: button.material
            radius: button.radius
        }
        Rectangle {
            anchors.fill: parent
            radius: button.radius
            color: button.look === Button.Prominent ? button.shaded(button.fill) : button.fill
            border.width: button.borderWidth
            border.color: button.borderColor
            Behavior on color { ColorMotion { curve: Motion.press } }
            Behavior on border.color { ColorMotion { curve: Motion.press } }
        }
        FocusRing {
            control: button
            radius: button.radius + 3
        }
    }

    Lazy {
        anchors.centerIn: parent
        width: Math.min(24, button.height - 6)
        height: width
        active: button.busy
        content: button.busyView
    }
}
