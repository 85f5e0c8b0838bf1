#pragma once

#include "services/qml_instance.h"

#include <QObject>
#include <optional>

namespace tindrel
{

class DiffusionEngine;

// How long the next runs will take, from the pictures made so far, and with which model. Texts of times are
// empty until there is a picture.
class RunForecast : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(RunForecast)
    Q_PROPERTY(QString modelName READ modelName NOTIFY changed)
    Q_PROPERTY(QString settings READ settings NOTIFY changed) // model and steps
    Q_PROPERTY(QString scheduler READ scheduler NOTIFY changed)
    Q_PROPERTY(QString image READ image NOTIFY changed)
    Q_PROPERTY(QString secondOfVideo READ secondOfVideo NOTIFY changed)
    Q_PROPERTY(QString video READ video NOTIFY changed)
    Q_PROPERTY(QString videoLength READ videoLength NOTIFY changed) // of the video that takes that long

public:
    explicit RunForecast(DiffusionEngine &engine, QObject *parent = nullptr);

    QString modelName() const;
    QString settings() const;
    QString scheduler() const;
    QString image() const { return timeFor(1); }
    QString secondOfVideo() const;
    QString video() const;
    QString videoLength() const;

signals:
    void changed();

private:
    QString timeFor(int pictures) const;

    DiffusionEngine &m_engine;
};

} // namespace tindrel
