/*
 * Leads a person's account through the application by keys and clicks: registering, signing in,
 * resetting a password and deleting it all. After each step the tests check the route or the texts
 * that should follow. They also reach into the service behind it, to prepare accounts, to delay or
 * break its answers and to see what it has stored. A quit followed by a start shows what outlasts
 * a run.
 */
#include "journeys/journey.h"

using namespace tindrel;
using namespace std::chrono_literals;

namespace
{

// The folder is a member because its file must outlast plugIn, which hands on only the file's URL.
struct AccountJourney : tests::Journey {
    QTemporaryDir folder;

    // A page of the test's own, in the place of the studio.
    void plugIn(Application &application)
    {
        QFile file(folder.filePath("Plugged.qml"));
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        // A field that takes the focus, so that a test can check whether the focus comes back to
        // it.
        file.write("import QtQuick\nTextInput { text: 'Plugged in'; focus: true; Accessible.name: text }");
        file.close();
        application.pages.add("generate", QUrl::fromLocalFile(file.fileName()));
        application.pages.add("user", QUrl::fromLocalFile(file.fileName()));
    }
};

} // namespace

// Five runs of the application: the account is made in the first, remembered in the second, and in
// the third even without a service. It is deleted in the fourth, and the fifth asks for an address
// again.
TEST_F(AccountJourney, RegistersBrowsesReturnsAndLeaves)
{
    const auto control = Qt::ControlModifier;
    start([this](Application &application) { plugIn(application); });

    ASSERT_TRUE(reaches("auth/checkEmail"));
    look("1-email");
    // Once signed in, this key opens Explore. Here it must do nothing, and leave the focus where
    // the address is typed next.
    press(Qt::Key_1, control); // no bar, no key
    type("grace@tindrel.example");
    press(Qt::Key_Return);
    ASSERT_TRUE(reaches("auth/registration"));
    type("grace"); // the username
    fill("name", "Grace");
    fill("password", "moonlight");
    press(Qt::Key_Return); // nothing accepted yet
    look("2-registration");
    click("Accept");
    look("3-registration-complete");
    click("Create Account");
    ASSERT_TRUE(reaches("explore/video"));
    look("4-home");

    press(Qt::Key_2, control);
    EXPECT_TRUE(shows("Plugged in"));
    EXPECT_TRUE(reaches("generate/image"));
    look("5-plugged-in");
    // Both the palette, closed by Escape, and the explanation, closed by Ctrl+Return, must give
    // the focus back to this very item.
    const QQuickItem *field = window->activeFocusItem();
    press(Qt::Key_K, control);
    ASSERT_TRUE(shows("search"));
    press(Qt::Key_Escape);
    EXPECT_EQ(window->activeFocusItem(), field); // typing goes on
    EXPECT_TRUE(hides("search"));
    app->presenter.explain({"Sphere", "A picture all around."});
    ASSERT_TRUE(shows("Dismiss"));
    press(Qt::Key_Return, control);
    EXPECT_TRUE(hides("Dismiss"));
    EXPECT_EQ(window->activeFocusItem(), field);
    press(Qt::Key_1, control);
    ASSERT_TRUE(reaches("explore/video"));

    press(Qt::Key_Comma, control);
    EXPECT_TRUE(shows("Log Out"));
    look("6-settings");
    press(Qt::Key_Comma, control);
    EXPECT_TRUE(hides("Log Out"));

    // The same entry turns the mode on in the first round and off in the second, so the rest of
    // the run goes on without it.
    for (const char *state : {"enabled", "disabled"}) {
        press(Qt::Key_K, control);
        ASSERT_TRUE(shows("search"));
        type("proj");
        ASSERT_TRUE(shows("Projector Mode"));
        press(Qt::Key_Return);
        EXPECT_TRUE(hides("search"));
        EXPECT_EQ(app->presenter.notification().message, QString("Projector mode ") + state);
        look(QString("7-projector-") + state);
    }

    press(Qt::Key_Comma, control);
    ASSERT_TRUE(shows("Log Out"));
    press(Qt::Key_K, control);
    ASSERT_TRUE(shows("search"));
    look("8-palette");
    type("ada");
    EXPECT_TRUE(shows("ada"));
    look("9-search");
    type(".com");
    EXPECT_TRUE(shows("https://ada.com"));
    // The palette was opened over the settings, so Escape takes away one layer at a time: the
    // palette, the settings, then the pages visited before.
    press(Qt::Key_Escape);
    EXPECT_TRUE(hides("search"));
    EXPECT_TRUE(shows("Log Out"));
    press(Qt::Key_Escape);
    EXPECT_TRUE(hides("Log Out"));
    press(Qt::Key_Escape); // back to where Explore was opened from
    press(Qt::Key_Escape);
    ASSERT_TRUE(reaches("explore/video"));
    // Nothing is left to go back to, so the route must stay.
    press(Qt::Key_Escape);
    EXPECT_EQ(app->router.path(), "explore/video");

    quit();
    start();
    ASSERT_TRUE(reaches("explore/video"));
    quit();
    // Injected before the start, so that the session kept from the last run has to be enough to
    // get in.
    service.service.inject("**", {.cutOff = true});
    start();
    ASSERT_TRUE(reaches("explore/video"));
    look("10-without-service");
    quit();

    // Deleting the account needs the service again.
    service.service.clearFaults();
    start();
    ASSERT_TRUE(reaches("explore/video"));
    press(Qt::Key_Comma, control);
    click("Delete Account");
    ASSERT_TRUE(shows("Confirm"));
    look("11-first-question");
    press(Qt::Key_Return, control);
    // Both questions have a Confirm. Without waiting for the second headline, the click below
    // could still meet the first one.
    ASSERT_TRUE(comesTrue([this] { return app->presenter.toast().headline == "Are You Sure?"; }));
    look("12-second-question");
    click("Confirm");
    ASSERT_TRUE(reaches("onboard"));
    look("13-deleted");
    // The account must be gone from the service too, not just signed out here.
    EXPECT_TRUE(service.service.state().idWhere("accounts", "username", "grace").isEmpty());

    quit();
    start();
    EXPECT_TRUE(reaches("auth/checkEmail"));
}

