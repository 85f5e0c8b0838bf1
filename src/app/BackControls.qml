import QtQuick
import Tindrel.Services
import Tindrel.Ui

// What leads away from the page: a step back or forward, or closing it.
Row {
    Button {
        visible: Router.dismisses
        look: Button.Lowkey
        symbol: "xmark.circle"
        symbolSize: 20
        Accessible.name: qsTr("Close page")
        onClicked: Router.leave()
    }
    Button {
        visible: Router.backward || Router.forwardBackward
        look: Button.Lowkey
        symbol: "chevron.left"
        color: Theme.secondary
        Accessible.name: qsTr("Back")
        onClicked: Router.leave()
    }
    Button {
        visible: Router.forwardBackward
        enabled: Router.canGoForward
        look: Button.Lowkey
        symbol: "chevron.right"
        color: Theme.secondary
        Accessible.name: qsTr("Forward")
        onClicked: Router.goForward()
    }
}
