// qmllint skip: the module of the blend describes itself wrongly
import Qt5Compat.GraphicalEffects
import QtQuick
import Tindrel.Ui

// A video that plays silently, or a picture, tinted with the accent colour.
Item {
    id: media

    property url video
    property url image
    property bool plays: false

    readonly property bool tints: GraphicsInfo.api !== GraphicsInfo.Software

    layer.enabled: tints
    layer.effect: Rounded { radius: 7 }

    Item {
        anchors.fill: parent
        layer.enabled: media.tints
        layer.effect: Blend {
            mode: "color"
            foregroundSource: tint
        }

        Picture {
            anchors.fill: parent
            source: String(media.video) === "" ? media.image : ""
        }
        Lazy {
            anchors.fill: parent
            active: String(media.video) !== "" && media.plays

            PlayerView {
                anchors.fill: parent
                videoURL: media.video
                videoGravity: Image.PreserveAspectCrop
                isMuted: true
                showsPlaybackControls: false
            }
        }
    }

    Rectangle {
        id: tint

        anchors.fill: parent
        visible: false // the blend takes its colours, not its opacity
        gradient: Gradient {
            GradientStop { position: 0; color: Qt.alpha(Theme.accent, 0.42) }
            GradientStop { position: 1; color: Qt.alpha(Theme.accent, 0.42 * 0.68) }
        }
    }
}
