#pragma once

#include "core/setting.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QObject>
#include <QPalette>

namespace tindrel
{

// Projector mode: the interface is dark on a black ground, whatever the desktop wishes.
inline const Setting<bool> blackMode{"black_mode", false};
// The bars lie along the window's edges, from one side to the other.
inline const Setting<bool> fullWidthBars{"full_width_bars", false};

// For whoever sets up a machine: nothing follows them yet.
inline const Setting<bool> rootMode{"root_mode", false};
inline const Setting<double> cellSizeMultiplier{"cell_size_multipler", 1};

// Gives the application a light or a dark palette as the desktop wishes, also when it changes its mind.
// Qt 6.4 does so by itself only where a desktop has its own plug-in for Qt.
class DesktopAppearance : public QObject
{
    Q_OBJECT

public:
    explicit DesktopAppearance(QDBusConnection bus = QDBusConnection::sessionBus());

private slots:
    void settingChanged(const QDBusMessage &change);

private:
    enum Scheme { NoPreference, Dark, Light }; // as portals number them

    static Scheme schemeOf(QVariant value);
    void follow(Scheme scheme);
    void apply();

    const QPalette m_original; // as Qt found it
    Scheme m_scheme = NoPreference;
    bool m_hasChanged = false; // a late answer about the time before counts no more
};

} // namespace tindrel
