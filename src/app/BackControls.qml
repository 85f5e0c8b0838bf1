import QtQuick
import Tindrel.Services
import Tindrel.Ui

// What leads away from the page: a step back or forward, or closing it.
Row {
    Control {
        visible: Router.dismisses
        symbol: "xmark.circle"
        symbolSize: 20
        Accessible.name: qsTr("Close page")
        onClicked: Router.leave()
    }
    Control {
        visible: Router.backward || Router.forwardBackward
        symbol: "chevron.left"
        color: Theme.secondary
        Accessible.name: qsTr("Back")
        onClicked: Router.leave()
    }
    Control {
        visible: Router.forwardBackward
        enabled: Router.canGoForward
        symbol: "chevron.right"
        color: Theme.secondary
        Accessible.name: qsTr("Forward")
        onClicked: Router.goForward()
    }

    component Control: Button {
        look: Button.Lowkey
        width: visible ? implicitWidth : 0 // the row would keep the place of one that goes while the bar is away
    }
}
