#include "records/account.h"
#include "records/app_name.h"
#include "records/coordinates.h"
#include "records/device.h"
#include "records/heartbeat.h"
#include "records/invitation.h"
#include "records/relationship.h"
#include "records/user.h"
#include "support/coding.h"

#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using tests::errorOf;

const QByteArray id = "6F9619FF-8B86-D011-B42D-00C04FC964FF";

template <typename T>
void expectUnchanged(const QByteArray &text)
{
    EXPECT_EQ(toJson(fromJson<T>(text)), text);
}

} // namespace

TEST(AccountRecords, SurviveTheRoundTrip)
{
    expectUnchanged<Hardware>(R"({"cpuCores":8,"deviceIdentifier":")" + id +
                              R"(","isLowPowerModeEnabled":false,"platform":"macOS"})");
    expectUnchanged<SIWARequest>(R"({"appleIdentityToken":"t","firstName":"Ada"})");
    expectUnchanged<ComplianceResponse>(
        R"({"effectiveDate":"December 30, 2021","pdfURL":"p","title":"Terms","webURL":"w"})");
    expectUnchanged<AuthDevicePut>(R"({"osVersion":"12","system":"macOS"})");
    expectUnchanged<AuthDevicePut>(R"({"channels":[],"osVersion":"12","system":"macOS"})");
    expectUnchanged<Binary>(R"({"releaseDescription":"d","releaseNotes":"n","version":"1.2","zipURL":"z"})");
    expectUnchanged<Invitation::Outreach>(R"({"email":{"_0":"a@b.c"}})");
    expectUnchanged<Invitation::Outreach>(R"({"user":{"_0":")" + id + R"("}})");
    expectUnchanged<InvitationType>(R"("anything")");
    expectUnchanged<AppName>(R"("tindrel")");
    for (const QByteArray event :
         {R"({"authenticate":{"token":"t"}})", R"({"error":{"message":"m"}})", R"({"event":{"_0":[1,null]}})",
          R"({"activity":{}})", R"({"pulse":{}})", R"({"connected":{}})", R"({"memoryWarning":{}})"})
        expectUnchanged<HeartbeatEvent>(event);
}

TEST(AccountRecords, ErrorsNameThePath)
{
    EXPECT_EQ(errorOf<HeartbeatEvent>(R"({"authenticate":{"token":1}})"),
              "authenticate.token: expected a text, found the number 1");
    EXPECT_EQ(errorOf<SIWARequest>(R"({"appleIdentityToken":"t","hardware":{"platform":"macOS"}})"),
              "hardware.deviceIdentifier: is missing");
    EXPECT_NE(errorOf<Hardware>(R"({"platform":"MacOS","deviceIdentifier":")" + id + R"("})"), "none");
    EXPECT_NE(errorOf<RelationshipStatus>(R"("Blocked")"), "none");
}

TEST(AccountRecords, ByteCountsKeepTheirUnitUpToTheBase)
{
    const std::tuple<qint64, bool, QString> cases[] = {
        {1000, true, "1000 bytes"},   {1001, true, "1 KB"},        {1000000, true, "1000 KB"},
        {17179869184, true, "17 GB"}, {1024, false, "1024 bytes"}, {1025, false, "1 KB"},
    };
    for (const auto &[bytes, decimal, text] : cases)
        EXPECT_EQ(Hardware::formattedByteCount(bytes, decimal), text);
}

TEST(AccountRecords, DeviceRowsLeaveOutWhatIsUnknown)
{
    Hardware device{.platform = Hardware::Platform::macOS,
                    .deviceIdentifier = QUuid::fromString(QString(id))};
    EXPECT_EQ(device.displayRows(), (DisplayRows{{"Platform", "macOS"}, {"Device Identifier", id}}));
    EXPECT_EQ(device.summaryRows(), (DisplayRows{{"OS", "macOS "}, {"Specs", ""}}));

    device.cpuCores = 8;
    device.physicalMemory = 17179869184;
    device.hostName = "studio";
    device.isLowPowerModeEnabled = false;
    EXPECT_EQ(device.summaryRows().mid(1),
              (DisplayRows{{"Specs", "CPU Cores: 8, Memory: 17 GB"}, {"Host Name", "studio"}}));
    EXPECT_EQ(device.displayRows().last(), (std::pair<QString, QString>("Low Power Mode Enabled", "false")));
}

TEST(AccountRecords, EngagementAddsAndScales)
{
    const Engagement day{60, 3, 12};
    EXPECT_EQ(day + day, (Engagement{120, 6, 24}));
    EXPECT_EQ(day - day, Engagement{});
    EXPECT_EQ(day * 0.5, (Engagement{30, 1, 6}));
    EXPECT_EQ(day / 2, (Engagement{30, 1, 6}));
    EXPECT_EQ(day.activeSeconds(), 15);
}

TEST(AccountRecords, CoordinatesComeLongitudeFirst)
{
    EXPECT_EQ(Coordinates::initFromArray({13.4, 52.5, 3}), (Coordinates{13.4, 52.5}));
    EXPECT_THROW(Coordinates::initFromArray({13.4}), Error);
}

TEST(AccountRecords, CountUnviewedMessages)
{
    User::Personal user;
    EXPECT_EQ(user.unviewedMessageCount(), 0);
    user.messages = QList<Message>(3);
    (*user.messages)[1].viewed = true;
    EXPECT_EQ(user.unviewedMessageCount(), 2);
}

} // namespace tindrel
