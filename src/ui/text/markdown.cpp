#include "ui/text/markdown.h"

#include <QTextDocument>
#include <algorithm>
#include <cmark-gfm-core-extensions.h>
#include <memory>

// Their header isn't installed.
extern "C" cmark_node_type CMARK_NODE_TABLE;
extern "C" cmark_node_type CMARK_NODE_TABLE_CELL;

namespace tindrel
{
namespace
{

template <auto release>
struct Release {
    void operator()(auto *object) const { release(object); }
};
using Document = std::unique_ptr<cmark_node, Release<cmark_node_free>>;

Document parse(const QString &markdown)
{
    cmark_gfm_core_extensions_ensure_registered();
    const std::unique_ptr<cmark_parser, Release<cmark_parser_free>> parser(
        cmark_parser_new(CMARK_OPT_STRIKETHROUGH_DOUBLE_TILDE));
    for (const char *extension : {"table", "strikethrough", "autolink"})
        cmark_parser_attach_syntax_extension(parser.get(), cmark_find_syntax_extension(extension));
    const QByteArray text = markdown.toUtf8();
    cmark_parser_feed(parser.get(), text.constData(), size_t(text.size()));
    return Document(cmark_parser_finish(parser.get()));
}

bool isDeep(cmark_node *node)
{
    constexpr int deepest = 50;
    int depth = 0;
    while (depth <= deepest && (node = cmark_node_parent(node)))
        ++depth;
    return depth > deepest;
}

void visit(cmark_node *document, const auto &show)
{
    const std::unique_ptr<cmark_iter, Release<cmark_iter_free>> walk(cmark_iter_new(document));
    for (auto event = cmark_iter_next(walk.get()); event != CMARK_EVENT_DONE;
         event = cmark_iter_next(walk.get()))
        show(cmark_iter_get_node(walk.get()), event == CMARK_EVENT_ENTER);
}

QString literal(cmark_node *node)
{
    return QString::fromUtf8(cmark_node_get_literal(node));
}

void moveChildren(cmark_node *from, cmark_node *to)
{
    while (cmark_node *child = cmark_node_first_child(from))
        cmark_node_append_child(to, child);
}

void replace(cmark_node *old, cmark_node *substitute)
{
    cmark_node_replace(old, substitute);
    cmark_node_free(old);
}

// Margins belong to a table's ground, and a list within another loses them: a low line of its own keeps the
// distance.
void keepDistance(cmark_node *block)
{
    if (!cmark_node_next(block))
        return;
    cmark_node *gap = cmark_node_new(CMARK_NODE_CUSTOM_BLOCK);
    cmark_node_set_on_enter(gap, "<p class=\"gap\">&nbsp;</p>");
    cmark_node_insert_after(block, gap);
}

// Qt's rich text gives a ground and room around it to tables alone.
void frame(cmark_node *block, const QByteArray &name)
{
    cmark_node *table = cmark_node_new(CMARK_NODE_CUSTOM_BLOCK);
    cmark_node_set_on_enter(table,
                            "<table class=\"" + name + "\" width=\"100%\"><tr><td class=\"" + name + "\">");
    cmark_node_set_on_exit(table, "</td></tr></table>");
    cmark_node_insert_before(block, table);
    cmark_node_append_child(table, block);
    keepDistance(table);
}

// Without the line break at its end, which would show as an empty line.
void frameCode(cmark_node *block)
{
    QByteArray code = cmark_node_get_literal(block);
    if (code.endsWith('\n'))
        code.chop(1);
    cmark_node_set_literal(block, code);
    frame(block, "code");
}

// Each table within another doubles the time that its layout takes.
void showQuote(cmark_node *quote)
{
    constexpr int mostFrames = 3;
    int around = 0;
    for (cmark_node *node = cmark_node_parent(quote); node; node = cmark_node_parent(node))
        around += cmark_node_get_type(node) == CMARK_NODE_BLOCK_QUOTE;
    if (around < mostFrames)
        frame(quote, "quote");
}

void showAsText(cmark_node *html)
{
    cmark_node *text = cmark_node_new(CMARK_NODE_TEXT);
    cmark_node_set_literal(text, cmark_node_get_literal(html));
    if (cmark_node_get_type(html) == CMARK_NODE_HTML_INLINE) {
        replace(html, text);
        return;
    }
    cmark_node *paragraph = cmark_node_new(CMARK_NODE_PARAGRAPH);
    cmark_node_append_child(paragraph, text);
    replace(html, paragraph);
}

void showAsLink(cmark_node *picture)
{
    cmark_node *link = cmark_node_new(CMARK_NODE_LINK);
    cmark_node_set_url(link, cmark_node_get_url(picture));
    if (!cmark_node_first_child(picture)) {
        cmark_node *address = cmark_node_new(CMARK_NODE_TEXT);
        cmark_node_set_literal(address, cmark_node_get_url(picture));
        cmark_node_append_child(link, address);
    }
    moveChildren(picture, link);
    replace(picture, link);
}

void adapt(cmark_node *node)
{
    const cmark_node_type type = cmark_node_get_type(node);
    const bool isInList = cmark_node_get_type(cmark_node_parent(node)) == CMARK_NODE_ITEM;
    if (type == CMARK_NODE_TABLE || (type == CMARK_NODE_LIST && !isInList))
        return keepDistance(node);
    switch (type) {
    case CMARK_NODE_CODE_BLOCK:
        return frameCode(node);
    case CMARK_NODE_BLOCK_QUOTE:
        return showQuote(node);
    case CMARK_NODE_HTML_BLOCK:
    case CMARK_NODE_HTML_INLINE:
        return showAsText(node);
    case CMARK_NODE_IMAGE:
        return showAsLink(node);
    default:
        return;
    }
}

} // namespace

QString Markdown::html(const QString &markdown)
{
    const Document document = parse(markdown);
    QList<cmark_node *> nodes;
    visit(document.get(), [&](cmark_node *node, bool entering) {
        if (entering)
            nodes.append(node);
    });
    if (std::ranges::any_of(nodes, isDeep)) // no person writes so, and its layout would take minutes
        return Qt::convertFromPlainText(markdown, Qt::WhiteSpaceNormal);
    for (auto node = nodes.rbegin(); node != nodes.rend(); ++node) // what lies inside goes first
        adapt(*node);
    const std::unique_ptr<char, Release<std::free>> html(
        cmark_render_html(document.get(), CMARK_OPT_DEFAULT, nullptr));
    return QString::fromUtf8(html.get());
}

QString Markdown::spoken(const QString &markdown)
{
    QString text;
    const auto stop = [&text](QChar mark) {
        if (text.isEmpty() || text.back().isSpace())
            return;
        if (text.back().isLetterOrNumber())
            text += mark;
        text += mark == ',' ? ' ' : '\n';
    };
    const Document document = parse(markdown);
    visit(document.get(), [&](cmark_node *node, bool entering) {
        const cmark_node_type type = cmark_node_get_type(node);
        if (type == CMARK_NODE_TEXT || type == CMARK_NODE_CODE || type == CMARK_NODE_CODE_BLOCK)
            text += literal(node);
        else if (type == CMARK_NODE_SOFTBREAK || type == CMARK_NODE_LINEBREAK)
            text += ' ';
        else if (!entering && type == CMARK_NODE_TABLE_CELL)
            stop(cmark_node_next(node) ? ',' : '.');
        else if (!entering && (type == CMARK_NODE_PARAGRAPH || type == CMARK_NODE_HEADING))
            stop('.');
    });
    return text.trimmed();
}

} // namespace tindrel
