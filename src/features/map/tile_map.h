#pragma once

#include "features/map/map_region.h"
#include "features/map/map_tiles.h"

#include <QQuickItem>

namespace tindrel
{

// Draws the tiles of what is in view. The centre is a point of the world's square (see core/mercator.h),
// whose side is `worldSize` at this zoom: other items place themselves with both.
//
//   Marker { x: map.width / 2 + (worldX - map.centerX) * map.worldSize }
class TileMap : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(tindrel::MapTiles *tiles READ tiles WRITE setTiles REQUIRED)
    Q_PROPERTY(double centerX READ centerX NOTIFY regionChanged)
    Q_PROPERTY(double centerY READ centerY NOTIFY regionChanged)
    Q_PROPERTY(double zoom READ zoom WRITE setZoom NOTIFY regionChanged)
    Q_PROPERTY(double worldSize READ worldSize NOTIFY regionChanged)
    Q_PROPERTY(QPointF anchor MEMBER m_anchor) // the point of the item that stays where it is while zooming

public:
    explicit TileMap(QQuickItem *parent = nullptr);

    void show(const MapRegion &region); // as closely as the whole of it can be seen
    MapRegion region() const;

    Q_INVOKABLE void panBy(double x, double y); // as if the picture was pushed

    MapTiles *tiles() const { return m_tiles; }
    void setTiles(MapTiles *tiles);
    double centerX() const { return m_center.x(); }
    double centerY() const { return m_center.y(); }
    double zoom() const { return m_zoom; }
    void setZoom(double zoom);
    double worldSize() const { return MapTiles::tileSize * std::exp2(m_zoom); }

signals:
    void regionChanged();

protected:
    void geometryChange(const QRectF &now, const QRectF &before) override;
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;

private:
    struct Piece {
        MapTile tile;
        int turn = 0; // how often the world was gone round, east or west
        auto operator<=>(const Piece &) const = default;
    };
    struct Tiles;

    void move(QPointF center, double zoom);
    QRectF placeOf(const Piece &piece) const;
    std::set<Piece> visiblePieces() const;
    std::set<Piece> availablePieces() const;

    MapTiles *m_tiles = nullptr;
    QPointF m_center;
    double m_zoom = 1;
    QPointF m_anchor;
    MapRegion m_start;
    bool m_isPlaced = false; // there are tiles, and room for them
};

} // namespace tindrel
