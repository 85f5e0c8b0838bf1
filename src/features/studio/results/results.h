#pragma once

#include "services/library.h"

namespace tindrel
{

class Router;

// A creation by its id, and its height for its width. The one that is being made has a null id.
struct Result {
    QUuid id;
    double aspect = 1;
    bool operator==(const Result &) const = default;
};

// A library as the page shows it: the flat creations or those all around, whichever the route is for. While one
// is being made, the first row is its place: `pending`, and then it is the creation.
class Results : public TINDREL_LIST_OF(Result)
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The studio brings them")

public:
    Results(LibraryModel &library, const Router &router, QObject *parent = nullptr);

    void await(bool is360);
    void stopAwaiting(); // the run is over, whether or not it brought something

private:
    struct Left {
        QUuid first;
        Place place;
    };

    bool showsSpheres() const;
    void update();
    void forget(const QModelIndex &parent, int first, int last); // rows of the library
    void showOther(const QList<Result> &results);

    LibraryModel &m_library;
    const Router &m_router;
    std::optional<bool> m_awaited; // whether it is all around
    bool m_showsSpheres = false;
    Left m_left; // of the list that isn't shown
};

} // namespace tindrel
