#pragma once

#include "services/diffusion/library.h"

namespace tindrel
{

class Router;

// A library as the page shows it: the flat results or those all around, whichever the route is for. While one
// is being made, the first row is its place: `pending`, a null id, and then it is the result.
class Results : public TINDREL_LIST_OF(QUuid)
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The studio brings them")

public:
    Results(LibraryModel &library, const Router &router, QObject *parent = nullptr);

    void await(bool is360);
    void stopAwaiting(); // the run is over, whether or not it brought something

private:
    bool showsSpheres() const;
    void update();

    LibraryModel &m_library;
    const Router &m_router;
    std::optional<bool> m_awaited; // whether it is all around
};

} // namespace tindrel
