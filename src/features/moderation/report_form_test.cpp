#include "features/moderation/report_form.h"

#include "service/fresh_service.h"
#include "services/network.h"
#include "services/presenter.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(ReportForm, TellsTheAnswerToWhoeverOpenedIt)
{
    tests::usePrivateBus();
    service::FreshService service;
    Network network;
    network.client.setToken(service.sampleToken());
    Presenter presenter;
    ReportForm form(network, presenter);
    std::optional<bool> answer;
    const Reportable item{{"photo"}, {"A wave", {}, {}, {}}, QUuid::createUuid()};
    openReport(presenter, {item, [&](bool isTaken) { answer = isTaken; }});
    EXPECT_EQ(form.title(), "A wave");
    form.setProperty("category", int(ReportCategory::spam));
    form.send();
    ASSERT_TRUE(QTest::qWaitFor([&] { return answer.has_value(); }));
    EXPECT_TRUE(*answer);
    EXPECT_EQ(presenter.notification().message, "Your report was received. Thank you.");
}

} // namespace tindrel
