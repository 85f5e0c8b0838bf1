#pragma once

#include "core/task.h"

#include <QImage>
#include <QQmlEngine>
#include <QQmlParserStatus>

namespace tindrel
{

// For the gallery: a picture with one of the image functions applied, as soon as that is done.
class SampleEffect : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(QString source MEMBER m_source)
    Q_PROPERTY(QString name MEMBER m_name)
    Q_PROPERTY(QImage image MEMBER m_image NOTIFY applied)
    QML_ELEMENT

public:
    using QObject::QObject;

    Q_INVOKABLE static QStringList names();

    void classBegin() override {}
    void componentComplete() override;

signals:
    void applied();

private:
    QCoro::Task<> apply();

    QString m_source;
    QString m_name;
    QImage m_image;
};

} // namespace tindrel
