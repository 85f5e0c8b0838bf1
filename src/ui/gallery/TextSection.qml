import QtQuick
import Tindrel.Ui

GallerySection {
    title: "Markdown"

    MarkdownText {
        width: 560
        markdown: `## Foxes in the snow
A **good prompt** names a *subject*, a place and the light. Try \`fox, snow, evening\`, or read [more about prompts](https://example.org).

1. Begin with the subject
2. Add the place
   - a forest
   - a frozen lake

| word | what it changes | seed |
|---|---|---:|
| soft light | shadows fade | 12 |
| wide angle | more of the place | 7 |

> What you leave out matters as much.

\`\`\`
a fox in the snow, soft light, wide angle, drawn with ink and a little gold
\`\`\`

![A fox](https://example.org/fox.jpg) and <b>HTML</b> stay ~~hidden~~ plain.`
    }
}
