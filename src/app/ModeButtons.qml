pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Services
import Tindrel.Ui

// The modes of the current page.
Panel {
    id: modes

    readonly property string place: Router.path.split("/", Router.path.startsWith("user/") ? 2 : 1).join("/")
    readonly property var shown: modesOf(place)

    function modesOf(path: string): var {
        const parts = path.split("/");
        switch (parts[0]) {
        case "explore":
            return [{ name: qsTr("Images"), page: "explore/image" }, { name: qsTr("Videos"), page: "explore/video" }];
        case "generate":
            return [{ name: qsTr("Image"), page: "generate/image" },
                    { name: qsTr("Video"), page: "generate/video/advanced" },
                    { name: qsTr("Sphere Image"), page: "generate/sphereImage" },
                    { name: qsTr("Sphere Video"), page: "generate/sphereVideo/advanced" }];
        case "visualize":
            return [{ name: "[SYNTHETIC]", page: "visualize/synthetic" }];
        case "chat":
            return [{ name: qsTr("Assistant"), page: "chat/assistant" },
                    { name: qsTr("On Device"), page: "chat/onDevice" },
                    { name: qsTr("Own Program"), page: "chat/ownProgram" }];
        case "personal":
            return [{ name: qsTr("Image"), page: "personal/aiArt", keys: "Ctrl+Alt+1" },
                    { name: qsTr("Video"), page: "personal/aiVideo", keys: "Ctrl+Alt+2" },
                    { name: qsTr("Sphere"), page: "personal/spheres", keys: "Ctrl+Alt+3" }];
        case "user":
            return [{ name: qsTr("Image"), page: "user/" + parts[1] + "/aiArt", keys: "Ctrl+Alt+1" },
                    { name: qsTr("Video"), page: "user/" + parts[1] + "/aiVideo", keys: "Ctrl+Alt+2" },
                    { name: qsTr("Sphere"), page: "user/" + parts[1] + "/spheres", keys: "Ctrl+Alt+3" }];
        }
        return [];
    }

    visible: shown.length > 0
    implicitWidth: row.implicitWidth + 8
    implicitHeight: row.implicitHeight
    radius: Theme.mediumRadius
    border.width: 1
    border.color: Theme.line

    ClickShield {}
    FittingScrollView {
        id: row

        anchors.fill: parent
        anchors.leftMargin: 4
        anchors.rightMargin: 4

        Row {
            Repeater {
                model: modes.shown

                RouteButton {
                    id: button

                    required property var modelData

                    text: modelData.name
                    current: Router.path === modelData.page
                    strip: row.strip
                    onClicked: Router.open(modelData.page)

                    Shortcut {
                        sequence: button.modelData.keys ?? ""
                        enabled: button.enabled && modes.visible
                        onActivated: button.clicked()
                    }
                }
            }
        }
    }
}
