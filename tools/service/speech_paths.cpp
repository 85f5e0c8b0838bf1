#include "service/paths.h"

#include "records/speech.h"

#include <QDataStream>
#include <cmath>
#include <numbers>

namespace tindrel::service
{

// No voice, but something to hear: a soft hum that lasts as long as reading the text would.
static QByteArray hum(int letters)
{
    constexpr int rate = 16000;
    const int samples = rate * std::clamp(letters, 5, 600) / 15;
    QByteArray wave;
    QDataStream out(&wave, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    out.writeRawData("RIFF", 4);
    out << quint32(36 + 2 * samples);
    out.writeRawData("WAVEfmt ", 8);
    out << quint32(16) << quint16(1) << quint16(1) << quint32(rate) << quint32(2 * rate) << quint16(2)
        << quint16(16);
    out.writeRawData("data", 4);
    out << quint32(2 * samples);
    for (int i = 0; i < samples; ++i) {
        const double seconds = double(i) / rate;
        const double swell = std::pow(std::sin(std::numbers::pi * std::fmod(seconds * 3, 1)), 2);
        out << qint16(5000 * swell * std::sin(2 * std::numbers::pi * 180 * seconds));
    }
    return wave;
}

void addSpeechPaths(Service &service)
{
    service.on("POST", "/speech/synthesize", [&service](const Request &request) {
        QStringList recordings;
        for (const Speech::Item &item : request.read<Speech::Request>().items)
            recordings.append(
                QString("%1/speech/hum/%2.wav").arg(service.origin()).arg(Speech::ssml(item).size()));
        return Response::json(recordings);
    });
    service.on(
        "GET", "/speech/hum/*",
        [](const Request &request) {
            return Response::file(request, hum(request.arguments.first().section('.', 0, 0).toInt()),
                                  "audio/wav");
        },
        Access::everyone);
}

} // namespace tindrel::service