TEST_F(AccountJourney, ForgetsAPasswordAndIsAskedForWhatIsMissing)
{
    service::State &state = service.service.state();
    // Added without a username and without accepted terms or privacy policy, which is why the
    // application asks for all three after the reset.
    service::addAccount(state, "mary@tindrel.example", "forgotten");
    start();

    ASSERT_TRUE(reaches("auth/checkEmail"));
    // The account has a small m; the address must be found all the same.
    type("Mary@tindrel.example");
    press(Qt::Key_Return);
    ASSERT_TRUE(reaches("auth/login"));
    type("moonlight");
    press(Qt::Key_Return);
    EXPECT_TRUE(reads("Invalid Password"));
    look("20-wrong-password");

    click("Forgot password");
    ASSERT_TRUE(reaches("auth/passwordResetCode"));
    look("21-reset");
    // The second of delay lets the next key fall between the request and its answer.
    service.service.inject("/v1/auth/password/code", {.delay = 1s, .times = 1});
    press(Qt::Key_Return);
    press(Qt::Key_X); // the code is for the address as it was
    ASSERT_TRUE(reaches("auth/passwordReset"));
    // Taken from the service's state in place of a mail. It is there only after the request was
    // answered, so this must follow the wait for the route.
    const QString code = state.collection("codes").keys().constFirst();
    type(code);
    press(Qt::Key_Tab); // the keys are in the new password already, which nobody reads
    QQuickItem *password = tests::named(*window, "password");
    // A masked field displays other characters than it holds; equal texts mean that the password
    // can be read.
    const auto isHidden = [password] {
        return password->property("displayText") != password->property("text");
    };
    type("s");
    EXPECT_TRUE(isHidden());
    // Each trial is taken back, so that the password ends up as "sunlight!" alone.
    press(Qt::Key_Backspace);
    // The code's last character, typed once more, lands in the password and is shown there, while
    // the s above was masked.
    type(code.back()); // struck twice
    EXPECT_FALSE(isHidden());
    press(Qt::Key_Backspace);
    type("sunlight!");
    look("22-code");
    press(Qt::Key_Return);

    ASSERT_TRUE(reaches("explore/video"));
    look("23-username");
    ASSERT_TRUE(reads("Let's Set Up Your Username"));
    // Escape must not close this question: the name typed next still goes into it.
    press(Qt::Key_Escape);
    type("ada");
    EXPECT_TRUE(reads("This username is taken."));
    type("mary");
    click("Update Username");

    ASSERT_TRUE(shows("Accept Terms and Conditions"));
    look("24-terms");
    click("View web version");
    ASSERT_TRUE(app->presenter.overlayShown());
    look("25-terms-page");
    press(Qt::Key_Escape);
    // Makes the next request for a token fail once. The terms must still count as accepted, and
    // the privacy policy come next.
    service.service.inject("/v1/auth/token", {.status = 500, .times = 1}); // accepted all the same
    click("Accept Terms and Conditions");
    ASSERT_TRUE(shows("Accept Privacy Policy"));
    look("26-privacy");
    click("Accept Privacy Policy");
    EXPECT_TRUE(hides("Accept Privacy Policy"));
    EXPECT_FALSE(app->presenter.covered());
    look("27-home");
}

