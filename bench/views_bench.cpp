// What panels and pictures cost a window. Needs a display; without one: xvfb-run
// build/release/bench/views_bench

#include "ui/effects/backdrop_capture.h"

#include <QApplication>
#include <QEventLoop>
#include <QFile>
#include <QPainter>
#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickView>
#include <QTemporaryDir>
#include <QTimer>
#include <QVariantAnimation>
#include <cstdio>

using namespace tindrel;

namespace
{

constexpr auto panelsOverMovingContent = R"(
import QtQuick
import Tindrel.Ui
Backdrop {
    width: 1280; height: 800
    Rectangle { anchors.fill: parent; color: "white" }
    Repeater {
        model: 30
        Rectangle {
            x: 40 * index; y: 20 * index; width: 120; height: 120; color: Qt.hsla(index / 30, 0.8, 0.6, 1)
            RotationAnimation on rotation { from: 0; to: 360; duration: 3000; loops: Animation.Infinite }
        }
    }
    Grid { columns: 8; spacing: 20; Repeater { model: %1; Panel { width: 140; height: 140 } } }
})";

constexpr auto pictureGrid = R"(
import QtQuick
import Tindrel.Ui
GridView {
    width: 1280; height: 800
    cellWidth: 160; cellHeight: 160
    model: 2000
    delegate: Picture { width: 152; height: 152; radius: 9; source: "file://%1/" + index + ".heic" }
})";

class View : public QQuickView
{
public:
    explicit View(const QString &qml)
    {
        auto *component = new QQmlComponent(engine(), this);
        component->setData(qml.toUtf8(), QUrl("bench.qml"));
        setContent({}, component, component->create());
        connect(this, &QQuickWindow::frameSwapped, this, [this] { ++m_frames; }, Qt::DirectConnection);
        show();
    }

    int frames() const { return m_frames; }

private:
    std::atomic_int m_frames = 0;
};

void wait(int milliseconds)
{
    QEventLoop loop;
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec();
}

void measurePanels(int count)
{
    View view(QString(panelsOverMovingContent).arg(count));
    wait(1000);
    const int frames = view.frames();
    const int captures = BackdropCapture::of(&view)->captures();
    wait(4000);
    const int drawn = view.frames() - frames;
    std::printf("%2d panels over moving content: %5.1f frames a second, %.2f captures a frame\n", count,
                drawn / 4.0, double(BackdropCapture::of(&view)->captures() - captures) / drawn);
}

// One picture of 1024 × 1024 under 2,000 names.
void writePictures(const QString &folder)
{
    QImage image(1024, 1024, QImage::Format_RGB32);
    QPainter painter(&image);
    painter.fillRect(image.rect(), QGradient(QGradient::WarmFlame));
    for (int i = 0; i < 400; ++i) {
        painter.setBrush(QColor::fromHsv(i % 360, 200, 200));
        painter.drawEllipse(QPoint(i * 397 % 1024, i * 211 % 1024), 10 + i % 50, 10 + i % 70);
    }
    painter.end();
    image.save(folder + "/0.heic", "heic", 68);
    for (int i = 1; i < 2000; ++i)
        QFile::copy(folder + "/0.heic", folder + QString("/%1.heic").arg(i));
}

int peakMegabytes()
{
    QFile status("/proc/self/status");
    status.open(QIODevice::ReadOnly);
    for (const QByteArray &line : status.readAll().split('\n')) {
        if (line.startsWith("VmHWM:"))
            return line.mid(6).trimmed().split(' ').first().toInt() / 1024;
    }
    return 0;
}

void measurePictures()
{
    const QTemporaryDir folder;
    writePictures(folder.path());
    const int before = peakMegabytes();
    View view(QString(pictureGrid).arg(folder.path()));
    wait(1000);
    QQuickItem *grid = view.rootObject();
    const double end = grid->property("contentHeight").toDouble() - grid->height();
    const int frames = view.frames();
    constexpr int seconds = 20;
    QVariantAnimation scrolling;
    scrolling.setStartValue(0.0);
    scrolling.setEndValue(end);
    scrolling.setDuration(seconds * 1000);
    QObject::connect(&scrolling, &QVariantAnimation::valueChanged, grid,
                     [grid](const QVariant &y) { grid->setProperty("contentY", y); });
    scrolling.start();
    wait(seconds * 1000);
    std::printf("grid of 2,000 pictures of 1 MP, scrolled through in %d s: %.1f frames a second, peak %d MB "
                "(%d MB before)\n",
                seconds, double(view.frames() - frames) / seconds, peakMegabytes(), before);
}

} // namespace

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    measurePictures();
    for (const int count : {0, 1, 40})
        measurePanels(count);
}
