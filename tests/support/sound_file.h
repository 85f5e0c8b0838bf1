/*
 * Makes sounds as float samples and writes them as 16-bit wave files: a tone goes straight to a
 * file, while noise and clicks are returned to the caller.
 */
#pragma once

#include <QDataStream>
#include <QFile>
#include <QTemporaryDir>
#include <cmath>
#include <numbers>
#include <random>
#include <span>

namespace tindrel::tests
{

// A wave file with one channel; samples lie between -1 and 1.
inline void writeSound(const QString &path, std::span<const float> samples, int rate)
{
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        throw std::runtime_error("Could not write " + path.toStdString());
    QDataStream out(&file);
    out.setByteOrder(QDataStream::LittleEndian);
    const auto bytes = quint32(2 * samples.size());
    out.writeRawData("RIFF", 4);
    // Counts all that follows this field: 36 bytes of headers and the samples. One second at 16000
    // Hz has 32000 bytes of samples, so 32036.
    out << quint32(36 + bytes);
    out.writeRawData("WAVEfmt ", 8);
    out << quint32(16) << quint16(1) << quint16(1) << quint32(rate) << quint32(2 * rate) << quint16(2)
        << quint16(16);
    out.writeRawData("data", 4);
    out << bytes;
    // The fraction is cut off: 0.5 becomes 16383. Beyond -1 and 1 the product may not fit 16 bits.
    for (const float sample : samples)
        out << qint16(32767 * sample);
}

struct Tone {
    double hertz = 440;
    double seconds = 1;
    int rate = 16000;
};

inline void writeTone(const QString &path, const Tone &tone)
{
    std::vector<float> samples(size_t(tone.seconds * tone.rate));
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = 0.3F * float(std::sin(2 * std::numbers::pi * tone.hertz * double(i) / tone.rate));
    writeSound(path, samples, tone.rate);
}

inline std::vector<float> noise(double decibels, double seconds, int rate)
{
    // A fixed seed: equal arguments give equal noise on every call.
    std::mt19937 random(1);
    // Decibels become the standard deviation: -20 gives 0.1, so single samples can be louder.
    std::normal_distribution<float> strength(0, float(std::pow(10, decibels / 20)));
    std::vector<float> samples(size_t(seconds * rate));
    std::ranges::generate(samples, [&] { return strength(random); });
    return samples;
}

// A metronome in a quiet room, from time 0 on.
inline std::vector<float> clicks(double perMinute, double seconds, int rate)
{
    std::vector<float> samples = noise(-60, seconds, rate);
    const std::vector<float> burst = noise(-10, 0.02, rate);
    // The margin keeps the whole burst inside the samples. At 120 a minute, a click starts every
    // 0.5 s.
    for (double time = 0; time + 0.02 < seconds; time += 60 / perMinute) {
        for (size_t i = 0; i < burst.size(); ++i)
            samples[size_t(time * rate) + i] += burst[i] * std::exp(-float(i) / 100);
    }
    return samples;
}

} // namespace tindrel::tests
