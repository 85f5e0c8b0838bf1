#include "services/diffusion/model_folder.h"

#include "compute/pipeline/load_pipeline.h"
#include "core/file_lock.h"
#include "core/formats.h"
#include "net/file_cache.h"
#include "net/file_size.h"
#include "net/transfer.h"
#include "services/log.h"
#include "services/model_contents.h"
#include "store/archives/unpack.h"

#include <QDir>
#include <QFile>

namespace tindrel
{
namespace
{

QUrl addressOf(AIModel model)
{
    const std::optional<QUrl> address = archiveURL(model);
    if (!address)
        throw Error(
            QString("The model \"%1\" can't be downloaded. Choose another one.").arg(displayNameOf(model)));
    return *address;
}

auto progressOf(Job &job)
{
    return [&job](const TransferProgress &progress) { job.progress(progress); };
}

void download(const QUrl &address, const QString &archive, Job &job)
{
    constexpr qint64 largest = 20'000'000'000;
    job.setTitle("Downloading");
    downloadFile(address, archive,
                 {.progress = progressOf(job), .stop = job.stopToken(), .mostBytes = largest});
}

void requireModel(const QString &folder)
{
    try {
        compute::loadPipeline(folder.toStdString());
    } catch (const std::exception &error) {
        qCWarning(lcDiffusion) << error.what();
        throw Error("What was downloaded is no model for pictures. Choose another one.");
    }
}

void acceptModel(const QString &folder)
{
    requireModel(folder);
    rememberContents(folder);
}

void unpack(const QString &archive, const QString &folder, Job &job)
{
    job.setTitle("Uncompressing");
    const auto report = [&job](qint64 done, qint64 total) { job.progress(TransferProgress{done, total}); };
    unpackArchive(archive, folder, {report, job.stopToken()}, acceptModel);
}

QString installArchive(AIModel model, Job &job)
{
    const QUrl address = addressOf(model);
    const QString folder = file_cache::folderOf(address);
    const FileLock lock(folder, job.stopToken()); // another job may be at it
    const QString archive = file_cache::pathOf(address);
    if (QDir(folder).exists()) {
        QFile::remove(archive); // what installed it may have ended before it could
        return folder;
    }
    if (!QFile::exists(archive))
        download(address, archive, job);
    try {
        unpack(archive, folder, job);
    } catch (const Cancelled &) {
        throw; // the archive is fine
    } catch (const DiskFull &) {
        throw;
    } catch (const std::exception &) {
        QFile::remove(archive); // the next attempt fetches it anew
        throw;
    }
    QFile::remove(archive);
    return folder;
}

} // namespace

bool isModelInstalled(const PictureModel &model)
{
    if (const auto *open = std::get_if<DiffusionModel>(&model))
        return findSnapshot(repositoryOf(*open)).has_value();
    const std::optional<QUrl> address = archiveURL(std::get<AIModel>(model));
    return address && QDir(file_cache::folderOf(*address)).exists();
}

QCoro::Task<QString> askDownloadSize(PictureModel model)
{
    const auto *catalogued = std::get_if<AIModel>(&model);
    const std::optional<QUrl> address = catalogued ? archiveURL(*catalogued) : std::nullopt;
    if (!address)
        co_return downloadSizeOf(model);
    const std::optional<qint64> bytes = co_await sizeOfFile(*address, std::chrono::seconds(1));
    constexpr qint64 smallest = 1'000'000; // less is a page that a network's login puts in its place
    if (!bytes || *bytes < smallest)
        co_return downloadSizeOf(model);
    const bool isLarge = *bytes >= 1'000'000'000;
    const double size = roundedToPlaces(double(*bytes) / (isLarge ? 1e9 : 1e6), 1);
    co_return decimalText(size) + (isLarge ? " gigabyte" : " megabyte");
}

QString installModel(const PictureModel &model, Job &job)
{
    qCInfo(lcDiffusion) << "Getting Model";
    if (const auto *catalogued = std::get_if<AIModel>(&model))
        return installArchive(*catalogued, job);
    job.setTitle("Downloading");
    return installModel(std::get<DiffusionModel>(model), {progressOf(job), job.stopToken()});
}

QString installModel(DiffusionModel model, const TransferControl &control)
{
    return installSnapshot(repositoryOf(model), control, acceptModel);
}

bool removeDamagedPictureModel(const QString &folder)
{
    return removeDamagedModel(
        folder, [](const QString &model) { compute::loadPipeline(model.toStdString())->prewarmResources(); });
}

} // namespace tindrel
