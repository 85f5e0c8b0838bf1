#include "cards/selected_items.h"

#include "cards/cards.h"

#include <QQmlEngine>

namespace tindrel
{

static QVariant recordOf(const QModelIndex &index)
{
    return index.data(index.model()->roleNames().key("record"));
}

SelectedItems::SelectedItems(QObject *parent) : QItemSelectionModel(nullptr, parent)
{
    connect(this, &QItemSelectionModel::selectionChanged, this, &SelectedItems::changed);
}

int SelectedItems::count() const
{
    int count = 0;
    for (const QItemSelectionRange &range : selection())
        count += range.height();
    return count;
}

QItemSelection SelectedItems::between(int first, int last) const
{
    if (first > last)
        std::swap(first, last);
    while (first <= last && !recordOf(model()->index(first, 0)).isValid())
        ++first;
    return first > last ? QItemSelection()
                        : QItemSelection(model()->index(first, 0), model()->index(last, 0));
}

void SelectedItems::toggle(int number)
{
    select(between(number, number), Toggle);
    setCurrentIndex(model()->index(number, 0), NoUpdate);
}

void SelectedItems::extendTo(int number)
{
    const int from = currentIndex().isValid() ? currentIndex().row() : number;
    select(between(from, number), ClearAndSelect);
}

void SelectedItems::selectAll()
{
    select(between(0, model()->rowCount() - 1), ClearAndSelect);
}

void SelectedItems::remove()
{
    QList<Creation> chosen;
    for (const QModelIndex &index : selectedIndexes())
        chosen.append(Creation(recordOf(index)));
    provided<Cards>(qmlEngine(this))->creations.remove(chosen);
}

} // namespace tindrel
