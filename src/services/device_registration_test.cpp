/*
 * Follows one registration through its stages against a test service: a failed request, the first
 * record, a repeated call, a second account, a push address and a damaged file. The steps build on
 * each other, since the record of one is what the next finds.
 */
#include "services/device_registration.h"

#include "core/files.h"
#include "core/paths.h"
#include "service/fresh_service.h"
#include "support/outcome.h"

#include <gtest/gtest.h>

namespace tindrel
{

using tests::outcome;

TEST(DeviceRegistration, RegistersOncePerAccountAndSendsEachAddress)
{
    service::FreshService service;
    RequestClient client(service.address());
    client.setToken(service.sampleToken());
    DeviceRegistration registration(client);

    // One failure, then normal answers. The failed call must leave no record, or the next one
    // would skip the registration.
    service->inject("/v1/notify/update", {.status = 500, .times = 1});
    EXPECT_THROW(outcome(registration.registerDevice("ada")), RequestError);
    EXPECT_FALSE(DeviceRegistration::current("ada"));

    outcome(registration.registerDevice("ada"));
    // Fields without a value are left out of the body, so a first registration carries neither id
    // nor channels.
    const QJsonObject sent = parseJson(service->received().last().body).toObject();
    EXPECT_EQ(sent.keys(), (QStringList{"osVersion", "system"}));
    EXPECT_EQ(sent["system"], "macOS");
    const auto device = DeviceRegistration::current("ada");
    ASSERT_TRUE(device);

    const qsizetype calls = service->received().size();
    outcome(registration.registerDevice("ada"));
    EXPECT_EQ(service->received().size(), calls);
    outcome(registration.registerDevice("grace"));
    EXPECT_EQ(service->received().size(), calls + 1) << "another account has a record of its own";

    // The two bytes 0x01 and 0xab travel as the hexadecimal text 01ab.
    registration.setPushSource([]() -> QCoro::Task<std::optional<QByteArray>> { co_return "\x01\xab"; });
    outcome(registration.registerDevice("ada"));
    const auto update = fromJson<AuthDevicePut>(service->received().last().body);
    EXPECT_EQ(update.pushToken, "01ab");
    EXPECT_EQ(update.id, device->id);
    EXPECT_EQ(update.channels, device->channels);

    writeFile(paths::state() + "/CurrentDevice-ada.json", "damaged");
    EXPECT_FALSE(DeviceRegistration::current("ada"));
}

} // namespace tindrel
