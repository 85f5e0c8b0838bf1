#include "features/browser/web_engine.h"

#include "core/setting.h"
#include "core/web_address.h"
#include "records/search_result.h"

#include <QCoroSignal>

namespace tindrel
{

static const Setting<std::optional<TabGroup>> storedTabs{"tabs"};
static const Setting<std::optional<BrowserTab>> storedActiveTab{"active_tab"};

static TabGroup firstTabs(const QUrl &homePage)
{
    return {{BrowserTab{.urlString = homePage.toString()}}};
}

static QString shown(const QUrl &address)
{
    return withoutPassword(address).toString(QUrl::EncodeSpaces);
}

// Earlier versions stored passwords, too.
static void forgetPassword(BrowserTab &tab)
{
    if (tab.urlString.contains('@'))
        tab.urlString = shown(webAddressOrEmpty(tab.urlString));
    if (tab.currentURL)
        tab.currentURL = withoutPassword(*tab.currentURL);
}

static void forgetPasswords()
{
    if (auto group = storedTabs.value()) {
        std::ranges::for_each(group->tabs, forgetPassword);
        storedTabs.set(group);
    }
    if (auto tab = storedActiveTab.value()) {
        forgetPassword(*tab);
        storedActiveTab.set(tab);
    }
}

void startPagesWith(const QByteArray &flag)
{
    constexpr auto variable = "QTWEBENGINE_CHROMIUM_FLAGS";
    const QByteArray flags = qgetenv(variable);
    if (!flags.contains(flag))
        qputenv(variable, flags + ' ' + flag);
}

WebEngine::WebEngine(const Endpoints &endpoints, QObject *parent)
    : QAbstractListModel(parent)
    , m_webSearch(endpoints.webSearch)
{
    forgetPasswords();
    m_group = storedTabs.value().value_or(firstTabs(endpoints.website));
    startPagesWith("--disable-hang-monitor"); // it would take a busy page's silence for leave to go
    const auto active = storedActiveTab.value();
    if (active && m_group.tabs.contains(*active))
        m_activeTab = active->id;
    else if (!m_group.tabs.isEmpty())
        m_activeTab = m_group.tabs.constFirst().id;
}

QObject *WebEngine::activeView() const
{
    const int row = activeRow();
    return row < 0 ? nullptr : m_group.tabs.at(row).view();
}

bool WebEngine::leadsBack() const
{
    const int row = activeRow();
    return row >= 0 && m_group.tabs.at(row).leadsBack;
}

void WebEngine::newTab()
{
    append({});
}

void WebEngine::openTab(const QUrl &url)
{
    append({.urlString = shown(url), .openedFor = url});
}

// A server may have led elsewhere at once. Whoever went on from there has a way back, and needs the page anew.
static bool isAtStartFor(const BrowserTab &tab, const QUrl &url)
{
    return tab.openedFor == url && tab.view() && !tab.view()->property("canGoBack").toBool();
}

void WebEngine::showPage(const QUrl &url, bool leadsBack)
{
    const QString address = url.toString(QUrl::EncodeSpaces); // in full: a password may open another page
    for (BrowserTab &tab : m_group.tabs) {
        if (tab.urlString == address || isAtStartFor(tab, url)) {
            tab.leadsBack |= leadsBack;
            activate(tab);
            return;
        }
    }
    append({.urlString = shown(url), .openedFor = url, .leadsBack = leadsBack});
}

void WebEngine::append(const BrowserTab &tab)
{
    const int row = rowCount();
    beginInsertRows({}, row, row);
    m_group.tabs.append(tab);
    endInsertRows();
    storedTabs.set(m_group);
    activate(tab);
}

void WebEngine::activate(const QString &tab)
{
    if (const BrowserTab *found = find(tab))
        activate(*found);
}

void WebEngine::activate(const BrowserTab &tab)
{
    m_activeTab = tab.id;
    storedActiveTab.set(tab);
    emit activeTabChanged();
    emit activeViewChanged();
}

void WebEngine::selectTab(int offset)
{
    const int row = activeRow();
    if (row < 0)
        return;
    const int wanted = row + offset;
    const int last = rowCount() - 1;
    activate(m_group.tabs.at(wanted < 0 ? last : wanted > last ? 0 : wanted));
}

void WebEngine::closeTab(const QString &tab)
{
    const BrowserTab *found = find(tab);
    if (found && found->view())
        QMetaObject::invokeMethod(found->view(), "leave");
    else
        removeTab(tab);
}

void WebEngine::removeTab(const QString &tab)
{
    noteUnsaved(tab, false); // should somebody wait for it
    if (tab == activeTab())
        selectTab(-1);
    const int row = rowOf(QUuid(tab));
    if (row < 0)
        return;
    beginRemoveRows({}, row, row);
    m_group.tabs.removeAt(row);
    endRemoveRows();
    storedTabs.set(m_group);
    if (m_group.tabs.isEmpty())
        m_activeTab = {};
    emit activeTabChanged(); // its row, at least
    emit activeViewChanged();
}

bool WebEngine::hasPages() const
{
    return std::ranges::any_of(m_group.tabs, &BrowserTab::view);
}

QCoro::Task<QStringList> WebEngine::unsavedPages()
{
    using namespace std::chrono_literals;
    m_unsaved.clear();
    m_asked.clear();
    for (const BrowserTab &tab : m_group.tabs) {
        if (tab.view())
            m_asked.insert(tab.id);
    }
    for (const BrowserTab &tab : m_group.tabs) {
        if (tab.view())
            QMetaObject::invokeMethod(tab.view(), "tellUnsaved");
    }
    if (!m_asked.isEmpty()) // no answer comes of those that are unloaded meanwhile
        co_await qCoro(this, &WebEngine::pagesAnswered, 4s);
    co_return QStringList(m_unsaved); // a second closing may wait for the member, which would be moved away
}

void WebEngine::noteUnsaved(const QString &tab, bool isUnsaved)
{
    if (!m_asked.remove(QUuid(tab)))
        return;
    const BrowserTab *found = find(tab);
    if (found && isUnsaved)
        m_unsaved.append(found->title.value_or(found->urlString).left(60));
    if (m_asked.isEmpty())
        emit pagesAnswered();
}

bool WebEngine::load(const QString &tab, const QString &text)
{
    BrowserTab *found = find(tab);
    const auto address = webAddress(addressFor(text, m_webSearch));
    if (found && address)
        load(*found, *address);
    return found && address;
}

void WebEngine::load(BrowserTab &tab, const QUrl &address)
{
    tab.urlString = shown(address);
    noteChange(tab);
    if (tab.view())
        tab.view()->setProperty("url", address);
}

void WebEngine::reloadActiveTab()
{
    if (QObject *view = activeView())
        QMetaObject::invokeMethod(view, "reload");
}

void WebEngine::toggleGlass(const QString &tab)
{
    BrowserTab *found = find(tab);
    if (!found)
        return;
    found->renderGlass = !found->renderGlass;
    noteChange(*found);
    if (found->view())
        QMetaObject::invokeMethod(found->view(), "reload");
}

void WebEngine::setWebView(const QString &tab, QObject *view)
{
    BrowserTab *found = find(tab);
    if (!found)
        return;
    found->webView = {view};
    const bool isNew = !found->currentURL && !found->openedFor.isEmpty();
    const QUrl page = isNew ? found->openedFor : webAddressOrEmpty(found->urlString);
    if (page.isEmpty())
        noteChange(*found);
    else
        load(*found, page);
    emit activeViewChanged();
}

// Of an address that holds half a book, as scripts make them, only the site is kept.
static QUrl worthKeeping(const QUrl &url)
{
    constexpr qsizetype longest = 8192;
    return url.toEncoded().size() > longest ? url.resolved(QUrl("/")) : url;
}

void WebEngine::setCurrentURL(const QString &tab, const QUrl &url)
{
    BrowserTab *found = find(tab);
    if (!found || !webAddress(url.toString()))
        return; // a page without an address, such as a new window that a script fills
    found->currentURL = worthKeeping(withoutPassword(url));
    found->urlString = found->currentURL->toString(QUrl::EncodeSpaces);
    noteChange(*found);
}

void WebEngine::setTitle(const QString &tab, const QString &title)
{
    BrowserTab *found = find(tab);
    if (!found)
        return;
    found->title = title;
    noteChange(*found);
}

void WebEngine::noteChange(const BrowserTab &tab)
{
    const QModelIndex changed = index(rowOf(tab.id));
    emit dataChanged(changed, changed);
    storedTabs.set(m_group);
}

int WebEngine::rowOf(const QUuid &tab) const
{
    for (int row = 0; row < rowCount(); ++row)
        if (m_group.tabs.at(row).id == tab)
            return row;
    return -1;
}

BrowserTab *WebEngine::find(const QString &tab)
{
    const int row = rowOf(QUuid(tab));
    return row < 0 ? nullptr : &m_group.tabs[row];
}

int WebEngine::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : int(m_group.tabs.size());
}

QVariant WebEngine::data(const QModelIndex &index, int role) const
{
    const BrowserTab &tab = m_group.tabs.at(index.row());
    switch (role) {
    case TabRole:
        return idText(tab.id);
    case AddressRole:
        return tab.urlString;
    case GlassRole:
        return tab.renderGlass;
    case TitleRole:
        return tab.title.value_or(QString());
    case FaviconRole:
        return tab.currentURL ? faviconURL(*tab.currentURL).value_or(QUrl()) : QUrl();
    case ViewRole:
        return QVariant::fromValue(tab.view());
    default:
        return {};
    }
}

QHash<int, QByteArray> WebEngine::roleNames() const
{
    return {{TabRole, "tab"},         {AddressRole, "urlString"}, {GlassRole, "renderGlass"},
            {TitleRole, "pageTitle"}, {FaviconRole, "favicon"},   {ViewRole, "webView"}};
}

} // namespace tindrel
