/*
 * Turns a centre and a zoom into a set of tiles, asks for them and paints those that have come.
 * Changes of the view pass through move(), which limits them, signals a difference and tells
 * MapTiles what is wanted. Painting happens later and apart from that: updatePaintNode() compares
 * the pieces available now with the nodes of the last frame. Nothing moves until there are tiles
 * and a size; until then show() keeps the region for later.
 */
#include "features/map/tile_map.h"

#include "core/mercator.h"

#include <QQuickWindow>
#include <QSGImageNode>

namespace tindrel
{

using namespace mercator;

// The pictures on the screen, coarse ones below.
struct TileMap::Tiles : QSGNode {
    // Sorted by zoom before anything else, so the order of the map is also the order of painting.
    std::map<Piece, QSGImageNode *> pieces;
};

TileMap::TileMap(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    connect(this, &TileMap::regionChanged, this, &QQuickItem::update);
}

void TileMap::setTiles(MapTiles *tiles)
{
    m_tiles = tiles;
    connect(tiles, &MapTiles::arrived, this, &QQuickItem::update);
    connect(tiles, &MapTiles::described, this, [this] { move(m_center, m_zoom); });
    // A region may have been asked for before there were tiles, so it is tried again here.
    show(m_start);
}

void TileMap::show(const MapRegion &region)
{
    m_start = region;
    m_isPlaced = m_tiles && width() > 0 && height() > 0;
    if (!m_isPlaced)
        return;
    const auto &[longitude, latitude] = region.center;
    const double high = yOf(latitude - region.latitudeSpan / 2) - yOf(latitude + region.latitudeSpan / 2);
    const double wide = region.longitudeSpan / 360;
    // The side of the world in pixels at which both spans fit. In a view 512 wide, a span of 180
    // degrees is half the world, which gives 1024 and, if the height allows it, zoom 2.
    const double size = std::min(width() / wide, height() / high);
    move({xOf(longitude), yOf(latitude)}, std::log2(size / MapTiles::tileSize));
}

MapRegion TileMap::region() const
{
    const double halfHeight = height() / worldSize() / 2;
    const double north = latitudeOf(m_center.y() - halfHeight);
    const double south = latitudeOf(m_center.y() + halfHeight);
    return {{longitudeOf(m_center.x()), latitudeOf(m_center.y())},
            north - south,
            std::min(360.0, width() / worldSize() * 360)};
}

void TileMap::panBy(double x, double y)
{
    // Pushing the picture to the right brings the west into view, so the centre moves the other
    // way.
    move(m_center - QPointF(x, y) / worldSize(), m_zoom);
}

void TileMap::setZoom(double zoom)
{
    // Finds the point of the world under the anchor and puts the centre where that point keeps its
    // distance in pixels. With the anchor 128 pixels right of the middle, going from zoom 2 to 3
    // shrinks that distance from 0.125 to 0.0625 of the world, so the centre moves 0.0625 to the
    // east.
    const QPointF fromCenter = m_anchor - boundingRect().center();
    const QPointF held = m_center + fromCenter / worldSize();
    const double size = MapTiles::tileSize * std::exp2(zoom);
    move(held - fromCenter / size, zoom);
}

// The world always fills the view.
void TileMap::move(QPointF center, double zoom)
{
    if (!m_isPlaced)
        return;
    // The zoom at which the world is as wide as the longer side of the view: 1024 pixels give 2.
    const double whole = std::log2(std::max(width(), height()) / MapTiles::tileSize);
    const double lowest = std::max<double>(whole, m_tiles->lowestZoom());
    const auto before = std::pair(m_center, m_zoom);
    // The upper limit is raised to the lower one where needed, because std::clamp requires them in
    // order. m_zoom must be set before worldSize() is used below.
    m_zoom = std::clamp(zoom, lowest, std::max<double>(lowest, m_tiles->highestZoom()));
    const double halfHeight = std::min(0.5, height() / worldSize() / 2);
    // East and west wrap round, so 1.25 becomes 0.25 and -0.25 becomes 0.75; north and south stop
    // at the edge.
    m_center = {center.x() - std::floor(center.x()), std::clamp(center.y(), halfHeight, 1 - halfHeight)};
    if (before != std::pair(m_center, m_zoom))
        emit regionChanged();

    // Done even when nothing moved, since the size of the view or the levels of the source may
    // have changed. Repeats of a tile on several turns fall together in the set.
    std::set<MapTile> wanted;
    for (const Piece &piece : visiblePieces())
        wanted.insert(piece.tile);
    m_tiles->want(wanted);
}

void TileMap::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (!m_isPlaced) {
        show(m_start);
        return;
    }
    move(m_center, m_zoom);
    emit regionChanged(); // there is more or less in view
}

