import QtQuick
import Tindrel.Ui

// Markdown, set for reading. Text can be selected; a link only reports that it was chosen:
//
//   MarkdownText { markdown: answer; onLinkActivated: link => WebPages.open(link) }
TextEdit {
    id: view

    property string markdown

    function rule(selector: string, font: font, more: string): string {
        return `${selector} { font-size: ${font.pixelSize}px; font-weight: ${font.weight}; ${more} }`;
    }

    readonly property string styleSheet: [
        "p, li { line-height: 140%; }",
        "p { margin-top: 0px; margin-bottom: 10px; }",
        "p.gap { margin: 0px; font-size: 8px; line-height: 100%; }",
        "ul, ol { margin-top: 0px; margin-bottom: 0px; margin-left: -14px; }",
        "li { margin-bottom: 4px; }",
        rule("h1", Type.font(Type.Title2, Type.Sans, Font.Bold), "margin-top: 8px; margin-bottom: 10px;"),
        rule("h2", Type.font(Type.Title3, Type.Sans, Font.Bold), "margin-top: 8px; margin-bottom: 8px;"),
        rule("h3, h4, h5, h6", Type.font(Type.Headline), "margin-top: 6px; margin-bottom: 6px;"),
        `a { color: ${Theme.accent}; text-decoration: none; }`,
        "del { text-decoration: line-through; }",
        `code, pre { font-family: "DejaVu Sans Mono"; font-size: 13px; }`,
        "pre { white-space: pre-wrap; margin: 0px; }",
        `table { background-color: ${Qt.alpha(Theme.backgroundOff, 0.6)}; }`,
        `table.quote { background-color: ${Qt.alpha(Theme.accent, 0.1)}; }`,
        "blockquote { margin: 0px; }",
        "td, th { padding: 6px 12px; }",
        "th { text-align: left; font-weight: 600; }",
        "td.code { padding: 10px 12px; }",
        `td.quote { padding: 8px 12px 0px 12px; color: ${Theme.secondary}; }`,
    ].join("\n")

    text: `<html><head><style>${styleSheet}</style></head><body>${Markdown.html(markdown)}</body></html>`
    textFormat: TextEdit.RichText
    font: Type.font(Type.Body)
    color: Theme.primary
    selectionColor: Theme.accent
    selectedTextColor: Theme.accentText
    wrapMode: TextEdit.Wrap
    readOnly: true
    selectByMouse: true
    Accessible.role: Accessible.StaticText
    Accessible.name: getText(0, length)

    HoverHandler {
        cursorShape: view.hoveredLink === "" ? Qt.IBeamCursor : Qt.PointingHandCursor
    }
}
