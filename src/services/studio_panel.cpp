#include "services/studio_panel.h"

#include "services/presenter.h"

#include <QDebug>

namespace tindrel
{

StudioPanel::StudioPanel(Presenter &presenter) : m_presenter(presenter) {}

void StudioPanel::open(const StudioRoute &route)
{
    m_route = route;
    m_page = nameOf(route);
    emit changed();
    m_presenter.setPaletteOpen(false);
}

void StudioPanel::open(const QString &name)
{
    if (const auto route = studioRouteFromName(name))
        open(*route);
    else
        qWarning().noquote() << "[Studio] There is no page" << name;
}

void StudioPanel::toggle(const QString &name)
{
    if (isOpen() && page() == name)
        close();
    else
        open(name);
}

void StudioPanel::close()
{
    m_route.reset();
    emit changed();
}

void StudioPanel::dismiss()
{
    if (confirmsDismiss)
        launch(askAndClose(), "closing of the studio");
    else
        close();
}

QCoro::Task<> StudioPanel::askAndClose()
{
    const ToastItem question{.headline = "Confirm to Dismiss",
                             .message = "Unsaved data in this view may be lost.",
                             .destructive = true};
    const bool closes = co_await alive(this, m_presenter.confirm(question));
    if (closes)
        close();
}

void StudioPanel::answerDrawing(const QVariant &drawing)
{
    const auto *draw = m_route ? std::get_if<studio::Draw>(&*m_route) : nullptr;
    if (!draw || !draw->image)
        return;
    const auto answer = draw->image; // which may close the page
    answer(drawing.value<QImage>());
}

} // namespace tindrel