// The form registers an unknown address and signs in a known one, and learns which it is only from
// the service. Keys struck in the meantime belong to the password, however the address was left:
// none may be lost, and none may show up in the username.
TEST_F(AccountJourney, APasswordTypedWhileTheFormChangesArrivesWholeAndHidden)
{
    // Without its last letter the address is unknown, so the form begins with the registration.
    const QString mistyped = QString(service::sampleEmail).chopped(1);
    start();
    ASSERT_TRUE(reaches("auth/checkEmail"));
    type(mistyped);
    press(Qt::Key_Return);
    ASSERT_TRUE(reaches("auth/registration"));
    // Half a second for each answer leaves time to type before the form changes.
    service.service.inject("/v1/auth/isEmailAvailable/*", {.delay = 500ms});

    // Selects the old address first, so that the new one replaces it.
    const auto edit = [this](const QString &address) {
        click("email");
        press(Qt::Key_A, Qt::ControlModifier);
        type(address);
    };
    const QString password = service::samplePassword;
    const std::pair<const char *, std::function<void()>> waysOut[] = {
        {"Return", [&] { press(Qt::Key_Return); }},
        {"Tab", [&] { press(Qt::Key_Tab); }},
        {"back to the address, and out again",
         [&] {
             press(Qt::Key_Return);
             click("email");
             press(Qt::Key_Return);
         }},
        {"a name, which disappears",
         [&] {
             // This field is part of the registration alone. When it goes, the focus it held must
             // pass to the password.
             click("username");
             ASSERT_TRUE(reaches("auth/login"));
         }},
    };
    for (const auto &[way, leave] : waysOut) {
        edit(service::sampleEmail);
        leave();
        // Four characters before the answer and the rest after it: the field must keep the first
        // ones when the form changes around it.
        type(password.first(4));
        ASSERT_TRUE(reaches("auth/login")) << way;
        type(password.sliced(4));
        EXPECT_EQ(tests::named(*window, "password")->property("text"), password) << way;

        // Sets the form back for the next way out. A piece of the password in the username would
        // be there for all to read.
        edit(mistyped);
        ASSERT_TRUE(reaches("auth/registration")) << way;
        EXPECT_EQ(window->activeFocusItem(), tests::named(*window, "email"))
            << "an answer takes no keys from it";
        EXPECT_EQ(tests::named(*window, "username")->property("text"), "") << way;
    }
    // This time the whole password is typed without waiting, and must be good enough to sign in
    // with.
    edit(service::sampleEmail);
    press(Qt::Key_Return);
    type(password);
    ASSERT_TRUE(reaches("auth/login"));
    press(Qt::Key_Return);
    EXPECT_TRUE(reaches("explore/video"));
}

TEST_F(AccountJourney, AnIntroductionLeadsToSigningIn)
{
    start();
    ASSERT_TRUE(reaches("auth/checkEmail"));
    // Built from its end: the first page carries the second within its nextRoute, so the second
    // must be complete before.
    OnboardingPage second{.page = 1, .headline = "Share it"};
    second.videoURL = service.address().resolved(QUrl("/content/introduction.mp4"));
    second.nextRoute = thenOpen(routes::Auth{AuthScreen::login});
    OnboardingPage first{.page = 0, .headline = "Describe a picture", .body = "And this machine paints it."};
    first.image = service.address().resolved(QUrl("/content/samples/7.jpg"));
    first.nextRoute = thenOpen(routes::Onboarding{second});

    app->router.open(routes::Onboarding{first});
    EXPECT_TRUE(reads("Describe a picture"));
    look("28-introduction");
    click("Next");
    EXPECT_TRUE(reads("Share it"));
    look("29-introduction-video");
    click("Next");
    EXPECT_TRUE(reaches("auth/login"));
}
