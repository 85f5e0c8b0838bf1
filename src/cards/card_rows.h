#pragma once

#include "cards/card_layout.h"
#include "services/record_list.h"

#include <QItemSelectionModel>
#include <QPointer>
#include <QQmlComponent>
#include <QQuickItem>

namespace tindrel
{

// The cards of a list in rows, for a view that scrolls them (see ResultGrid.qml). Only those near the view
// exist. While the list changes, each card keeps its item, and the view what it shows: what is new above it
// joins out of sight.
//
// The list may have a role `aspect`, a card's height for its width. The delegate declares the roles that it
// needs as required properties; its size and place are given to it.
class CardRows : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(tindrel::RecordModel *model READ model WRITE setModel NOTIFY changed)
    Q_PROPERTY(QQmlComponent *delegate READ delegate WRITE setDelegate NOTIFY changed)
    Q_PROPERTY(int columns READ columns WRITE setColumns NOTIFY changed)
    Q_PROPERTY(qreal gap READ gap WRITE setGap NOTIFY changed) // between cards, and half of it around them
    Q_PROPERTY(qreal aspect READ aspect WRITE setAspect NOTIFY changed) // where the list knows none

    // Which cards are chosen: those whose delegate asks for `selected` are told.
    Q_PROPERTY(QItemSelectionModel *selection READ selection WRITE setSelection NOTIFY changed)

    // What is seen of this item
    Q_PROPERTY(qreal viewY READ viewY WRITE setViewY NOTIFY viewChanged)
    Q_PROPERTY(qreal viewHeight READ viewHeight WRITE setViewHeight NOTIFY viewChanged)
    Q_PROPERTY(bool scrolling READ scrolling WRITE setScrolling NOTIFY viewChanged) // by hand, at this moment

    // Goes from 0 to 1 while cards find their new places: `rearranged` asks for the animation.
    Q_PROPERTY(qreal arrival READ arrival WRITE setArrival NOTIFY arrivalChanged)

public:
    using QQuickItem::QQuickItem;

    RecordModel *model() const { return m_model; }
    void setModel(RecordModel *model);
    QQmlComponent *delegate() const { return m_delegate; }
    void setDelegate(QQmlComponent *delegate) { change(m_delegate, delegate); }
    int columns() const { return m_columns; }
    void setColumns(int columns) { change(m_columns, columns); }
    qreal gap() const { return m_gap; }
    void setGap(qreal gap) { change(m_gap, gap); }
    qreal aspect() const { return m_aspect; }
    void setAspect(qreal aspect) { change(m_aspect, aspect); }
    QItemSelectionModel *selection() const { return m_selection; }
    void setSelection(QItemSelectionModel *selection);

    qreal viewY() const { return m_viewY; }
    void setViewY(qreal y) { look(m_viewY, y); }
    qreal viewHeight() const { return m_viewHeight; }
    void setViewHeight(qreal height) { look(m_viewHeight, height); }
    bool scrolling() const { return m_scrolling; }
    void setScrolling(bool scrolling) { look(m_scrolling, scrolling); }

    qreal arrival() const { return m_arrival; }
    void setArrival(qreal arrival);

    Q_INVOKABLE bool isAtTop() const; // the first cards are in view, or what lies above them

    // For the keyboard. Something may cover the upper edge of the view.
    Q_INVOKABLE int indexInView(QQuickItem *inside, qreal covered = 0) const; // of its card, or -1
    Q_INVOKABLE int firstInView(qreal covered = 0) const;
    Q_INVOKABLE int across(int card, int rows) const { return m_layout.across(card, rows); }
    Q_INVOKABLE void focusCard(int card);
    // The card that has the keys gets them again when a view of this list is opened anew.
    Q_INVOKABLE void keepFocused(QQuickItem *inside);
    Q_INVOKABLE bool focusKept(); // false when it is out of view

signals:
    void changed();
    void viewChanged();
    void arrivalChanged();
    void rearranged();
    void shifted(qreal by); // what the view shows lies further down now
    void begun();           // another list, which is seen from its top

protected:
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    void updatePolish() override;

private:
    struct Card {
        QPersistentModelIndex index; // not valid while it leaves
        int number;                  // in the layout
        QQuickItem *item;
        QPointF place;
        QPointF start; // where its way there began
        qreal startPresence;
    };

    template <typename T, typename Value>
    void change(T &member, const Value &value);
    template <typename T>
    void look(T &member, T value);
    void begin();
    void rearrange();
    void updateCards(const QModelIndex &first, const QModelIndex &last);
    void updateSelected();

    void arrange();
    RecordModel::Place placeOfView() const;
    int gapsBefore(const RecordModel::Place &watched) const;
    qreal shiftOf(const RecordModel::Place &watched) const;
    std::vector<float> aspects() const;
    void moveCards(qreal shift, bool animated);
    void put(const Card &card) const; // where it is on its way
    QRectF placeOf(int number) const;

    void showCards(bool appearing);
    const Card *find(int number) const; // if it exists
    QQuickItem *cardAt(int number, bool appearing = false);
    QQuickItem *create(const QModelIndex &index, const QRectF &place);
    QVariantMap valuesFor(const QObject &item, const QModelIndex &index) const;
    template <typename Condition>
    void release(Condition condition);
    bool hasFocus(const Card &card) const;

    QPointer<RecordModel> m_model;
    QPointer<QQmlComponent> m_delegate;
    QPointer<QItemSelectionModel> m_selection;
    int m_columns = 1;
    qreal m_gap = 0;
    qreal m_aspect = 1;
    qreal m_viewY = 0;
    qreal m_viewHeight = 0;
    bool m_scrolling = false;
    qreal m_arrival = 1;

    CardLayout m_layout;
    qreal m_top = 0; // of the layout in this item: above it while the user scrolls and rows join there
    std::vector<Card> m_cards; // those that exist, in their order
    bool m_isCurrent = false;  // the layout, for the list as it is
    bool m_begins = false;     // with this list, where it was left
    int m_heir = -1;           // gets the focus of a card that left
};

template <typename T, typename Value>
void CardRows::change(T &member, const Value &value)
{
    if (member == value)
        return;
    member = value;
    emit changed();
    rearrange();
}

template <typename T>
void CardRows::look(T &member, T value)
{
    if (member == value)
        return;
    member = value;
    emit viewChanged();
    polish();
}

} // namespace tindrel
