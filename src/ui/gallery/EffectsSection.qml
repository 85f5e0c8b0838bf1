pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Tindrel.Ui

ColumnLayout {
    id: section

    Layout.fillWidth: true
    spacing: 36

    component Landscape: Image {
        width: 240 // qmllint disable
        height: 160 // qmllint disable
        source: "gallery/landscape.jpg"
        sourceSize { width: 480; height: 320 }
    }

    GallerySection {
        title: "Effects"

        Specimen {
            name: "GradedBlur, at both edges"
            Landscape {
                GradedBlur { width: parent.width; height: 60 }
                GradedBlur {
                    width: parent.width
                    height: 60
                    anchors.bottom: parent.bottom
                    direction: GradedBlur.BlurBottom
                }
            }
        }
        Specimen {
            name: "VariableBlur"
            Landscape {
                layer.enabled: true
                layer.effect: VariableBlur { radius: 16; offset: 0.3; interpolation: 0.5 }
            }
        }
        Specimen {
            name: "GradedBlurView"
            Item {
                width: 240
                height: 160
                Landscape { id: page }
                GradedBlurView { page: page; width: 240; height: 160; maxBlurRadius: 16; startOffset: 0.4 }
            }
        }
        Specimen {
            name: "MaskedBlur, with an EdgeMask"
            Landscape {
                layer.enabled: true
                layer.effect: MaskedBlur { mask: rim; radius: 16 }

                EdgeMask { id: rim; edgeWidth: 16; radius: 40 }
            }
        }
        Specimen {
            name: "ReverseMask"
            Landscape {
                layer.enabled: true
                layer.effect: ReverseMask { mask: holes }

                Item {
                    id: holes
                    anchors.fill: parent
                    visible: false
                    layer.enabled: true

                    Label { anchors.centerIn: parent; text: "Dream"; type: Type.LargeTitle; weight: Font.Black }
                }
            }
        }
        Specimen {
            name: "OutOfFocus"
            Landscape {
                layer { enabled: true; smooth: true; effect: OutOfFocus {} }
            }
        }
        Specimen {
            name: "Blurred"
            Blurred {
                width: 240
                height: 160
                radius: 6
                Landscape {}
            }
        }
        Specimen {
            name: "Rounded"
            Landscape {
                layer.enabled: true
                layer.effect: Rounded { radii: Qt.vector4d(0, 40, 0, 40) }
            }
        }
        Specimen {
            name: "NoiseView"
            NoiseView { width: 240; height: 160 }
        }
        Specimen {
            name: "TimeShader, on a picture"
            Landscape {
                layer.enabled: true
                layer.effect: TimeShader { name: "Still Water" }
            }
        }
        Specimen {
            name: "NeumorphicShadow, in light only"
            Item {
                width: 180
                height: 160

                Rectangle {
                    anchors { fill: parent; margins: 30 }
                    radius: Theme.mediumRadius
                    color: Theme.surface
                    NeumorphicShadow {}
                }
            }
        }
        Specimen {
            name: "Glow, in the item's colours and in another"
            Item {
                width: 224
                height: 160

                Repeater {
                    model: 3

                    Item {
                        id: sample
                        required property int index
                        x: 20
                        y: 14 + 50 * index
                        width: 80
                        height: 30

                        Glow { source: plate; size: sample.index }
                        Glow {
                            source: other
                            size: sample.index
                            color: Theme.accentPink
                            cornerRadius: 8
                        }
                        Rectangle { id: plate; width: 80; height: 30; radius: 8; color: Theme.accentSky }
                        Rectangle { id: other; x: 104; width: 80; height: 30; radius: 8; color: Theme.surface }
                    }
                }
            }
        }
    }

    GallerySection {
        title: "Appearing"

        Specimen {
            name: "AnimatedVisibility"
            Button { text: overlay.shown ? "Hide" : "Show"; onClicked: overlay.shown = !overlay.shown }
            AnimatedVisibility {
                id: overlay
                shown: true
                Card { width: 120; height: 40 }
            }
        }
        Specimen {
            name: "OnAppearAnimation"
            OnAppearAnimation {
                Card { width: 120; height: 40 }
            }
        }
        Specimen {
            name: "AppreciationPress"
            Button {
                id: like

                look: Button.Lowkey
                pressedScale: 1
                Accessible.name: "Like"
                contentItem: AppreciationPress {
                    pressed: like.down

                    Symbol { name: "heart.fill"; size: 24; color: Theme.accentRed }
                }
            }
        }
    }
}
