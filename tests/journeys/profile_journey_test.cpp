/*
 * Drives the profile editor with keys and clicks: a taken username is refused, then the name and
 * username are changed in a window only 418 high and read back from the session.
 */
#include "journeys/journey.h"

using namespace tindrel;

namespace
{

struct ProfileJourney : tests::Journey {
    void replace(const QString &field, const QString &text)
    {
        click(field);
        // Selecting everything first makes the typed text take the place of the old instead of
        // joining it.
        press(Qt::Key_A, Qt::ControlModifier);
        type(text);
    }
};

} // namespace

TEST_F(ProfileJourney, ChangesNameAndUsername)
{
    start();
    signIn();
    app->router.open("editProfile");
    ASSERT_TRUE(shows("Change picture"));
    type(" M."); // the name has the keys
    replace("username", "mirel");
    EXPECT_TRUE(reads("Taken"));
    look("profile-taken");
    replace("username", "ada.m");
    window->setMinimumSize({});
    window->resize(700, 418);
    ASSERT_TRUE(comesTrue([this] { return window->contentItem()->height() == 418; }));
    press(Qt::Key_Tab); // scrolls to the button
    const QQuickItem *button = tests::named(*window, "Update Profile");
    const QQuickItem *tab = tests::named(*window, "Explore");
    // The button's lower edge must lie above the tab's upper edge.
    EXPECT_LT(button->mapToScene({0, button->height()}).y(), tab->mapToScene({}).y());
    look("profile-small");
    click("Update Profile");
    ASSERT_TRUE(hides("Update Profile"));
    EXPECT_EQ(app->network.session.username(), "ada.m");
    EXPECT_EQ(app->network.session.name(), "Ada M.");
}
