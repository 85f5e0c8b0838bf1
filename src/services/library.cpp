/*
 * Keeps track of the living library models, so that documentsRemoved() reaches each of them, and
 * passes damage on to the job board.
 */
#include "services/library.h"

#include "services/job_board.h"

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
    for (LibraryModel *library : std::as_const(libraries)) {
        // Raised before load() starts: a reading already under way then reads again, while the new
        // one begins with the current count.
        ++library->m_changes;
        launch(library->load(), "reading of a library");
    }
}

void LibraryModel::reportDamage(JobBoard &jobs)
{
    connect(this, &LibraryModel::damagedFound, this, [&jobs](const QStringList &files) {
        Job job = jobs.start("Library");
        job.fail(QString("Damaged files that can't be shown: %1. The first is %2.")
                     .arg(files.size())
                     .arg(files.first()));
    });
}

} // namespace tindrel
