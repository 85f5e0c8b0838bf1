#pragma once

#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// A setting for QML, found by its key:
//
//   StoredValue { id: frames; key: "diffusion_fps1" }
//   Slider { value: frames.value; from: frames.lowest; to: frames.highest; onMoved: frames.value = value }
//
// or one field of a record, where a number names the place in a list:
//
//   StoredValue { id: shift; key: "keyframe_settings"; field: "offset.0" }
class StoredValue : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString key READ key WRITE setKey NOTIFY keyChanged REQUIRED)
    Q_PROPERTY(QString field READ field WRITE setField NOTIFY keyChanged)
    Q_PROPERTY(QVariant value READ value WRITE setValue NOTIFY valueChanged)
    Q_PROPERTY(QVariant defaultValue READ defaultValue NOTIFY keyChanged)
    Q_PROPERTY(double lowest READ lowest NOTIFY keyChanged)
    Q_PROPERTY(double highest READ highest NOTIFY keyChanged)

public:
    explicit StoredValue(QObject *parent = nullptr);

    QString key() const { return m_key; }
    void setKey(const QString &key);
    QString field() const { return m_field.join('.'); }
    void setField(const QString &field);

    QVariant value() const;
    void setValue(const QVariant &value); // one that the setting cannot hold changes nothing
    QVariant defaultValue() const;
    double lowest() const;  // 0 without a range
    double highest() const; // 1 without a range

    Q_INVOKABLE void reset(); // the field only, where there is one

signals:
    void keyChanged();
    void valueChanged();

private:
    QVariant whole() const;

    QString m_key;
    QStringList m_field; // the way to it
};

} // namespace tindrel
