#include "journeys/journey.h"

#include <QApplication>
#include <QLineEdit>

namespace tindrel::tests
{

void Journey::start(const std::function<void(Application &)> &prepare)
{
    app = std::make_unique<Application>();
    if (prepare)
        prepare(*app);
    window = app->open();
    if (!window)
        qFatal("The window does not open");
    window->requestActivate();
    ASSERT_TRUE(comesTrue([&] { return window->isActive(); }));
}

void Journey::quit()
{
    app.reset();
    window = nullptr;
}

void Journey::signIn()
{
    ASSERT_TRUE(reaches("auth/checkEmail"));
    type(service::sampleEmail);
    press(Qt::Key_Return);
    ASSERT_TRUE(reaches("auth/login"));
    type(service::samplePassword);
    press(Qt::Key_Return);
    ASSERT_TRUE(reaches("explore/video"));
}

void Journey::fill(const QString &field, const QString &text)
{
    click(field);
    type(text);
}

static QQuickItem *cardIn(QQuickItem *item)
{
    if (!item->isVisible())
        return nullptr;
    if (QString(item->metaObject()->className()).startsWith("RemoteGeneratedView_"))
        return item;
    for (QQuickItem *child : item->childItems()) {
        if (QQuickItem *card = cardIn(child))
            return card;
    }
    return nullptr;
}

QQuickItem *Journey::card()
{
    QQuickItem *card = nullptr;
    (void)comesTrue([&] { return (card = cardIn(window->contentItem())) != nullptr; });
    return card;
}

void Journey::hold(Qt::Key key, Qt::KeyboardModifiers modifiers)
{
    QTest::keyPress(window, key, modifiers);
    const QString text = key < Qt::Key_Escape ? QString(QChar(key)).toLower() : QString();
    for (int time = 0; time < 10; ++time) {
        for (const QEvent::Type type : {QEvent::KeyRelease, QEvent::KeyPress}) {
            qt_handleKeyEvent(window, type, key, modifiers, text, true);
            QTest::qWait(10);
        }
    }
    QTest::keyRelease(window, key, modifiers);
}

void Journey::choose(const QString &file)
{
    const auto answer = [file] {
        auto *name = QApplication::activeModalWidget()->findChild<QLineEdit *>("fileNameEdit");
        name->setText(file);
        QTest::keyClick(name, Qt::Key_Return);
    };
    QObject::connect(&app->presenter, &Presenter::fileRequested, window, answer, Qt::SingleShotConnection);
}

void Journey::look(const QString &name)
{
    if (!qEnvironmentVariableIsSet("TINDREL_SCREENSHOTS"))
        return;
    QTest::qWait(700); // whatever moves has come to rest
    picture(*window, name);
}

bool Journey::reaches(const QString &path)
{
    return comesTrue([&] { return app->router.path() == path; });
}

} // namespace tindrel::tests
