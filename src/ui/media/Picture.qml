pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Ui

// A picture file or address, read in the background at the size at which it is shown.
Item {
    id: picture

    property url source
    property bool crop: true // fills the view; otherwise the whole picture is shown
    property real radius: 0
    property bool hasGround: true // a quiet tile until the picture is there
    readonly property int status: image.status

    readonly property bool plain: radius === 0 || GraphicsInfo.api === GraphicsInfo.Software
    // In steps, so that a view that grows reads its file only now and then. The toolkit measures a picture before it turns
    // it upright: one that fills the view has enough pixels either way.
    readonly property var wantedSize: {
        const pixels = length => Math.ceil(length * Screen.devicePixelRatio / 64) * 64;
        const longest = Math.max(width, height);
        return crop ? Qt.size(pixels(longest), pixels(longest)) : Qt.size(pixels(width), pixels(height));
    }
    // What a view with rounded corners shows of the file.
    readonly property vector4d shownPart: {
        const share = crop ? width * image.implicitHeight / (height * image.implicitWidth) : 1;
        return share < 1 ? Qt.vector4d((1 - share) / 2, 0, share, 1) : Qt.vector4d(0, (1 - 1 / share) / 2, 1, 1 / share);
    }

    implicitWidth: image.implicitWidth
    implicitHeight: image.implicitHeight
    Accessible.role: Accessible.Graphic

    Rectangle {
        anchors.fill: parent
        radius: picture.radius
        color: Theme.backgroundOff
        visible: picture.hasGround && image.status !== Image.Ready

        Symbol {
            anchors.centerIn: parent
            visible: image.status === Image.Error
            name: "photo"
            size: Math.min(32, parent.width / 2)
            color: Theme.tertiary
        }
    }

    // One from the web may only have missed the connection: it is asked for again, less and less often.
    property int tries: 0
    onSourceChanged: tries = 0
    Timer {
        id: pause
        interval: 5000 << Math.min(picture.tries, 6)
        running: picture.visible && image.status === Image.Error && /^http/.test(picture.source)
        onTriggered: {
            ++picture.tries;
            image.isWanted = false;
            image.isWanted = true;
        }
    }

    Image {
        id: image

        property bool isWanted: true

        anchors.fill: parent
        visible: picture.plain && !animation.plays
        source: isWanted && picture.width * picture.height > 0 ? Pictures.of(picture.source) : ""
        sourceSize: picture.wantedSize
        autoTransform: true
        fillMode: picture.crop ? Image.PreserveAspectCrop : Image.PreserveAspectFit
        asynchronous: true
        onStatusChanged: {
            if (status === Image.Error)
                Pictures.forget(picture.source);
        }
    }

    Item { // the picture, without what is empty beside it
        anchors.centerIn: parent
        width: picture.crop ? picture.width : image.paintedWidth
        height: picture.crop ? picture.height : image.paintedHeight

        Lazy {
            active: !picture.plain && image.status === Image.Ready
            visible: !animation.plays
            anchors.fill: parent

            Rounded {
                anchors.fill: parent
                source: image
                radius: picture.radius
                part: picture.shownPart
            }
        }
        Lazy {
            id: animation

            readonly property bool plays: item !== null && item.implicitWidth > 0

            active: image.status === Image.Ready && image.frameCount > 1
            anchors.fill: parent

            MovingPicture {
                anchors.fill: parent
                source: file.file
                crop: picture.crop
                layer.enabled: !picture.plain
                layer.effect: Rounded { radius: picture.radius }

                FetchedFile {
                    id: file
                    isPreview: true
                    source: picture.source
                }
            }
        }
    }
}
