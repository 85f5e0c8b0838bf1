#pragma once

#include <QImage>
#include <QQmlEngine>

namespace tindrel
{

// For the gallery: a picture with one of the image functions applied.
class SampleEffect : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QString source MEMBER m_source)
    Q_PROPERTY(QString name MEMBER m_name)
    Q_PROPERTY(QVariant image READ image CONSTANT)
    QML_ELEMENT

public:
    using QObject::QObject;

    Q_INVOKABLE static QStringList names();
    QVariant image() const;

private:
    QString m_source;
    QString m_name;
};

} // namespace tindrel
