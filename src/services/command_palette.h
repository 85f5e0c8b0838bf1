#pragma once

#include "core/latest.h"
#include "core/task.h"
#include "services/qml_instance.h"
#include "services/record_list.h"

namespace tindrel
{

struct PaletteEntry {
    enum Priority { lowest, lower, low, med, high }; // commands come first, then people, then the web

    QString id; // tells it from others with the same title
    QString title;
    QString description = {};
    QString image = {}; // the name of a symbol
    QUrl imageUrl = {}; // shown in its place once it is there
    std::function<void()> action = {};
    Priority priority = med;
};
BOOST_DESCRIBE_STRUCT(PaletteEntry, (), (title, description, image, imageUrl))

// The command palette: the commands whose title matches what was typed, then what the search found for it.
// Views show the rows and pass keys on.
class CommandPalette : public TINDREL_LIST_OF(PaletteEntry)
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(CommandPalette)
    Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY queryChanged)
    // -1 in an empty list
    Q_PROPERTY(int currentRow READ currentRow WRITE setCurrentRow NOTIFY currentRowChanged)
    // For what was typed, and none will come
    Q_PROPERTY(bool hasNoResults READ hasNoResults NOTIFY currentRowChanged)

public:
    using Commands = std::function<QList<PaletteEntry>(const QString &query)>;
    using Search = std::function<QCoro::Task<QList<PaletteEntry>>(QString)>;

    CommandPalette(Commands commands, Search search, QObject *parent = nullptr);

    const QString &query() const { return m_query; }
    void setQuery(const QString &query);
    int currentRow() const { return m_currentRow; }
    void setCurrentRow(int row);
    bool hasNoResults() const { return count() == 0 && !m_query.isEmpty() && !m_searching; }

    Q_INVOKABLE void move(int rows);    // from the last row to the first, but not the other way
    Q_INVOKABLE void activate(int row); // runs the entry, and asks to be closed
    Q_INVOKABLE void activateCurrent(); // or, in a list that is still empty, the first that will be found
    Q_INVOKABLE void complete();        // takes the title of the current row as the query
    Q_INVOKABLE void clear();

signals:
    void queryChanged();
    void currentRowChanged();
    void closing();

private:
    QCoro::Task<> find(QString text);
    void update(); // the rows follow the query and what was found; the selection stays on its entry

    const Commands m_commands;
    const Search m_search;
    Debounce m_pause;
    Latest m_asked;
    QString m_query;
    QList<PaletteEntry> m_found;
    bool m_searching = false;
    bool m_activateFirst = false; // once the search has answered
    int m_currentRow = -1;
};

} // namespace tindrel
