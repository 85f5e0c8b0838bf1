import QtQuick
import Tindrel.Market
import Tindrel.Ui

Button {
    required property Ticker ticker

    look: Button.Icon
    material: false
    borderWidth: 0
    symbol: ticker.favorite ? "heart.fill" : "heart"
    color: ticker.favorite ? Theme.primary : Theme.secondary
    Accessible.name: ticker.favorite ? qsTr("Remove from favorites") : qsTr("Add to favorites")
    onClicked: ticker.toggleFavorite()
}
