#pragma once

#include <QDataStream>
#include <QFile>
#include <QTemporaryDir>
#include <cmath>
#include <numbers>

namespace tindrel::tests
{

struct Tone {
    double hertz = 440;
    double seconds = 1;
    int rate = 16000;
};

// A wave file with one even tone.
inline void writeTone(const QString &path, const Tone &tone)
{
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        throw std::runtime_error("Could not write " + path.toStdString());
    QDataStream out(&file);
    out.setByteOrder(QDataStream::LittleEndian);
    const int count = int(tone.seconds * tone.rate);
    out.writeRawData("RIFF", 4);
    out << quint32(36 + 2 * count);
    out.writeRawData("WAVEfmt ", 8);
    out << quint32(16) << quint16(1) << quint16(1) << quint32(tone.rate) << quint32(2 * tone.rate)
        << quint16(2) << quint16(16);
    out.writeRawData("data", 4);
    out << quint32(2 * count);
    for (int i = 0; i < count; ++i)
        out << qint16(10000 * std::sin(2 * std::numbers::pi * tone.hertz * i / tone.rate));
}

} // namespace tindrel::tests
