import QtQuick
import Tindrel.Ui

// A tab in a strip: lit while its page is the current one. Pressing it brings it to the middle of the strip.
Button {
    id: tab

    property bool current
    property Flickable strip

    look: Button.Lowkey
    color: current ? Theme.accent : Theme.secondary
    horizontalPadding: 9
    symbolSize: 24
    font: Type.font(Type.Headline, Type.Monospaced, Font.Normal)
    Accessible.selected: current

    onClicked: {
        if (!strip)
            return;
        const middle = tab.mapToItem(strip.contentItem, tab.width / 2, 0).x;
        scroll.to = Math.max(0, Math.min(middle - strip.width / 2, strip.contentWidth - strip.width));
        scroll.restart();
    }

    NumberMotion {
        id: scroll
        target: tab.strip
        property: "contentX"
        curve: Motion.press
    }
}
