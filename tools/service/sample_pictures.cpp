#include "service/sample_pictures.h"

#include "sample-model/drawings/drawings.h"

namespace tindrel::service
{
namespace
{

// Neighbours show different things in different moods; after the last drawing they begin anew, the other way
// round.
struct Drawing {
    const drawings::Motif &motif;
    size_t variant;
    bool isMirrored;
};

constexpr size_t ofEachMotif = 8; // so that they take turns evenly

Drawing drawingOf(int number)
{
    const auto &motifs = drawings::motifs();
    const size_t which = size_t(number) % motifs.size();
    const size_t round = size_t(number) / motifs.size();
    return {motifs[which], (round + 3 * which) % ofEachMotif, round / ofEachMotif % 2 == 1};
}

// Drawing takes its time, so it is done at the build; without that, a small picture has to do.
QImage read(const Drawing &drawing)
{
    const auto &[motif, variant, isMirrored] = drawing;
    const QImage picture(
        QString(SAMPLE_MODELS "/pictures/%1-%2.ppm").arg(QString::fromStdString(motif.name)).arg(variant));
    if (!picture.isNull())
        return picture;
    constexpr int size = 96;
    const auto drawn = drawings::draw(motif, int(variant), size, size);
    QImage small(size, size, QImage::Format_RGB32);
    for (int i = 0; i < size * size; ++i) {
        const auto &[r, g, b] = drawn.pixels[size_t(i)];
        small.setPixelColor(i % size, i / size, QColor::fromRgbF(r, g, b));
    }
    return small;
}

} // namespace

int drawingCount()
{
    return int(ofEachMotif * drawings::motifs().size());
}

QImage samplePicture(int number, const QSize &size)
{
    const Drawing drawing = drawingOf(number);
    const QImage picture = read(drawing)
                               .mirrored(drawing.isMirrored, false)
                               .scaled(size, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    QRect middle({}, size);
    middle.moveCenter(picture.rect().center());
    return picture.copy(middle);
}

QString samplePrompt(int number)
{
    const auto [motif, variant, isMirrored] = drawingOf(number);
    return QString::fromStdString(motif.variants[variant].prompt);
}

} // namespace tindrel::service
