#include "service/paths.h"

#include "core/files.h"
#include "core/overloaded.h"
#include "records/speech.h"

#include <QTemporaryDir>
#include <flite/flite.h>

extern "C" cst_voice *register_cmu_us_slt(const char *folder);

namespace tindrel::service
{

static QString textOf(const Speech::Item &item)
{
    return std::visit(Overloaded{[](const Speech::Pause &) { return QString(); },
                                 [](const auto &spoken) { return spoken.text; }},
                      item);
}

static QByteArray speak(const QString &text)
{
    static cst_voice *const voice = [] {
        flite_init();
        return register_cmu_us_slt(nullptr);
    }();
    const std::unique_ptr<cst_wave, decltype(&delete_wave)> wave(flite_text_to_wave(text.toUtf8(), voice),
                                                                 &delete_wave);
    const QTemporaryDir folder;
    const QString file = folder.filePath("speech.wav");
    cst_wave_save_riff(wave.get(), file.toUtf8());
    return readFile(file);
}

void addSpeechPaths(Service &service)
{
    // What was asked for, by the number in its address.
    const auto texts = std::make_shared<QStringList>();
    service.on("POST", "/speech/synthesize", [&service, texts](const Request &request) {
        QStringList recordings;
        for (const Speech::Item &item : request.read<Speech::Request>().items) {
            recordings.append(QString("%1/speech/%2.wav").arg(service.origin()).arg(texts->size()));
            texts->append(textOf(item));
        }
        return Response::json(recordings);
    });
    service.on(
        "GET", "/speech/*",
        [texts](const Request &request) {
            const int number = numberFrom(request.arguments.first().section('.', 0, 0));
            if (number >= texts->size())
                return Response::refuse(404, "Nothing was said here.");
            return Response::file(request, speak(texts->at(number)), "audio/wav");
        },
        Access::everyone);
}

} // namespace tindrel::service
