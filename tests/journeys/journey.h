#pragma once

#include "app/application.h"
#include "service/fresh_service.h"
#include "support/interface.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel::tests
{

// The application as a whole, started and driven as by a person:
//
//   using NotesJourney = tests::Journey;
//   TEST_F(NotesJourney, …) { start(); signIn(); click("Generate"); EXPECT_TRUE(shows("Prompt")); }
class Journey : public testing::Test
{
protected:
    using Paths = std::function<void(service::Service &)>;

    explicit Journey(const Paths &first = {}) : service(first) {} // before the usual ones
    static void SetUpTestSuite() { useKeychain(); }

    // `prepare` may change the application before its window opens. After quit() it is another day, and
    // whoever was signed in still is: wait with shows() for something on the first page, then press keys.
    void start(const std::function<void(Application &)> &prepare = {});
    void quit();
    void signIn(); // with the sample account

    void click(const QString &name) { tests::click(*window, name); }
    void type(const QString &text) { tests::type(*window, text); }
    void fill(const QString &field, const QString &text); // after what stands there
    void choose(const QString &file);                     // when the application asks for one next
    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(window, key, modifiers); }
    void hold(Qt::Key key, Qt::KeyboardModifiers modifiers = {}); // until it has repeated ten times

    // These wait until it is so.
    bool shows(const QString &name) { return named(*window, name) != nullptr; }
    bool reads(const QString &text) { return tests::reads(*window, text); }
    bool hides(const QString &name) { return disappears(*window, name); }
    bool reaches(const QString &path); // the page
    QQuickItem *card();                // the first one of a feed
    template <typename Condition>
    static bool comesTrue(Condition condition)
    {
        return QTest::qWaitFor(condition, patience);
    }

    // Leaves a picture of the window when TINDREL_SCREENSHOTS names a folder.
    void look(const QString &name);

    service::FreshService service;
    std::unique_ptr<Application> app;
    QQuickWindow *window = nullptr;
};

} // namespace tindrel::tests
