/*
 * Finds items in a Qt Quick window and sends them mouse and key events, waiting for the interface
 * to catch up. Controls are found by accessible name in a walk over the item tree, plain text by
 * the text property. A click first finds its item, then waits until it rests, then presses at its
 * centre. The waits run the event loop, so items can be destroyed during them.
 */
#include "support/interface.h"

#include <QAccessible>
#include <QElapsedTimer>
#include <QPointer>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel::tests
{

// Walks depth first and gives the first match in child order. An invisible item hides its whole
// branch, and a label is passed over while its children are still searched.
static QQuickItem *search(QQuickItem *item, const QString &name)
{
    if (!item->isVisible())
        return nullptr;
    const QAccessibleInterface *spoken = QAccessible::queryAccessibleInterface(item);
    static const QSet<QAccessible::Role> labels{QAccessible::StaticText, // beside what it names,
                                                QAccessible::Dialog, QAccessible::Pane,
                                                QAccessible::List}; // or around it
    const bool isLabel = spoken && labels.contains(spoken->role());
    if (spoken && !isLabel && spoken->text(QAccessible::Name) == name)
        return item;
    for (QQuickItem *child : item->childItems()) {
        if (QQuickItem *found = search(child, name))
            return found;
    }
    return nullptr;
}

QQuickItem *named(QQuickWindow &window, const QString &name)
{
    QQuickItem *found = nullptr;
    // found keeps the result of the last try, so it is null after a timeout.
    const bool appeared =
        QTest::qWaitFor([&] { return (found = search(window.contentItem(), name)) != nullptr; }, patience);
    EXPECT_TRUE(appeared) << "Nothing in the window is called " << name.toStdString();
    return found;
}

static bool holdsText(const QQuickItem *item, const QString &text)
{
    if (!item->isVisible())
        return false;
    if (item->property("text") == text)
        return true;
    const QList<QQuickItem *> children = item->childItems();
    return std::any_of(children.begin(), children.end(),
                       [&](const QQuickItem *child) { return holdsText(child, text); });
}

bool reads(QQuickWindow &window, const QString &text)
{
    return QTest::qWaitFor([&] { return holdsText(window.contentItem(), text); }, patience);
}

bool disappears(QQuickWindow &window, const QString &name)
{
    // Both searches have to fail in the same try.
    return QTest::qWaitFor(
        [&] { return !search(window.contentItem(), name) && !holdsText(window.contentItem(), name); },
        patience);
}

// Where a person would point, once the item has come to rest; nothing when it has gone by then. On a busy machine
// time alone doesn't tell: nothing moves until the next frame.
static std::optional<QPoint> placeOf(const QPointer<QQuickItem> &item)
{
    QQuickWindow &window = *item->window();
    int frames = 0; // at that place
    // Ends the connection on return, as its lambda refers to the local frames.
    QObject context;
    QObject::connect(&window, &QQuickWindow::frameSwapped, &context, [&] { ++frames; });
    const auto centre = [&] { return item->mapToScene({item->width() / 2, item->height() / 2}).toPoint(); };
    QPoint place = centre();
    QElapsedTimer rest;
    rest.start();
    (void)QTest::qWaitFor(
        [&] {
            // The event loop may have destroyed the item since the last try; waiting on would be
            // pointless.
            if (!item || !item->isVisible())
                return true;
            // Asks for another frame, since a still window draws none and frames would not grow.
            window.update();
            const QPoint before = std::exchange(place, centre());
            if (place != before) {
                rest.restart();
                frames = 0;
            }
            // At least six frames and 150 milliseconds without a move, with the centre inside the
            // window: a single new position starts both counts again.
            return frames > 5 && rest.hasExpired(150) && QRect({}, window.size()).contains(place);
        },
        10'000);
    return item && item->isVisible() ? std::optional(place) : std::nullopt;
}

void click(QQuickWindow &window, const QString &name)
{
    // named gives null only after its own wait has failed the test, which ends the loop.
    while (QQuickItem *item = named(window, name)) {
        if (const std::optional<QPoint> place = placeOf(item)) {
            QTest::mouseClick(&window, Qt::LeftButton, {}, *place);
            return;
        } // else it is being made anew
    }
}

void click(QQuickItem &item)
{
    QQuickWindow *window = item.window();
    const std::optional<QPoint> place = placeOf(&item);
    ASSERT_TRUE(place) << "It has gone before it could be clicked.";
    QTest::mouseClick(window, Qt::LeftButton, {}, *place);
}

void type(QQuickWindow &window, const QString &text)
{
    // The keys go to the window, so whatever has the focus gets them.
    for (const QChar character : text)
        QTest::keyClick(&window, character.toLatin1());
}

QImage picture(QQuickWindow &window, const QString &name)
{
    const QImage picture = window.grabWindow();
    const QString folder = qEnvironmentVariable("TINDREL_SCREENSHOTS");
    if (!folder.isEmpty())
        picture.save(folder + "/" + name + ".png");
    return picture;
}

QmlView::QmlView(const QString &qml, const QVariantMap &properties, const Preparation &prepare)
{
    // Before the component is made, since creating it looks these things up.
    if (prepare)
        prepare(*engine());
    QObject::connect(engine(), &QQmlEngine::warnings, this, [](const QList<QQmlError> &warnings) {
        for (const QQmlError &warning : warnings) {
            if (!warning.description().contains("QQuickImage")) // a picture that cannot be read is no mistake
                ADD_FAILURE() << warning.toString().toStdString();
        }
    });
    auto *component = new QQmlComponent(engine(), this);
    component->setData(
        "import QtQuick\nimport QtQuick.Layouts\nimport Tindrel.Services\nimport Tindrel.Ui\n" + qml.toUtf8(),
        QUrl("inline.qml"));
    if (component->isError())
        qFatal("%s", qPrintable(component->errorString()));
    QObject *item = component->createWithInitialProperties(properties);
    setContent({}, component, item);
    show();
    requestActivate();
    EXPECT_TRUE(QTest::qWaitForWindowActive(this, 20'000));
}

} // namespace tindrel::tests
