/*
 * Puts a question for a number through the presenter and emits answered() with the result; a
 * question that ends without a number emits nothing.
 */
#include "features/studio/panel/number_question.h"

#include "services/presenter.h"
#include "services/qml_instance.h"

namespace tindrel
{

void NumberQuestion::ask(const QString &title, const QString &symbol, double startValue)
{
    // Looked up on each call, since the engine is known only once QML has created this object.
    auto *presenter = provided<Presenter>(qmlEngine(this));
    launch(wait(presenter->askNumber({title, {}, symbol}, startValue)), "number question");
}

QCoro::Task<> NumberQuestion::wait(QCoro::Task<std::optional<double>> answer)
{
    const std::optional<double> number = co_await alive(this, std::move(answer));
    if (number)
        emit answered(*number);
}

} // namespace tindrel
