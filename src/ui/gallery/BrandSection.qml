import QtQuick
import Tindrel.Ui

GallerySection {
    title: "Brand"

    Specimen {
        name: "Logo, AppIcon"
        Logo { height: 28 }
        AppIcon { size: 28 }
    }
    Specimen {
        name: "SyntheticBadge, RawBadge"
        Rectangle { // it lies on pictures
            width: badge.width + 2 * Theme.spacing
            height: badge.height + 2 * Theme.spacing
            radius: Theme.smallRadius
            color: Theme.accentDeepTeal

            SyntheticBadge { id: badge; anchors.centerIn: parent }
        }
        RawBadge {}
    }
    Specimen {
        name: "GradientForeground"
        Label {
            text: "Dreams"
            type: Type.LargeTitle
            weight: Font.Black
            layer.enabled: true
            layer.effect: GradientForeground {}
        }
        Label {
            text: "in colour"
            type: Type.LargeTitle
            weight: Font.Black
            layer.enabled: true
            layer.effect: GradientForeground {
                endPoint: Qt.point(1, 0)
                gradient: Gradient {
                    GradientStop { position: 0; color: Theme.accentPink }
                    GradientStop { position: 1; color: Theme.accentSky }
                }
            }
        }
    }
    Specimen {
        name: "LottieView"
        LottieView { width: 120; height: 120; name: "headphones-required"; loops: -1; autoReverses: true }
    }
}
