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
    if (query.isEmpty())
        return matches;
    for (const PaletteEntry &entry : entries)
        if (folded(entry.title).contains(folded(query)))
            matches.append(entry);
    return matches;
}

} // namespace

CommandPalette::CommandPalette(Commands commands, Search search, QObject *parent)
    : QAbstractListModel(parent)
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
    update();
}

void CommandPalette::update()
{
    const QString selected = m_currentRow < 0 ? QString() : m_entries.at(m_currentRow).id;
    beginResetModel();
    m_entries = matching(m_commands(), m_query);
    std::stable_sort(m_entries.begin(), m_entries.end(),
                     [](const PaletteEntry &a, const PaletteEntry &b) { return a.priority > b.priority; });
    m_entries += m_found;
    endResetModel();
    emit countChanged();

    const auto same = std::find_if(m_entries.cbegin(), m_entries.cend(),
                                   [&](const PaletteEntry &entry) { return entry.id == selected; });
    m_currentRow = m_entries.isEmpty() ? -1 : same == m_entries.cend() ? 0 : int(same - m_entries.cbegin());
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
    setCurrentRow(qBound(0, m_currentRow + rows, count() - 1));
}

void CommandPalette::activate(int row)
{
    if (row < 0 || row >= count())
        return;
    const auto action = m_entries.at(row).action;
    emit closing();
    action();
}

void CommandPalette::complete()
{
    if (m_currentRow >= 0)
        setQuery(m_entries.at(m_currentRow).title);
}

void CommandPalette::clear()
{
    setQuery({});
}

int CommandPalette::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : count();
}

QVariant CommandPalette::data(const QModelIndex &index, int role) const
{
    const PaletteEntry &entry = m_entries.at(index.row());
    switch (role) {
    case TitleRole:
        return entry.title;
    case DescriptionRole:
        return entry.description;
    case ImageRole:
        return entry.image;
    case ImageUrlRole:
        return entry.imageUrl;
    default:
        return {};
    }
}

QHash<int, QByteArray> CommandPalette::roleNames() const
{
    return {{TitleRole, "title"},
            {DescriptionRole, "description"},
            {ImageRole, "image"},
            {ImageUrlRole, "imageUrl"}};
}

} // namespace tindrel
