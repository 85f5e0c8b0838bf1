import QtQuick

// Shows an item that lies beneath it, more and more blurred towards one edge:
// GradedBlurView { page: picture; maxBlurRadius: 20; width: picture.width; height: 80 }
VariableBlur {
    id: view

    enum Edge { BlurredTopClearBottom, BlurredBottomClearTop }

    required property Item page // with the same parent
    property real maxBlurRadius: 12
    property real startOffset: 0 // the share of the height that stays clear
    property int edge: GradedBlurView.BlurredTopClearBottom

    source: ShaderEffectSource {
        sourceItem: view.page
        sourceRect: Qt.rect(view.x - view.page.x, view.y - view.page.y, view.width, view.height)
    }
    radius: maxBlurRadius
    offset: startOffset
    interpolation: 1 - startOffset
    direction: edge === GradedBlurView.BlurredTopClearBottom ? VariableBlur.Up : VariableBlur.Down
    visible: GraphicsInfo.api !== GraphicsInfo.Software
}
