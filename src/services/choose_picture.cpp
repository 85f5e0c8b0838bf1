#include "services/choose_picture.h"

#include "core/background.h"
#include "services/file_type.h"
#include "services/presenter.h"
#include "store/images/picture_file.h"

namespace tindrel
{

QCoro::Task<QImage> choosePicture(Presenter &presenter)
{
    const QString file = co_await alive(&presenter, choosePictureFile(presenter));
    co_return co_await openPicture(file, presenter);
}

QCoro::Task<QString> choosePictureFile(Presenter &presenter)
{
    const FileRequest request = choose(FileType::image, "Select File");
    const QList<QUrl> files = co_await alive(&presenter, presenter.chooseFile(request));
    if (files.isEmpty())
        throw Cancelled();
    co_return files.first().toLocalFile();
}

QCoro::Task<QImage> openPicture(QString file, Presenter &presenter)
{
    auto reading = inBackground([file] { return images::onWhite(images::readPicture(file)); });
    try {
        co_return co_await alive(&presenter, std::move(reading));
    } catch (const Cancelled &) {
        throw;
    } catch (const Error &error) {
        presenter.showNotification({NotificationItem::error, "Could not open image", error.message()});
        throw Cancelled();
    }
}

} // namespace tindrel
