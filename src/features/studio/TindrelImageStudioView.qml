pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Services
import Tindrel.Cards
import Tindrel.Studio
import Tindrel.Ui

// Where pictures and videos are made: what there is already, and above it the panel that makes more.
FocusScope {
    id: page

    focus: true

    readonly property bool ofVideos: PromptPanel.isVideoRoute
    readonly property bool beginsWithSource: ofVideos && !PromptPanel.isAdvancedVideoRoute
    readonly property bool showsResults: Router.path !== "camera" // there is only the panel
    readonly property var imageSize: DiffusionEngine.imageSize

    onBeginsWithSourceChanged: if (beginsWithSource) videoGrid.showTop()

    // Escape ends a selection before it steps back.
    readonly property SelectedItems selectedItems: (ofVideos ? videoGrid : pictureGrid).selectedItems
    readonly property bool takesEscape: selectedItems.isSelecting
    Keys.onEscapePressed: selectedItems.clear()

    Component.onCompleted: {
        Studio.load();
        panel.forceActiveFocus(); // whoever comes here can type at once
    }

    // Somebody who looks at older creations stays there, unless they have just started a run themselves.
    property bool hasStartedRun: false
    function showNewest(grid: ResultGrid): void {
        if (hasStartedRun || grid.isAtTop())
            grid.showFirst();
        hasStartedRun = false;
    }
    Connections {
        target: DiffusionEngine
        function onBusyChanged() {
            if (DiffusionEngine.busy && !DiffusionEngine.autopilot)
                page.hasStartedRun = true;
        }
        function onAutopilotChanged() { page.hasStartedRun = DiffusionEngine.autopilot; }
    }
    Connections {
        target: Studio.images
        function onRowsInserted() {
            if (DiffusionEngine.busy)
                page.showNewest(pictureGrid);
        }
    }
    Connections {
        target: DiffusionEngine.videos
        function onRowsInserted() { page.showNewest(videoGrid); }
    }

    ResultGrid {
        id: pictureGrid

        ofLibrary: true
        visible: page.showsResults && !page.ofVideos
        model: visible ? Studio.images : null
        narrowest: Math.min(page.imageSize.width * 0.75, 384)
        widest: page.imageSize.width
        aspect: PromptPanel.is360Route ? 0.5 : page.imageSize.height / page.imageSize.width
        bottomMargin: PageMargins.bottom + panel.height + 2 * Theme.padding

        delegate: ResultCell {
            id: cell

            LocalGeneratedImageView {
                anchors.fill: parent
                grid: pictureGrid
                selected: cell.selected
                item: GeneratedItem {
                    record: cell.record
                }
            }
        }
    }
    ResultGrid {
        id: videoGrid

        ofLibrary: true
        visible: page.ofVideos
        model: visible ? Studio.videos : null
        narrowest: Math.min(page.imageSize.width * 0.75, 384)
        widest: page.imageSize.width
        aspect: page.imageSize.height / page.imageSize.width
        bottomMargin: PageMargins.bottom + panel.height + 2 * Theme.padding

        head: VideoPanel {
            width: videoGrid.width
            room: page.height - PageMargins.top - videoGrid.bottomMargin
            hasMoreBelow: videoGrid.count > 0
        }
        delegate: ResultCell {
            id: videoCell

            LocalGeneratedVideoView {
                anchors.fill: parent
                grid: videoGrid
                selected: videoCell.selected
                item: GeneratedItem {
                    record: videoCell.record
                }
            }
        }
    }

    Label {
        anchors.centerIn: parent
        anchors.verticalCenterOffset: (PageMargins.top - PageMargins.bottom - panel.height) / 2
        visible: page.showsResults && !page.ofVideos && pictureGrid.count === 0 && DiffusionEngine.images.loaded
        text: qsTr("Describe a picture, and it appears here.")
        type: Type.Title2
        design: Type.Serif
        color: Theme.tertiary
    }

    CompactPromptInputView {
        id: panel

        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }
        anchors.bottomMargin: PageMargins.bottom + Theme.spacing
        width: Math.min(implicitWidth, parent.width - 2 * Theme.padding)
        focus: true
    }
}
