pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

// The content of a toast: a message, or a question with its field or choices. The focus lies on what answers it: Return
// does so, unless another button has it, and Ctrl+Return in any case. From a name Return first leads to the password.
// Before what can't be undone the focus lies on "Cancel".
FocusScope {
    id: view

    required property var toast // a Toast

    signal answered(var answer) // true, a text, a number or the place of the choice
    signal cancelled

    readonly property alias password: passwordField.text
    readonly property bool isQuestion: true // not for whoever types on: late_questions.h
    readonly property bool asks: toast.kind >= Toast.Confirmation
    readonly property bool destructive: toast.destructive ?? false
    readonly property bool beginsOnAnswer: !destructive && (toast.kind === Toast.Confirmation || toast.kind === Toast.Explanation)
    readonly property bool hasHeader: toast.headline !== "" || toast.iconImage !== ""
    readonly property bool hasMessage: toast.kind <= Toast.Confirmation && toast.message !== ""
    readonly property color headerColor: toast.kind === Toast.Text ? Theme.secondary : Theme.tertiary

    function answer(): void {
        if (toast.kind === Toast.Text)
            answered(textField.text);
        else if (toast.kind === Toast.Number)
            answered(numberField.number);
        else if (toast.kind === Toast.Confirmation || toast.kind === Toast.Explanation)
            answered(true);
    }

    implicitWidth: 360
    implicitHeight: column.implicitHeight + 2 * Theme.padding

    // Taken from here before the page's own shortcuts see it.
    Keys.onShortcutOverride: (event) => event.accepted = isAnswer(event)
    Keys.onPressed: (event) => {
        event.accepted = isAnswer(event);
        if (!event.accepted)
            ScrollKeys.scroll(event, told);
        else if (passwordField.visible && textField.activeFocus && !(event.modifiers & Qt.ControlModifier))
            passwordField.forceActiveFocus(Qt.TabFocusReason);
        else
            answer();
    }
    function isAnswer(event: var): bool {
        const isReturn = event.key === Qt.Key_Return || event.key === Qt.Key_Enter;
        return isReturn && toast.kind !== Toast.Message;
    }

    ColumnLayout {
        id: column
        anchors.fill: parent
        anchors.margins: Theme.padding
        spacing: 12

        Flickable { // where the window is too low for it, this scrolls
            id: told
            visible: view.hasHeader || view.hasMessage
            clip: interactive
            interactive: contentHeight > height
            boundsBehavior: Flickable.StopAtBounds
            implicitHeight: words.implicitHeight
            contentHeight: words.implicitHeight
            ScrollBar.vertical: ScrollBar { policy: ScrollBar.AlwaysOn }
            Layout.fillWidth: true
            Layout.fillHeight: !choices.visible // which scroll instead
            Layout.maximumHeight: implicitHeight
            Layout.rightMargin: -Theme.spacing // the bar lies beside the words

            ColumnLayout {
                id: words
                width: told.width - Theme.spacing
                spacing: column.spacing

                RowLayout {
                    visible: view.hasHeader
                    spacing: Theme.spacing

                    Symbol {
                        visible: name !== ""
                        name: view.toast.iconImage
                        size: 18
                        color: view.headerColor
                    }
                    Label {
                        text: view.toast.headline
                        type: Type.Title3
                        color: view.headerColor
                        wrapMode: Text.Wrap
                        Layout.fillWidth: true
                    }
                }
                Divider {
                    visible: view.toast.kind === Toast.Number ? view.toast.headline !== "" && view.toast.iconImage !== ""
                                                              : view.hasHeader
                    Layout.fillWidth: true
                }

                Label {
                    visible: view.hasMessage
                    text: view.toast.message
                    type: Type.Body
                    color: Theme.secondary
                    wrapMode: Text.Wrap
                    Layout.fillWidth: true
                    Layout.bottomMargin: view.toast.kind === Toast.Message ? 0 : 4
                }
            }
        }
        TextField {
            id: textField
            visible: view.toast.kind === Toast.Text
            focus: view.toast.kind === Toast.Text
            framed: true
            placeholderText: view.toast.message
            text: view.toast.startText ?? "" // of a web page's question
            persistentSelection: true
            Component.onCompleted: selectAll()
            Accessible.name: placeholderText || view.toast.headline
            font: Type.font(Type.Title3)
            Layout.fillWidth: true
        }
        TextField {
            id: passwordField
            visible: view.toast.asksPassword ?? false // of a web page's server, with the name above
            framed: true
            placeholderText: qsTr("Password")
            echoMode: TextInput.Password
            font: Type.font(Type.Title3)
            Layout.fillWidth: true
        }
        TextField {
            id: numberField
            readonly property real startValue: view.toast.startValue
            readonly property real number: acceptableInput ? Number(text.replace(",", ".")) : startValue
            visible: view.toast.kind === Toast.Number
            focus: view.toast.kind === Toast.Number
            persistentSelection: true // the keys may come later, or go for a moment
            Component.onCompleted: selectAll() // a new number takes the old one's place
            framed: true
            placeholderText: view.toast.message
            text: String(Number.isInteger(startValue) ? startValue : Number(startValue.toPrecision(6)))
            validator: RegularExpressionValidator { regularExpression: /[-+]?([0-9]+([.,][0-9]*)?|[.,][0-9]+)[\r\n]*/ }
            Accessible.name: placeholderText || view.toast.headline
            font: Type.font(Type.Title3)
            Layout.fillWidth: true
        }
        ListView {
            id: choices
            visible: view.toast.kind === Toast.Selection
            focus: view.toast.kind === Toast.Selection
            model: visible ? view.toast.selections : []
            spacing: Theme.spacing
            clip: true
            implicitHeight: Math.min(contentHeight, 320)
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.maximumHeight: implicitHeight

            delegate: ToastButton {
                required property var modelData
                required property int index
                width: ListView.view.width
                text: modelData.title
                symbol: modelData.image
                symbolSize: 18
                alignment: Qt.AlignLeft
                onClicked: view.answered(index)
            }
        }

        RowLayout {
            visible: view.toast.kind !== Toast.Message
            spacing: Theme.spacing

            ToastButton {
                visible: view.asks
                text: qsTr("Cancel")
                focus: view.destructive
                color: Theme.secondary
                onClicked: view.cancelled()
            }
            ToastButton {
                visible: view.toast.kind !== Toast.Selection
                text: view.asks ? qsTr("Confirm") : qsTr("Dismiss")
                focus: view.beginsOnAnswer // which stays the same when the words change
                look: view.asks ? Button.Prominent : Button.Regular
                help: qsTr("Ctrl+Return")
                onClicked: view.answer()
            }
        }
    }

    component ToastButton: Button {
        color: Theme.accent
        material: false
        font: Type.font(Type.Title3)
        Layout.fillWidth: true
        Layout.preferredWidth: 1
    }
}
