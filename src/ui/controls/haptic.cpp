#include "ui/controls/haptic.h"

#include <QDebug>
#include <QDir>
#include <QFile>
#include <QTimer>
#include <algorithm>
#include <array>
#include <cmath>
#include <linux/input.h>
#include <memory>
#include <sys/ioctl.h>

namespace tindrel
{

namespace
{

using namespace std::chrono_literals;

constexpr int steps = 8;
constexpr auto length = 1000ms;

bool canRumble(int device)
{
    constexpr int bits = 8 * sizeof(unsigned long);
    std::array<unsigned long, FF_MAX / bits + 1> features{};
    return ioctl(device, EVIOCGBIT(EV_FF, sizeof features), features.data()) >= 0 &&
           (features[FF_RUMBLE / bits] >> (FF_RUMBLE % bits) & 1);
}

// The device plays one effect after the other by itself.
bool play(QFile &device, Haptic::Mode mode)
{
    for (int i = 0; i < steps; ++i) {
        const auto strength = quint16(0xffff * Haptic::strengthAt(mode, (i + 0.5) / steps));
        ff_effect effect{};
        effect.type = FF_RUMBLE;
        effect.id = -1; // a new one
        effect.replay.length = length.count() / steps;
        effect.replay.delay = quint16(i * length.count() / steps);
        effect.u.rumble = {strength, strength};
        if (ioctl(device.handle(), EVIOCSFF, &effect) < 0)
            return false;
        input_event start{};
        start.type = EV_FF;
        start.code = quint16(effect.id);
        start.value = 1;
        if (device.write(reinterpret_cast<const char *>(&start), sizeof start) != sizeof start)
            return false;
    }
    return true;
}

} // namespace

double Haptic::strengthAt(Mode mode, double time)
{
    constexpr std::array<std::array<double, 5>, 2> ramps{{{0.1, 0.4, 0.7, 0.9, 1}, {1, 0.8, 0.6, 0.4, 0.2}}};
    const double place = 4 * std::clamp(time, 0.0, 1.0);
    const auto before = size_t(place), after = std::min<size_t>(before + 1, 4);
    return std::lerp(ramps[mode][before], ramps[mode][after], place - double(before));
}

void Haptic::playRamp(Mode mode)
{
    const QDir devices("/dev/input");
    for (const QString &name : devices.entryList({"event*"}, QDir::System)) {
        const auto device = std::make_shared<QFile>(devices.filePath(name));
        if (!device->open(QIODevice::ReadWrite | QIODevice::Unbuffered) || !canRumble(device->handle()))
            continue;
        if (!play(*device, mode))
            qWarning() << "Failed to play haptic ramp:" << qt_error_string();
        QTimer::singleShot(length, [device] {}); // its effects end when it is closed
    }
}

} // namespace tindrel
