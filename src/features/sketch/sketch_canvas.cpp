/*
 * Turns pointer strokes into lines measured in the finished picture, and draws the same lines on
 * the screen and into the exported image. A press begins a line and moves lengthen it with only a
 * repaint. The setting is written when a stroke ends, or when undo() or clear() changes the
 * drawing. Cleared drawings lie in a second setting, and undo() turns to them once the canvas is
 * empty.
 */
#include "features/sketch/sketch_canvas.h"

#include <QPainter>

namespace tindrel
{

// Each line needs at least one point because of first(); mousePressEvent() begins every stroke
// with one.
static void draw(QPainter &painter, const QList<Line> &lines, QColor color)
{
    painter.setRenderHint(QPainter::Antialiasing);
    for (const Line &line : lines) {
        painter.setPen(QPen(color, line.brushSize, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        painter.drawPoint(line.points.first()); // a polyline shows nothing of a dot
        painter.drawPolyline(line.points.data(), int(line.points.size()));
    }
}

SketchCanvas::SketchCanvas(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
    setKeepMouseGrab(true); // whatever scrolls around it stays where it is
    connect(this, &SketchCanvas::invertedChanged, this, [this] { update(); });
}

QImage SketchCanvas::picture() const
{
    QImage picture(pictureSize, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    draw(painter, m_lines, Qt::black);
    return picture;
}

void SketchCanvas::paint(QPainter *painter)
{
    painter->fillRect(boundingRect(), m_inverted ? Qt::black : Qt::white);
    // The fill comes before the scale because boundingRect() is in units of the item. Afterwards
    // one unit is one picture pixel: on a canvas 256 wide a brush of 16 appears 8 wide.
    painter->scale(width() / pictureSize.width(), height() / pictureSize.height());
    draw(*painter, m_lines, m_inverted ? Qt::white : Qt::black);
}

QList<QList<Line>> SketchCanvas::cleared() const
{
    // Another user's drawings count as none, so the next clear() replaces them.
    const ClearedDrawings stored = clearedDrawings.value();
    return stored.user == m_user ? stored.drawings : QList<QList<Line>>();
}

bool SketchCanvas::canUndo() const
{
    return !empty() || !cleared().isEmpty();
}

void SketchCanvas::undo()
{
    if (!canUndo())
        return;
    if (empty()) {
        QList<QList<Line>> drawings = cleared();
        m_lines = drawings.takeLast();
        clearedDrawings.set({drawings, m_user});
    } else {
        m_lines.removeLast();
    }
    store();
}

static qsizetype countPoints(const QList<QList<Line>> &drawings)
{
    qsizetype count = 0;
    for (const QList<Line> &drawing : drawings) {
        for (const Line &line : drawing)
            count += line.points.size();
    }
    return count;
}

// The last drawing is always kept, and those before it while they are small: they lie among the settings, which
// are written as a whole at each change.
void SketchCanvas::clear()
{
    constexpr qsizetype mostPoints = 5000;
    QList<QList<Line>> drawings = cleared();
    drawings.append(m_lines);
    // With 1000 and 4000 points stored, a new drawing of 2 makes 5002, so the oldest goes and 4002
    // remain.
    while (drawings.size() > 1 && countPoints(drawings) > mostPoints)
        drawings.removeFirst();
    clearedDrawings.set({drawings, m_user});
    m_lines.clear();
    store();
}

void SketchCanvas::mousePressEvent(QMouseEvent *event)
{
    m_lines.append({{inPicture(event->position())}, canvasBrushSize.value()});
    show();
}

void SketchCanvas::mouseMoveEvent(QMouseEvent *event)
{
    if (empty())
        return; // cleared meanwhile
    m_lines.last().points.append(inPicture(event->position()));
    show();
}

void SketchCanvas::mouseReleaseEvent(QMouseEvent *)
{
    store();
}

// The pad is closed in the middle of a stroke.
void SketchCanvas::mouseUngrabEvent()
{
    store();
}

QPointF SketchCanvas::inPicture(QPointF point) const
{
    // On a canvas 400 wide, x = 100 becomes 100 / 400 * 512 = 128.
    return {point.x() / width() * pictureSize.width(), point.y() / height() * pictureSize.height()};
}

void SketchCanvas::store()
{
    canvasLines.set(m_lines);
    show();
}

void SketchCanvas::show()
{
    update();
    emit changed();
    emit canUndoChanged();
}

} // namespace tindrel