QRectF TileMap::placeOf(const Piece &piece) const
{
    const auto &[zoom, x, y] = piece.tile;
    const double side = worldSize() / std::exp2(zoom);
    // A turn shifts the piece by one whole world, so that the same tile can appear several times
    // side by side.
    const double left = width() / 2 + (piece.turn - m_center.x()) * worldSize() + x * side;
    const double top = height() / 2 - m_center.y() * worldSize() + y * side;
    return {left, top, side, side};
}

// At the level whose pixels are closest to those of the screen.
std::set<TileMap::Piece> TileMap::visiblePieces() const
{
    const double density = window() ? window()->effectiveDevicePixelRatio() : 1;
    // On a screen of density 2 the logarithm adds 1: tiles one level finer are taken and drawn at
    // half the size.
    const int zoom = std::clamp(int(std::lround(m_zoom + std::log2(density))), m_tiles->lowestZoom(),
                                m_tiles->highestZoom());
    const int count = 1 << zoom;
    const QPointF half = QPointF(width(), height()) / worldSize() / 2;
    const auto index = [count](double position) { return int(std::floor(position * count)); };
    std::set<Piece> pieces;
    for (int y = std::max(0, index(m_center.y() - half.y()));
         y <= std::min(count - 1, index(m_center.y() + half.y())); ++y) {
        for (int x = index(m_center.x() - half.x()); x <= index(m_center.x() + half.x()); ++x) {
            // Must round down, not towards zero: with 4 columns, x = -1 gives turn -1 and column
            // 3.
            const int turn = int(std::floor(double(x) / count));
            pieces.insert({{zoom, x - turn * count, y}, turn});
        }
    }
    return pieces;
}

// What has not come yet is shown by what is there, coarser or finer.
std::set<TileMap::Piece> TileMap::availablePieces() const
{
    std::set<Piece> pieces;
    const auto isThere = [&](const Piece &piece) {
        if (!m_tiles->find(piece.tile))
            return false;
        pieces.insert(piece);
        return true;
    };
    for (const auto &[tile, turn] : visiblePieces()) {
        if (isThere({tile, turn}))
            continue;
        // Climbs until the first coarser picture is found; the condition does the work, as
        // isThere() also adds the piece.
        for (int levels = 1; levels <= tile.zoom && !isThere({tile.above(levels), turn}); ++levels) {
        }
        // The four tiles one level finer: the remainder picks the column, the quotient the row.
        // They lie above the coarser one and may cover just a part of it.
        for (int part = 0; part < 4; ++part)
            isThere({{tile.zoom + 1, 2 * tile.x + part % 2, 2 * tile.y + part / 2}, turn});
    }
    return pieces;
}

QSGNode *TileMap::updatePaintNode(QSGNode *node, UpdatePaintNodeData *)
{
    auto *tiles = node ? static_cast<Tiles *>(node) : new Tiles;
    const std::set<Piece> available = m_isPlaced ? availablePieces() : std::set<Piece>();
    std::erase_if(tiles->pieces, [&](const auto &shown) {
        if (available.contains(shown.first))
            return false;
        delete shown.second; // leaves its parent
        return true;
    });
    for (const Piece &piece : available) {
        QSGImageNode *&picture = tiles->pieces[piece];
        if (!picture) {
            picture = window()->createImageNode();
            picture->setTexture(window()->createTextureFromImage(*m_tiles->find(piece.tile)));
            picture->setOwnsTexture(true);
            picture->setFiltering(QSGTexture::Linear);
            // Pieces come in ascending order, so whatever follows a new one in the map is an older
            // node that is already a child.
            const auto next = std::next(tiles->pieces.find(piece));
            if (next == tiles->pieces.end())
                tiles->appendChildNode(picture);
            else
                tiles->insertChildNodeBefore(picture, next->second);
        }
        // Kept pictures need this too, since their place changes with each move.
        picture->setRect(placeOf(piece));
    }
    return tiles;
}

} // namespace tindrel
