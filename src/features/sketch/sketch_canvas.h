#pragma once

#include "core/record_geometry.h"
#include "core/setting.h"

#include <QImage>
#include <QQuickPaintedItem>

namespace tindrel
{

// One stroke. Points and width are those of the finished picture, whatever size the canvas is shown at.
struct Line {
    QList<QPointF> points;
    double brushSize = 0;
    bool operator==(const Line &) const = default;
};
BOOST_DESCRIBE_STRUCT(Line, (), (points, brushSize))

// Drawings that were cleared, the last one at the end. They come back for the one who cleared them.
struct ClearedDrawings {
    QList<QList<Line>> drawings;
    QString user;
    bool operator==(const ClearedDrawings &) const = default;
};
BOOST_DESCRIBE_STRUCT(ClearedDrawings, (), (drawings, user))

inline const Setting<QList<Line>> canvasLines{"dream_canvas_lines"};
inline const Setting<ClearedDrawings> clearedDrawings{"dream_canvas_cleared"};
inline const Setting<double> canvasBrushSize{"dream_canvas_brush_size", 5, {{2, 16}}};

// A sheet to draw on with the pointer. The drawing is kept until it is cleared; undo() brings it back.
class SketchCanvas : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool empty READ empty NOTIFY changed)
    Q_PROPERTY(bool canUndo READ canUndo NOTIFY canUndoChanged)
    Q_PROPERTY(QString user MEMBER m_user NOTIFY canUndoChanged)       // who draws
    Q_PROPERTY(bool inverted MEMBER m_inverted NOTIFY invertedChanged) // white on black, on the screen only

public:
    static constexpr QSize pictureSize{512, 512};

    explicit SketchCanvas(QQuickItem *parent = nullptr);

    bool empty() const { return m_lines.isEmpty(); }
    bool canUndo() const;
    Q_INVOKABLE QImage picture() const; // black on white
    Q_INVOKABLE void undo();
    Q_INVOKABLE void clear();

    void paint(QPainter *painter) override;

signals:
    void changed();
    void canUndoChanged();
    void invertedChanged();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseUngrabEvent() override;

private:
    QPointF inPicture(QPointF point) const;
    QList<QList<Line>> cleared() const; // what undo() can bring back
    void store();
    void show();

    QList<Line> m_lines = canvasLines.value();
    QString m_user;
    bool m_inverted = false;
};

} // namespace tindrel
