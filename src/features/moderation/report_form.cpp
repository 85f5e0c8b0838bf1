#include "features/moderation/report_form.h"

#include "services/network.h"
#include "services/presenter.h"

#include <boost/mp11/algorithm.hpp>

namespace tindrel
{

static QList<ReportCategory> allCategories()
{
    QList<ReportCategory> categories;
    boost::mp11::mp_for_each<boost::describe::describe_enumerators<ReportCategory>>(
        [&](auto entry) { categories.append(entry.value); });
    return categories;
}

ReportForm::ReportForm(Network &network, Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_presenter(presenter)
    , m_account(network.session.userId())
{
    connect(&network.session, &Session::began, this, &ReportForm::followSession);
    connect(&presenter, &Presenter::sheetChanged, this, &ReportForm::followSheet);
    followSheet();
}

ReportForm *ReportForm::create(QQmlEngine *engine, QJSEngine *)
{
    return new ReportForm(*provided<Network>(engine), *provided<Presenter>(engine));
}

QStringList ReportForm::categories() const
{
    QStringList titles;
    for (const ReportCategory category : allCategories())
        titles.append(titleOf(category));
    return titles;
}

// An account that comes back, say after its session expired, finds its words again. Another one doesn't.
void ReportForm::followSession()
{
    const QString account = m_network.session.userId();
    if (std::exchange(m_account, account) != account)
        clear();
}

// Each item gets an empty form, but a report that was not sent is found again.
void ReportForm::followSheet()
{
    if (!m_presenter.sheetShown() || m_presenter.sheet().name != "report")
        return;
    const auto request = m_presenter.sheet().subject.value<ReportRequest>();
    const bool isAnother = request.item.modelID != m_request.item.modelID;
    m_request = request;
    if (isAnother)
        clear();
    emit itemChanged();
}

void ReportForm::clear()
{
    m_category = -1;
    m_additionalInformation.clear();
    emit changed();
}

void ReportForm::send()
{
    if (m_category < 0)
        return;
    const ReportCategory category = allCategories().at(m_category);
    m_presenter.run("Your report was not sent.", report(m_request, category, m_additionalInformation));
    m_presenter.closeSheet();
}

QCoro::Task<> ReportForm::report(ReportRequest reported, ReportCategory category,
                                 QString additionalInformation)
{
    const Reportable item = reported.item;
    if (!item.modelID)
        throw Error("This cannot be reported, because the service does not know it.");
    const Report::Put body{category, additionalInformation, item.schema, *item.modelID};
    const Request request = Request::post("/v1/moderate/report").with(body);
    const bool isTaken = co_await alive(this, m_network.client.request<bool>(request));
    if (reported.completion)
        reported.completion(isTaken);
    if (!isTaken)
        throw Error("Your report was not accepted. Please try again.");
    if (m_request.item.modelID == item.modelID)
        clear();
    m_presenter.showNotification({.headline = item.metadata.title.value_or(QString()),
                                  .message = "Your report was received. Thank you.",
                                  .iconImage = "flag"});
}

} // namespace tindrel
