import QtQuick
import Tindrel.Services
import Tindrel.Studio
import Tindrel.Ui

// Where a prompt is typed. On the pages that make videos, Shift-Return renders one. Ctrl+Z also brings back the words
// that those of a picture have replaced.
TextArea {
    property bool isNegative: false

    font: Type.font(Type.Title2, Type.Serif, Type.StyleWeight, Type.Narrow, isNegative)
    color: Theme.accent
    shiftSends: PromptPanel.isVideoRoute
    onSent: if (!DiffusionEngine.busy) PromptPanel.confirmRender()
    onUndone: Prompts.takeBackTexts()
}
