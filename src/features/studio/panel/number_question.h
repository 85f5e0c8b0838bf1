#pragma once

#include "core/task.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// Asks for a number over the page:
//
//   NumberQuestion { id: question; onAnswered: number => … }
//   onDoubleTapped: question.ask(title, symbol, startValue)
class NumberQuestion : public QObject
{
    Q_OBJECT
    QML_ELEMENT

public:
    using QObject::QObject;

    Q_INVOKABLE void ask(const QString &title, const QString &symbol, double startValue);

signals:
    void answered(double number);

private:
    QCoro::Task<> wait(QCoro::Task<std::optional<double>> answer);
};

} // namespace tindrel
