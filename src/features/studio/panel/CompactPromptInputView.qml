pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Studio
import Tindrel.Ui

// The prompt and everything that steers the next run, with the buttons that start it.
FocusScope {
    id: panel

    implicitWidth: 672
    implicitHeight: row.implicitHeight + Theme.padding + Theme.spacing

    Panel {
        anchors.fill: parent
        radius: Theme.mediumRadius
        border.width: 1
        border.color: Theme.line

        ClickShield {
            onWheel: wheel => wheel.accepted = true // what lies behind stays where it is
        }
        RowLayout {
            id: row

            anchors { fill: parent; leftMargin: Theme.padding; rightMargin: Theme.spacing; topMargin: Theme.spacing }
            anchors.bottomMargin: Theme.padding
            spacing: Theme.spacing

            ColumnLayout {
                spacing: 0
                Layout.fillWidth: true

                Row {
                    Layout.leftMargin: -7 // the first tab's text stands above what it opens

                    Repeater {
                        model: PromptPanel.visibleModes

                        Button {
                            id: tab

                            required property int modelData
                            readonly property bool selected: PromptPanel.mode === modelData

                            text: PromptPanel.titleOf(modelData)
                            look: Button.Lowkey
                            color: selected ? Theme.accent : Theme.secondary
                            font: Type.font(Type.Headline, Type.Monospaced, Font.Light)
                            horizontalPadding: 7
                            Accessible.role: Accessible.PageTab
                            Accessible.selected: selected
                            onClicked: {
                                PromptPanel.mode = modelData;
                                if (modelData === PromptPanel.Prompt)
                                    words.takeKeyboard();
                            }
                        }
                    }
                }
                Item {
                    id: content

                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    Layout.minimumHeight: 100
                    Layout.maximumHeight: 128

                    // What isn't seen gets no keys.
                    PromptTab {
                        id: words

                        anchors.fill: parent
                        visible: PromptPanel.mode === PromptPanel.Prompt
                        enabled: visible
                    }
                    ImageTab {
                        anchors.fill: parent
                        visible: PromptPanel.mode === PromptPanel.Image
                        enabled: visible
                    }
                    ControlTab {
                        anchors.fill: parent
                        visible: PromptPanel.mode === PromptPanel.Control
                        enabled: visible
                    }
                    VideoTab {
                        anchors.fill: parent
                        visible: PromptPanel.mode === PromptPanel.Video
                        enabled: visible
                    }
                    KeyframeTab {
                        anchors.fill: parent
                        visible: PromptPanel.mode === PromptPanel.Keyframe
                        enabled: visible
                    }
                }
            }
            SourceGroup {
                Layout.alignment: Qt.AlignBottom
            }
            ActionGroup {
                Layout.alignment: Qt.AlignBottom
                Layout.minimumWidth: 84
            }
        }
    }
}
