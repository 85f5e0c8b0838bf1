#pragma once

#include <QItemSelectionModel>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// The creations of a library that somebody has chosen, to delete them together. They are numbered as in the
// list; what is still being made has no record yet, and stays out.
class SelectedItems : public QItemSelectionModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isSelecting READ hasSelection NOTIFY changed)
    Q_PROPERTY(int count READ count NOTIFY changed)

public:
    explicit SelectedItems(QObject *parent = nullptr);

    int count() const;

    Q_INVOKABLE void toggle(int number);
    Q_INVOKABLE void extendTo(int number); // from the one that was chosen last
    Q_INVOKABLE void selectAll();
    Q_INVOKABLE void remove(); // after a question

signals:
    void changed();

private:
    QItemSelection between(int first, int last) const;
};

} // namespace tindrel
