#include "cards/card_rows.h"

#include <QQmlContext>
#include <QQmlEngine>
#include <QQmlInfo>
#include <QQuickWindow>
#include <QTimer>
#include <cmath>

namespace tindrel
{

void CardRows::setModel(RecordModel *model)
{
    if (m_model == model)
        return;
    if (m_model)
        m_model->disconnect(this);
    m_model = model;
    emit changed();
    begin();
    if (!model)
        return;
    connect(model, &QAbstractItemModel::modelReset, this, &CardRows::begin);
    connect(model, &QAbstractItemModel::rowsInserted, this, &CardRows::rearrange);
    connect(model, &QAbstractItemModel::rowsRemoved, this, &CardRows::rearrange);
    connect(model, &QAbstractItemModel::rowsMoved, this, &CardRows::rearrange);
    connect(model, &QAbstractItemModel::dataChanged, this, &CardRows::updateCards);
}

void CardRows::begin()
{
    m_begins = true;
    release([](const Card &) { return true; });
    rearrange();
}

void CardRows::setSelection(QItemSelectionModel *selection)
{
    if (m_selection == selection)
        return;
    if (m_selection)
        m_selection->disconnect(this);
    change(m_selection, selection);
    if (selection)
        connect(selection, &QItemSelectionModel::selectionChanged, this, &CardRows::updateSelected);
}

void CardRows::rearrange()
{
    m_isCurrent = false;
    polish();
}

void CardRows::updateCards(const QModelIndex &first, const QModelIndex &last)
{
    for (const Card &card : m_cards) {
        if (card.index.row() < first.row() || card.index.row() > last.row())
            continue;
        const QVariantMap values = valuesFor(*card.item, card.index);
        for (auto value = values.begin(); value != values.end(); ++value)
            card.item->setProperty(value.key().toUtf8(), *value);
    }
    rearrange();
}

void CardRows::updateSelected()
{
    for (const Card &card : m_cards) {
        if (card.item->metaObject()->indexOfProperty("selected") >= 0)
            card.item->setProperty("selected", m_selection->isSelected(card.index));
    }
}

void CardRows::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.width() != before.width())
        rearrange();
}

void CardRows::itemChange(ItemChange change, const ItemChangeData &data)
{
    QQuickItem::itemChange(change, data);
    if (change == ItemVisibleHasChanged)
        polish();
}

bool CardRows::isAtTop() const
{
    return m_layout.count() == 0 || m_viewY < m_top + m_layout.top(1) / 2;
}

void CardRows::updatePolish()
{
    if (!m_model || !m_delegate || !isVisible() || width() <= 0 || m_viewHeight <= 0)
        return;
    const bool hasGaps = m_top != 0 || (m_layout.missing() > 0 && isAtTop());
    const bool arranges = !m_isCurrent || (hasGaps && !m_scrolling);
    if (arranges)
        arrange();
    showCards(arranges && m_arrival != 1);
    if (m_heir >= 0)
        focusCard(std::min(std::exchange(m_heir, -1), m_layout.count() - 1));

    m_model->place = placeOfView();
    if (m_layout.count() > 0 && m_top + m_layout.height() < m_viewY + 2 * m_viewHeight)
        m_model->fetchMore({});
}

// By the first card in view that is still in the list: it takes the place of those that left before it.
RecordModel::Place CardRows::placeOfView() const
{
    if (isAtTop())
        return {};
    const int first = firstInView();
    const auto stays = [&](const Card &card) { return card.number >= first && card.index.isValid(); };
    const auto found = std::ranges::find_if(m_cards, stays);
    if (found == m_cards.end())
        return {};
    const int stand = found->number == first ? first : found->index.row();
    return {found->index, m_layout.columnOf(stand), m_top + m_layout.top(m_layout.rowOf(first)) - m_viewY};
}

// Lays the cards out anew. What is looked at stays where it is.
void CardRows::arrange()
{
    const CardLayout::Columns columns{m_columns, std::floor(width() / m_columns), m_gap};
    const bool isResized = m_layout.columns() != columns;
    const bool begins = std::exchange(m_begins, false);
    const RecordModel::Place watched = begins ? m_model->place : placeOfView();
    const bool keepsColumn = begins || !isResized;

    m_layout = CardLayout(columns, keepsColumn ? gapsBefore(watched) : 0, aspects());
    m_isCurrent = true;
    const qreal shift = shiftOf(watched);
    m_top = m_scrolling ? -shift : 0; // the layout moves where a hand holds the view
    setImplicitHeight(m_top + m_layout.height());
    if (begins && !watched.first.isValid())
        emit begun();
    else if (!m_scrolling && shift != 0)
        emit shifted(shift);
    moveCards(m_scrolling ? 0 : shift, !isResized);
}

