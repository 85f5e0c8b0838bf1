import QtQuick
import Tindrel.Studio
import Tindrel.Ui

// Adds a style to the prompt, or takes it away.
Button {
    required property var swizzle // { title, text }
    readonly property bool chosen: Prompts.swizzles.includes(swizzle.text)

    look: Button.Lowkey
    text: swizzle.title
    alignment: Qt.AlignLeft
    color: chosen ? Theme.accent : Qt.alpha(Theme.primary, 0.76)
    font: Type.font(Type.Callout, Type.Monospaced, chosen ? Font.DemiBold : Font.Light)
    padding: 4
    horizontalPadding: 0
    Accessible.role: Accessible.CheckBox
    Accessible.checked: chosen
    onClicked: Prompts.toggleSwizzle(swizzle.text)
}
