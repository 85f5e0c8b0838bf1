#include "services/command_palette.h"

#include <QDebug>

namespace tindrel
{

namespace
{

using namespace std::chrono_literals;

QString folded(const QString &text)
{
    return text.normalized(QString::NormalizationForm_C).toLower();
}

QList<PaletteEntry> matching(const QList<PaletteEntry> &entries, const QString &query)
{
    QList<PaletteEntry> matches;
    const QString words = folded(query.trimmed());
    if (words.isEmpty())
        return matches;
    for (const PaletteEntry &entry : entries)
        if (folded(entry.title).contains(words))
            matches.append(entry);
    return matches;
}

} // namespace

CommandPalette::CommandPalette(Commands commands, Search search, QObject *parent)
    : RecordList({}, parent)
    , m_commands(std::move(commands))
    , m_search(std::move(search))
    , m_pause(68ms)
{
}

void CommandPalette::setQuery(const QString &query)
{
    if (query == m_query)
        return;
    m_query = query;
    m_asked.cancel();
    m_found = matching(m_found, query); // until the answer for the new text is here
    m_searching = !query.isEmpty();
    m_activateFirst = false;
    emit queryChanged();
    update();

    if (query.isEmpty())
        m_pause.cancel();
    else
        m_pause.run([this] { launch(find(m_query), "search"); });
}

QCoro::Task<> CommandPalette::find(QString text)
{
    const auto ticket = m_asked.next();
    QList<PaletteEntry> found;
    try {
        found = co_await alive(this, m_search(text));
    } catch (const Cancelled &) {
        throw;
    } catch (const std::exception &error) {
        logFailure("search", error); // the commands stay usable
    }
    if (!m_asked.isCurrent(ticket))
        co_return;
    m_found = found;
    m_searching = false;
    update();
    if (std::exchange(m_activateFirst, false))
        activate(m_currentRow);
}

void CommandPalette::update()
{
    const QString selected = m_currentRow < 0 ? QString() : items().at(m_currentRow).id;
    QList<PaletteEntry> entries = matching(m_commands(m_query), m_query) + m_found;
    std::ranges::stable_sort(entries, std::greater(), &PaletteEntry::priority);
    reset(entries);

    const auto same = std::ranges::find(items(), selected, &PaletteEntry::id);
    m_currentRow = items().isEmpty() ? -1 : same == items().end() ? 0 : int(same - items().begin());
    emit currentRowChanged();
}

void CommandPalette::setCurrentRow(int row)
{
    if (row == m_currentRow || row < 0 || row >= count())
        return;
    m_currentRow = row;
    emit currentRowChanged();
}

void CommandPalette::move(int rows)
{
    const int row = m_currentRow + rows;
    setCurrentRow(row < count() ? qMax(0, row) : 0);
}

void CommandPalette::activate(int row)
{
    if (row < 0 || row >= count())
        return;
    const auto action = items().at(row).action;
    emit closing();
    action();
}

void CommandPalette::activateCurrent()
{
    m_activateFirst = m_currentRow < 0 && m_searching;
    activate(m_currentRow);
}

void CommandPalette::complete()
{
    if (m_currentRow < 0)
        return;
    const QString title = items().at(m_currentRow).title; // the list changes with the query
    setQuery(title);
}

void CommandPalette::clear()
{
    setQuery({});
}

} // namespace tindrel
