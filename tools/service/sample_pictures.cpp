#include "service/sample_pictures.h"

#include <QPainter>
#include <QPainterPath>
#include <QRandomGenerator>
#include <cmath>

namespace tindrel::service
{
namespace
{

struct Mood {
    const char *words;
    QRgb skyTop;
    QRgb skyLow;
    QRgb light; // of the sun or the moon
    QRgb far;
    QRgb near;
    bool night;
};

constexpr Mood moods[] = {
    {"at dawn, soft mist", 0xff6d8fb3, 0xfff7d9c4, 0xfffff1d6, 0xffc9b9bd, 0xff2d3d4f, false},
    {"in the golden hour", 0xff44567a, 0xffffb877, 0xfffff0c2, 0xffd9906b, 0xff3a2740, false},
    {"under a full moon", 0xff0b1230, 0xff32507f, 0xfff3f6ff, 0xff3d5a86, 0xff070c1c, true},
    {"in a light summer haze", 0xff5aa7c7, 0xffe9f4e4, 0xfffffbe6, 0xffa6cdbd, 0xff1f5148, false},
    {"in violet dusk", 0xff2b2257, 0xffe58fa5, 0xffffdccb, 0xff8d6a9c, 0xff1d1638, true},
    {"after the first snow", 0xff8ea6c0, 0xfff4f1f1, 0xffffffff, 0xffd5dfe9, 0xff5d7187, false},
    {"before a storm, teal and amber", 0xff17383f, 0xffd7a560, 0xffffe6ad, 0xff5e7d74, 0xff0d2023, false},
};

const Mood &moodOf(int number)
{
    return moods[size_t(number) % std::size(moods)];
}

bool hasLake(int number)
{
    return number % 3 == 1;
}

QColor between(QRgb from, QRgb to, double share)
{
    const auto mix = [share](int a, int b) { return int(std::lround(a + (b - a) * share)); };
    return {mix(qRed(from), qRed(to)), mix(qGreen(from), qGreen(to)), mix(qBlue(from), qBlue(to))};
}

void paintSky(QPainter &painter, const QRectF &area, const Mood &mood, QRandomGenerator &random)
{
    QLinearGradient sky(area.topLeft(), area.bottomLeft());
    sky.setColorAt(0, QColor(mood.skyTop));
    sky.setColorAt(0.8, QColor(mood.skyLow));
    painter.fillRect(area, sky);

    painter.setPen(Qt::NoPen);
    for (int star = 0; mood.night && star < 160; ++star) {
        const double height = std::pow(random.generateDouble(), 1.6) * 0.6;
        const double size = area.width() / 1000 * (0.6 + random.generateDouble() * 1.2);
        painter.setBrush(QColor(255, 255, 255, random.bounded(60, 220)));
        painter.drawEllipse(QPointF(random.generateDouble() * area.width(), height * area.height()), size,
                            size);
    }

    const QPointF place(area.width() * (0.2 + 0.6 * random.generateDouble()),
                        area.height() * (0.22 + 0.2 * random.generateDouble()));
    QRadialGradient glow(place, area.width() * 0.5);
    QColor light(mood.light);
    glow.setColorAt(0, light);
    glow.setColorAt(0.085, light);
    light.setAlpha(110);
    glow.setColorAt(0.1, light);
    light.setAlpha(0);
    glow.setColorAt(1, light);
    painter.fillRect(area, glow);
}

// The outline of a range of hills, as heights from 0 to 1: waves that get smaller as they get finer.
class Ridge
{
public:
    Ridge(QRandomGenerator &random, double roughness)
    {
        double strength = 0.5;
        for (Wave &wave : m_waves) {
            wave = {strength, random.generateDouble() * 6.3};
            strength *= roughness;
        }
    }

    double height(double x) const
    {
        double sum = 0;
        double frequency = 3;
        for (const Wave &wave : m_waves) {
            sum += wave.strength * std::sin(x * frequency + wave.phase);
            frequency *= 1.93;
        }
        return 0.5 + sum / 2;
    }

private:
    struct Wave {
        double strength;
        double phase;
    };
    Wave m_waves[8];
};

void paintHills(QPainter &painter, const QRectF &area, const Mood &mood, QRandomGenerator &random)
{
    constexpr int ranges = 6;
    for (int range = 0; range < ranges; ++range) {
        const double nearness = double(range) / (ranges - 1);
        const Ridge ridge(random, 0.62 - 0.14 * nearness);
        const double top = area.height() * (0.42 + 0.42 * nearness);
        const double rise = area.height() * (0.26 - 0.08 * nearness);
        QPainterPath hills(QPointF(0, area.height()));
        for (double x = 0; x <= area.width(); x += 2)
            hills.lineTo(x, top - rise * (ridge.height(x / area.width()) - 0.3));
        hills.lineTo(area.width(), area.height());

        const QColor color = between(mood.far, mood.near, std::pow(nearness, 1.2));
        QLinearGradient mist(0, top - rise * 0.6, 0, top + area.height() * 0.2);
        mist.setColorAt(0, color);
        mist.setColorAt(1, between(color.rgb(), mood.skyLow, 0.55 * (1 - nearness)));
        painter.fillPath(hills, mist);
    }
}

// The lower part becomes water that mirrors what stands above it.
void paintLake(QImage &image, const Mood &mood)
{
    const int shore = image.height() * 68 / 100;
    const QImage above = image.copy();
    for (int y = shore; y < image.height(); ++y) {
        const double depth = double(y - shore) / (image.height() - shore);
        const double ripple = std::sin(std::pow(depth, 0.6) * 90) * depth * image.width() * 0.012;
        const auto *mirrored =
            reinterpret_cast<const QRgb *>(above.constScanLine(std::max(0, 2 * shore - y - 1)));
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const int from = std::clamp(int(x + ripple), 0, image.width() - 1);
            line[x] = between(mirrored[from], mood.near, 0.18 + 0.4 * depth).rgb();
        }
    }
}

} // namespace

QImage samplePicture(int number, const QSize &size)
{
    const Mood &mood = moodOf(number);
    QRandomGenerator random{quint32(number + 1)};
    QImage image(size, QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRectF area = image.rect();
    paintSky(painter, area, mood, random);
    paintHills(painter, area, mood, random);
    painter.end();
    if (hasLake(number))
        paintLake(image, mood);
    return image;
}

QString samplePrompt(int number)
{
    static constexpr const char *places[] = {"rolling hills", "a quiet valley", "distant ridges",
                                             "wide moorland"};
    const char *place =
        hasLake(number) ? "a still mountain lake" : places[size_t(number) % std::size(places)];
    return QString("%1 %2, matte painting").arg(place, moodOf(number).words);
}

} // namespace tindrel::service
