#pragma once

// Drives a window as a person does: things are found by the name that is read out, then clicked and typed
// into.
//
//   QmlView view("Button { text: \"Save\" }");
//   view.click("Save");

#include "support/outcome.h"

#include <QQuickItem>
#include <QQuickView>
#include <functional>

namespace tindrel::tests
{

// The visible control with this accessible name, for which it waits a while; a failure of the test without
// one.
QQuickItem *named(QQuickWindow &window, const QString &name);
// Whether this text stands somewhere in the window, waited for in the same way.
bool reads(QQuickWindow &window, const QString &text);
// Whether neither a control nor a text is called so any longer.
bool disappears(QQuickWindow &window, const QString &name);

void click(QQuickWindow &window, const QString &name);
void click(QQuickItem &item);
void type(QQuickWindow &window, const QString &text);

// For looking at it: with TINDREL_SCREENSHOTS=/tmp in the environment, leaves /tmp/NAME.png.
QImage picture(QQuickWindow &window, const QString &name);

// A window around a piece of QML, which may use Qt Quick, its layouts and the kit. Any warning of the QML
// engine fails the test.
class QmlView : public QQuickView
{
public:
    using Preparation = std::function<void(QQmlEngine &)>; // provides what QML finds by its type

    explicit QmlView(const QString &qml, const QVariantMap &properties = {}, const Preparation &prepare = {});

    QQuickItem *named(const QString &name) { return tests::named(*this, name); }
    void click(const QString &name) { tests::click(*this, name); }
    QVariant value(const char *property) const { return rootObject()->property(property); }
};

} // namespace tindrel::tests
