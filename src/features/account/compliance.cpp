#include "features/account/compliance.h"

#include "core/web_address.h"
#include "services/network.h"
#include "services/presenter.h"

namespace tindrel
{

Compliance::Compliance(Network &network, Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_presenter(presenter)
    , m_load("Try again", [this] { return fetch(); })
    , m_accept("Accept", [this] { return sendAcceptance(); })
{
    connect(&presenter, &Presenter::sheetChanged, this, &Compliance::followSheet);
    followSheet();
}

Compliance *Compliance::create(QQmlEngine *engine, QJSEngine *)
{
    return new Compliance(*provided<Network>(engine), *provided<Presenter>(engine));
}

void Compliance::followSheet()
{
    const QString name = m_presenter.sheetShown() ? m_presenter.sheet().name : QString();
    const Document asked = name == "terms"     ? Document::terms
                           : name == "privacy" ? Document::privacy
                                               : Document::none;
    if (asked == m_asked)
        return;
    m_asked = asked;
    m_document.reset();
    m_accept.clearError();
    emit documentChanged();
    if (asked != Document::none)
        m_load.trigger();
}

QCoro::Task<> Compliance::fetch()
{
    // The other document may be asked for meanwhile.
    while (m_asked != Document::none && !m_document) {
        const Document asked = m_asked;
        auto fetching =
            asked == Document::terms ? m_network.account.fetchTerms() : m_network.account.fetchPrivacy();
        const ComplianceResponse document = co_await alive(this, std::move(fetching));
        if (asked == m_asked)
            m_document = document;
    }
    emit documentChanged();
}

QCoro::Task<> Compliance::sendAcceptance()
{
    const QString accepted = title();
    const bool isTerms = m_asked == Document::terms;
    auto sending = isTerms ? m_network.account.acceptTerms() : m_network.account.acceptPrivacy();
    co_await alive(this, std::move(sending));
    m_network.session.noteChange([isTerms](User::Personal &user) {
        (isTerms ? user.hasAcceptedTermsAndConditions : user.hasAcceptedPrivacyPolicy) = true;
    });
    m_presenter.showNotification(
        {.headline = accepted, .message = "Thank you for accepting.", .iconImage = "checkmark.circle"});
}

QUrl Compliance::pdf() const
{
    return loaded() ? webAddressOrEmpty(m_document->pdfURL) : QUrl();
}

QUrl Compliance::page() const
{
    return loaded() ? webAddressOrEmpty(m_document->webURL) : QUrl();
}

} // namespace tindrel
