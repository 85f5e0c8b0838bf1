/*
 * Runs a prediction against a local service and follows it through success, a lost connection and
 * failure. The fixture signs in, puts a picture on the service and records each status that
 * responseChanged announces, so the tests can compare the whole course of a run.
 */
#include "services/dream_engine.h"

#include "service/fresh_service.h"
#include "service/sample_pictures.h"
#include "services/network.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QBuffer>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using Status = Replicate::Status;
using ClipInterrogator = Replicate::ClipInterrogator;

// The engine holds a reference to the network's client, so it is declared after the network and
// destroyed before it.
struct DreamEngineTest : testing::Test {
    static void SetUpTestSuite() { tests::usePrivateBus(); }

    DreamEngineTest()
    {
        tests::outcome(network.session.signIn(service::sampleEmail, service::samplePassword));
        QBuffer picture;
        service::samplePicture(3, {96, 96}).save(&picture, "png");
        service.service.state().putFile("picture", picture.data(), "image/png");
        engine.create.input.image = service.service.origin() + "/media/picture";
        // Clearing the response emits the signal too; without this check the handler would read an
        // empty optional.
        QObject::connect(&engine, &DreamEngine::responseChanged, &engine, [this] {
            if (engine.response())
                seen.append(engine.response()->status);
        });
    }

    service::FreshService service;
    Network network;
    ReplicateDreamEngine<ClipInterrogator> engine{network.client};
    QList<Status> seen;
};

} // namespace

TEST_F(DreamEngineTest, FollowsARunToItsEndAlsoAfterTheConnectionWasLost)
{
    // The pattern matches the polling address, which ends in the run's id, not the one that
    // creates the run. Creation therefore succeeds, and the first poll fails.
    service->inject("/v1/dream/predictions/clipinterrogator/*", {.status = 503, .times = 1});
    EXPECT_THROW(tests::outcome(engine.predict()), RequestError);
    EXPECT_EQ(seen, QList{Status::starting});

    // The response kept from creation still has the id, so polling resumes without a new run.
    tests::outcome(engine.checkResponse());
    EXPECT_EQ(seen, (QList{Status::starting, Status::processing, Status::succeeded}));
    EXPECT_EQ(outputOf(*engine.response()), service::samplePrompt(3));

    engine.reset();
    EXPECT_FALSE(engine.response());
    EXPECT_EQ(engine.create, ClipInterrogator::Create());
    // After the reset there is no id left to ask for.
    EXPECT_THROW(tests::outcome(engine.checkResponse()), Error);
}

TEST_F(DreamEngineTest, ARunThatFailsSaysWhy)
{
    engine.create.input.image = service.service.origin() + "/media/nothing";
    // A run that ends as failed is still a run followed to its end, so predict does not throw;
    // outputOf does.
    tests::outcome(engine.predict());
    EXPECT_EQ(engine.response()->status, Status::failed);
    try {
        outputOf(*engine.response());
        FAIL() << "There is no output";
    } catch (const Error &error) {
        EXPECT_EQ(error.message(), "The picture could not be read.");
    }
}

} // namespace tindrel
