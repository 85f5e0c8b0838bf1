import QtQuick
import Tindrel.Services

// The main pages.
Row {
    id: tabs

    property bool showTitles: true

    TabButton {
        showsTitle: tabs.showTitles
        text: qsTr("Explore")
        tab: "explore"
        page: "explore/video"
        symbol: "globe.americas.fill"
        symbolRotation: 180
        keys: "Ctrl+1"
    }
    TabButton {
        showsTitle: tabs.showTitles
        text: qsTr("Generate")
        tab: "generate"
        page: "generate/image"
        symbol: "dreamcatcher"
        keys: "Ctrl+2"
    }
    TabButton {
        showsTitle: tabs.showTitles
        text: qsTr("Visualize")
        tab: "visualize"
        page: "visualize/welcome"
        symbol: "visualize"
        keys: "Ctrl+3"
    }
    TabButton {
        showsTitle: tabs.showTitles
        text: Session.username
        tab: "personal"
        page: "personal/aiArt"
        symbol: "person.crop.circle"
        picture: Session.picture
        keys: "Ctrl+4"
        Accessible.name: qsTr("Profile")
    }
    Shortcut {
        sequence: "Ctrl+5"
        enabled: tabs.enabled
        onActivated: Router.open("adventure/park")
    }
}
