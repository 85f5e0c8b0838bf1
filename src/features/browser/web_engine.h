#pragma once

#include "core/endpoints.h"
#include "core/task.h"
#include "features/browser/browser_tab.h"
#include "services/qml_instance.h"

#include <QAbstractListModel>

namespace tindrel
{

// What the engine of web pages is told when it starts, with the first page.
void startPagesWith(const QByteArray &flag);

// The tabs of the browser, in the order of their strip, and which of them is shown. They are stored with every
// change, and outlive the page that shows them; so do their web views, which `WebViews` makes.
class WebEngine : public QAbstractListModel
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(WebEngine)
    Q_PROPERTY(QString activeTab READ activeTab NOTIFY activeTabChanged) // its id; empty without one
    Q_PROPERTY(int activeRow READ activeRow NOTIFY activeTabChanged)
    Q_PROPERTY(QObject *activeView READ activeView NOTIFY activeViewChanged)
    // At the beginning of the active tab, to the page of the application that opened it
    Q_PROPERTY(bool leadsBack READ leadsBack NOTIFY activeTabChanged)

public:
    explicit WebEngine(const Endpoints &endpoints, QObject *parent = nullptr);

    QString activeTab() const { return m_activeTab.isNull() ? QString() : idText(m_activeTab); }
    int activeRow() const { return rowOf(m_activeTab); } // -1 without one
    QObject *activeView() const;
    bool leadsBack() const;

    // A new last tab, which is shown.
    Q_INVOKABLE void newTab();
    Q_INVOKABLE void openTab(const QUrl &url);

    // In the tab that is there for it, or else a new one, which may lead back to where it was asked for.
    void showPage(const QUrl &url, bool leadsBack = false);

    Q_INVOKABLE void activate(const QString &tab);
    Q_INVOKABLE void selectTab(int offset);         // its neighbours; past an end comes the other one
    Q_INVOKABLE void closeTab(const QString &tab);  // unless its page asks, and somebody stays
    Q_INVOKABLE void removeTab(const QString &tab); // in any case

    // The titles of pages that would ask before somebody leaves them. Whoever waits for them leaves none of them.
    QCoro::Task<QStringList> unsavedPages();
    Q_INVOKABLE void noteUnsaved(const QString &tab, bool isUnsaved); // what a page answered
    bool hasPages() const;                                            // that can be asked

    Q_INVOKABLE bool load(const QString &tab, const QString &text); // as typed, unless it leads nowhere
    Q_INVOKABLE void reloadActiveTab();
    Q_INVOKABLE void toggleGlass(const QString &tab);

    // For the web view of a tab: a new one is led to where the tab was, and tells where it went.
    Q_INVOKABLE void setWebView(const QString &tab, QObject *view);
    Q_INVOKABLE void setCurrentURL(const QString &tab, const QUrl &url);
    Q_INVOKABLE void setTitle(const QString &tab, const QString &title);

    int rowCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

signals:
    void activeTabChanged();
    void activeViewChanged();
    void pagesAnswered();

private:
    enum Role { TabRole = Qt::UserRole, AddressRole, GlassRole, TitleRole, FaviconRole, ViewRole };

    int rowOf(const QUuid &tab) const;
    BrowserTab *find(const QString &tab);
    void append(const BrowserTab &tab);
    void activate(const BrowserTab &tab);
    void load(BrowserTab &tab, const QUrl &address);
    void noteChange(const BrowserTab &tab);

    const QUrl m_webSearch;
    TabGroup m_group;
    QUuid m_activeTab;
    QSet<QUuid> m_asked; // whose page has not answered yet
    QStringList m_unsaved;
};

} // namespace tindrel
