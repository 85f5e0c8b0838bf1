// How long a large library takes to open, from its folder to the list that views show.

#include "records/library_files.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/heavy_models.h"

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <cstdio>

int main(int argc, char **argv)
{
    using namespace tindrel;
    const QTemporaryDir home;
    for (const char *variable : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, home.path().toUtf8());
    QCoreApplication application(argc, argv);

    constexpr int count = 5000;
    const RecordFolder<GeneratedImage> folder(imageLibraryFolder(), "zdiff");
    for (int i = 0; i < count; ++i) {
        GeneratedImage image;
        image.prompt = QString("a lighthouse above the sea at night, number %1, oil on canvas").arg(i);
        image.model = defaultModel;
        image.createdDate = image.createdDate.addSecs(-i);
        folder.save(image);
    }

    JobBoard jobs;
    HeavyModels models;
    DiffusionEngine engine(jobs, models);
    QElapsedTimer clock;
    QObject::connect(engine.images(), &LibraryModel::loadedChanged, [&] {
        std::printf("%d records in %.3f s\n", engine.images()->count(), double(clock.elapsed()) / 1000);
        QCoreApplication::quit();
    });
    QMetaObject::invokeMethod(&application, [&] {
        clock.start();
        launch(engine.images()->load());
    });
    return QCoreApplication::exec();
}
