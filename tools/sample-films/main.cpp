/*
 * Turns each of the local service's film pictures into a four-second MP4, named by its number, by
 * moving a camera over the still picture.
 */
#include "core/error.h"
#include "service/sample_pictures.h"
#include "store/video/video_writer.h"

#include <QPainter>
#include <cstdio>
#include <numbers>

using namespace tindrel;

namespace
{

constexpr int side = 480;
constexpr int fps = 24;
constexpr int frames = 4 * fps;

// The camera draws a circle over the picture and comes closer on the way. It ends where it began.
QImage frameOf(const QImage &picture, int number)
{
    // Frame 96 would equal frame 0 and isn't drawn, so the film repeats without a pause or jump.
    const double angle = 2 * std::numbers::pi * number / frames;
    // From 1.12 in the first frame to 1.20 halfway.
    const double closeness = 1.16 - 0.04 * std::cos(angle);
    // 21.6 pixels. In a picture 480 wide, scaling by 1.12 or more leaves at least 28.8 on either
    // side, so the uninitialised frame doesn't show there.
    const double reach = 0.045 * side;
    const QPointF middle = QRectF(picture.rect()).center();
    QImage frame(picture.size(), QImage::Format_RGB32);
    QPainter painter(&frame);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // The steps apply to the picture from last to first: centred on the origin, scaled there, then
    // moved to its place. So the zoom is around its middle.
    painter.translate(middle + QPointF(reach * std::sin(angle), reach * std::cos(angle) / 2));
    painter.scale(closeness, closeness);
    painter.drawImage(-middle, picture);
    return frame;
}

void writeFilm(int number, const QString &file)
{
    const QImage picture = service::samplePicture(number, service::sampleSize(number, side));
    VideoWriter film({.size = picture.size(), .fps = fps, .file = file, .isQuick = true});
    for (int frame = 0; frame < frames; ++frame)
        film.append(frameOf(picture, frame));
    film.finish();
}

} // namespace

int main(int argc, char **argv)
{
    if (argc != 2) {
        std::fputs("Usage: sample-films FOLDER\nMakes the films of the local service's sample videos.\n",
                   stderr);
        return 2;
    }
    try {
        for (int number = service::firstFilm; number < service::firstFilm + service::filmCount; ++number)
            writeFilm(number, QString("%1/%2.mp4").arg(argv[1]).arg(number));
    } catch (const Error &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
