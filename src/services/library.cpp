#include "services/library.h"

namespace tindrel
{

static QList<LibraryModel *> libraries;

LibraryModel::LibraryModel(QObject *parent) : RecordModel(parent)
{
    libraries.append(this);
}

LibraryModel::~LibraryModel()
{
    libraries.removeOne(this);
}

void LibraryModel::documentsRemoved()
{
    for (LibraryModel *library : std::as_const(libraries))
        launch(library->load(), "reading of a library");
}

} // namespace tindrel
