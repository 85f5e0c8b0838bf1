import QtQuick
import Tindrel.App
import Tindrel.Services
import Tindrel.Ui

// The one window: the page of the current route, the bars around it, and whatever lies over it.
Window {
    id: window

    width: 1280
    height: 800
    minimumWidth: Math.min(900, Screen.desktopAvailableWidth)
    minimumHeight: Math.min(600, Screen.desktopAvailableHeight - 32) // with its title bar
    title: "Tindrel"
    color: Theme.background

    palette { // of the panels that web pages open
        window: Theme.surface
        windowText: Theme.primary
        base: Theme.background
        text: Theme.primary
        placeholderText: Theme.tertiary
        button: Theme.backgroundOn
        buttonText: Theme.primary
        highlight: Theme.accent
        highlightedText: Theme.accentText
        light: Theme.backgroundOn
        midlight: Theme.backgroundOff
        mid: Theme.line
        dark: Theme.lightGray
        shadow: Theme.shadow
    }

    Backdrop {
        anchors.fill: parent

        Blurred {
            anchors.fill: parent
            enabled: !JobBoard.uploading
            radius: JobBoard.uploading ? 6 : Presenter.toastShown ? 4 : 0

            WindowBackground {
                anchors.fill: parent
            }
            PageView {
                anchors.fill: parent
                enabled: !overPage.covered
                layer.enabled: (Presenter.studio.isOpen || Presenter.paletteOpen) && GraphicsInfo.api !== GraphicsInfo.Software
                layer.smooth: true
                layer.effect: OutOfFocus {}
            }
            BottomBar {
                anchors.fill: parent
                usable: !overPage.covered
            }
            TopBar {
                anchors.fill: parent
                usable: !overPage.covered
            }
            OverPage {
                id: overPage

                anchors.fill: parent
            }
        }
        Notices {
            anchors.fill: parent
        }
    }

    WindowKeys {
        covered: overPage.covered
    }

    // The service learns that somebody is there.
    Connections {
        target: Activity
        function onNoticed() { Heartbeat.noteActivity(); }
    }
}
