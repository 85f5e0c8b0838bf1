import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// The words of the prompt.
RowLayout {
    id: tab

    function takeKeyboard() {
        field.forceActiveFocus();
    }

    spacing: Theme.spacing
    onVisibleChanged: if (visible) takeKeyboard()
    Connections {
        target: Prompts
        function onBegun() { tab.takeKeyboard(); }
    }

    PromptField {
        id: field

        placeholderText: qsTr("Enter a prompt...")
        text: Prompts.prompt
        color: DiffusionEngine.busy ? Theme.secondary : Theme.accent
        focus: true
        Layout.fillWidth: true
        Layout.fillHeight: true
        onEdited: Prompts.prompt = text
    }
    Button {
        id: more

        readonly property string inForce: Prompts.inForce // besides the prompt itself

        look: Button.Lowkey
        color: inForce === "" ? Theme.secondary : Theme.accent
        symbol: "slider.horizontal.3"
        padding: 6
        horizontalPadding: 6
        Accessible.name: qsTr("Negative prompt and styles")
        help: editor.opened ? "" : inForce || Accessible.name
        Layout.alignment: Qt.AlignTop
        onClicked: editor.opened ? editor.close() : editor.open()

        Popover {
            id: editor

            readonly property bool covered: !tab.enabled // something lies over the page
            property bool led: false // to what covers it
            property string left: "" // the page on which the command palette came over it

            function resume() { // unless the palette has led on
                if (!covered && Router.path === left)
                    open();
            }

            onCoveredChanged: {
                if (covered) {
                    led = opened;
                    left = opened && Presenter.paletteOpen ? Router.path : "";
                    close();
                } else if (left !== "") {
                    Qt.callLater(resume); // qmllint disable
                } else if (led) {
                    field.focus = true; // a prompt may have come from there
                }
            }

            Item {
                anchors.fill: parent // less than its own size in a small window
                implicitWidth: 700
                implicitHeight: view.implicitHeight

                PopoverKeys {
                    active: editor.opened
                }

                TindrelPromptInputView {
                    id: view
                    anchors.fill: parent
                }
            }
        }
    }
}