// Places that the first row leaves empty, so that this card keeps its column.
int CardRows::gapsBefore(const RecordModel::Place &watched) const
{
    if (!watched.first.isValid())
        return 0;
    const int gaps = (watched.column - watched.first.row()) % m_columns;
    return gaps < 0 ? gaps + m_columns : gaps;
}

// How much further down this card is now than where it was seen.
qreal CardRows::shiftOf(const RecordModel::Place &watched) const
{
    if (!watched.first.isValid())
        return -m_top;
    return m_layout.top(m_layout.rowOf(watched.first.row())) - watched.y - m_viewY;
}

std::vector<float> CardRows::aspects() const
{
    std::vector<float> aspects(size_t(m_model->count()), float(m_aspect));
    const int role = m_model->roleNames().key("aspect", -1);
    for (int row = 0; role >= 0 && row < m_model->count(); ++row) {
        const QVariant aspect = m_model->index(row).data(role);
        if (aspect.isValid())
            aspects[size_t(row)] = aspect.toFloat();
    }
    return aspects;
}

// Sends the cards from where they are, which is further down now, to where they belong.
void CardRows::moveCards(qreal shift, bool animated)
{
    bool anyMoves = false;
    for (Card &card : m_cards) {
        card.start = card.item->position() + QPointF(0, shift);
        card.startPresence = card.item->opacity();
        if (card.index.isValid()) {
            card.number = card.index.row();
            card.place = placeOf(card.number).topLeft();
            card.item->setSize(placeOf(card.number).size());
        } else {
            if (hasFocus(card))
                m_heir = card.number;
            card.place = card.start;
            card.item->setEnabled(false);
        }
        anyMoves = anyMoves || !card.index.isValid() || card.place != card.start;
    }
    if (animated && anyMoves) {
        setArrival(0);
        emit rearranged();
    } else {
        setArrival(1);
    }
}

void CardRows::setArrival(qreal arrival)
{
    m_arrival = arrival;
    emit arrivalChanged();
    for (const Card &card : m_cards)
        put(card);
    if (arrival == 1) {
        release([](const Card &card) { return !card.index.isValid(); });
        polish(); // some may be out of view now
    }
}

void CardRows::put(const Card &card) const
{
    const qreal end = card.index.isValid() ? 1 : 0;
    const qreal presence = std::clamp(card.startPresence + m_arrival * (end - card.startPresence), 0.0, 1.0);
    card.item->setPosition(card.start + m_arrival * (card.place - card.start));
    card.item->setOpacity(presence);
    card.item->setScale(0.9 + 0.1 * presence);
}

template <typename Condition>
void CardRows::release(Condition condition)
{
    const auto leave = [&](const Card &card) {
        if (!condition(card))
            return false;
        card.item->setVisible(false);
        card.item->deleteLater(); // it may be at work
        return true;
    };
    std::erase_if(m_cards, leave);
}

void CardRows::showCards(bool appearing)
{
    const int top = m_layout.rowAt(m_viewY - m_top);
    const int bottom = m_layout.rowAt(m_viewY + m_viewHeight - m_top);
    const int first = m_layout.firstOf(top - 1), end = m_layout.firstOf(bottom + 2);
    const auto isAway = [&](const Card &card) { return card.number < first || card.number >= end; };
    if (m_arrival == 1)
        release([&](const Card &card) { return isAway(card) && !hasFocus(card); });
    for (int number = m_layout.firstOf(top); number < m_layout.firstOf(bottom + 1); ++number)
        cardAt(number, appearing);

    // The rows beside the view are made before they come into it, one card at a time.
    for (int number = end - 1; number >= first; --number) {
        if (find(number))
            continue;
        cardAt(number);
        QTimer::singleShot(16, this, &QQuickItem::polish);
        return;
    }
}

