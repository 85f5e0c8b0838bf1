pragma Singleton
import QtQuick
import Tindrel.Services

// What stands on the page of the on-device chat, for whoever comes back to it. It goes with the account.
QtObject {
    readonly property string account: Session.userId
    readonly property string example: "Generate an SVG floorplan of a three bedroom house with a two car garage."
    property string question: example
    property string answer

    onAccountChanged: {
        question = example;
        answer = "";
    }
}