const CardRows::Card *CardRows::find(int number) const
{
    const auto isIt = [&](const Card &card) { return card.number == number && card.index.isValid(); };
    const auto found = std::ranges::find_if(m_cards, isIt);
    return found == m_cards.end() ? nullptr : &*found;
}

QQuickItem *CardRows::cardAt(int number, bool appearing)
{
    if (const Card *known = find(number))
        return known->item;
    const QRectF place = placeOf(number);
    QQuickItem *item = create(m_model->index(number), place);
    if (!item)
        return nullptr;
    const auto next = std::ranges::upper_bound(m_cards, number, {}, &Card::number);
    if (next != m_cards.end())
        item->stackBefore(next->item); // which is the order of the Tab key
    const Card card{m_model->index(number), number,          item,
                    place.topLeft(),        place.topLeft(), appearing ? 0.0 : 1.0};
    put(*m_cards.insert(next, card));
    return item;
}

QQuickItem *CardRows::create(const QModelIndex &index, const QRectF &place)
{
    QQmlContext *context = m_delegate->creationContext();
    auto *item = qobject_cast<QQuickItem *>(m_delegate->beginCreate(context ? context : qmlContext(this)));
    if (!item) {
        qmlWarning(this, m_delegate->errors());
        return nullptr;
    }
    item->setParent(this);
    item->setParentItem(this);
    item->setSize(place.size());
    m_delegate->setInitialProperties(item, valuesFor(*item, index));
    m_delegate->completeCreate();
    return item;
}

QVariantMap CardRows::valuesFor(const QObject &item, const QModelIndex &index) const
{
    QVariantMap values;
    const QHash<int, QByteArray> roles = m_model->roleNames();
    for (auto role = roles.begin(); role != roles.end(); ++role) {
        if (item.metaObject()->indexOfProperty(*role) >= 0)
            values.insert(*role, index.data(role.key()));
    }
    if (m_selection && item.metaObject()->indexOfProperty("selected") >= 0)
        values.insert("selected", m_selection->isSelected(index));
    return values;
}

QRectF CardRows::placeOf(int number) const
{
    return m_layout.placeOf(number).translated(0, m_top);
}

static bool holds(const QQuickItem *outer, const QQuickItem *item)
{
    return item && (outer == item || outer->isAncestorOf(item));
}

bool CardRows::hasFocus(const Card &card) const
{
    return window() && holds(card.item, window()->activeFocusItem());
}

int CardRows::indexInView(QQuickItem *inside, qreal covered) const
{
    const auto holdsIt = [&](const Card &card) {
        const bool isSeen = card.place.y() < m_viewY + m_viewHeight &&
                            card.place.y() + card.item->height() > m_viewY + covered;
        return isSeen && holds(card.item, inside);
    };
    const auto found = std::ranges::find_if(m_cards, holdsIt);
    return found == m_cards.end() ? -1 : found->number;
}

int CardRows::firstInView(qreal covered) const
{
    return m_layout.firstOf(m_layout.rowAt(m_viewY + covered - m_top));
}

static QQuickItem *firstStopOfTab(QQuickItem *item)
{
    if (!item || !item->isVisible() || !item->isEnabled())
        return nullptr;
    if (item->activeFocusOnTab())
        return item;
    for (QQuickItem *child : item->childItems()) {
        if (QQuickItem *stop = firstStopOfTab(child))
            return stop;
    }
    return nullptr;
}

void CardRows::focusCard(int number)
{
    if (number < 0 || number >= m_layout.count())
        return;
    QQuickItem *item = cardAt(number);
    QQuickItem *stop = firstStopOfTab(item);
    if (!stop)
        return;
    const QPointF onItsWay = item->position();
    item->setPosition(placeOf(number).topLeft()); // where the view is to scroll
    stop->forceActiveFocus(Qt::TabFocusReason);
    item->setPosition(onItsWay);
}

void CardRows::keepFocused(QQuickItem *inside)
{
    const int card = indexInView(inside);
    if (m_model && card >= 0)
        m_model->focused = m_model->index(card);
}

bool CardRows::focusKept()
{
    const int card = m_model ? m_model->focused.row() : -1;
    if (card < 0 || card >= m_layout.count())
        return false;
    const QRectF place = placeOf(card);
    const bool isSeen = place.top() < m_viewY + m_viewHeight && place.bottom() > m_viewY;
    if (isSeen)
        focusCard(card);
    return isSeen;
}

} // namespace tindrel
