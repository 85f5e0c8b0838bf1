#pragma once

#include <QDir>
#include <QJsonObject>
#include <optional>

namespace tindrel::service
{

// Everything that the service remembers, as JSON documents and files in one folder. Delete the folder to
// start anew.
class State
{
public:
    explicit State(const QString &folder);

    // A collection of objects by id, written to "<name>.json" at each change.
    QJsonObject collection(const QString &name) const;
    std::optional<QJsonObject> find(const QString &name, const QString &id) const;
    void put(const QString &name, const QString &id, const QJsonObject &object);
    void putAll(const QString &name, const QJsonObject &objects); // written once
    void remove(const QString &name, const QString &id);

    // The id of the first object whose field holds this text.
    QString idWhere(const QString &name, const QString &field, const QString &value) const;

    // Stored bytes, such as uploads. The name is one segment.
    void putFile(const QString &name, const QByteArray &bytes, const QByteArray &type);
    std::optional<std::pair<QByteArray, QByteArray>> file(const QString &name) const; // bytes, type

private:
    QJsonObject &loaded(const QString &name) const;
    void save(const QString &name) const;

    QDir m_folder;
    mutable QMap<QString, QJsonObject> m_collections;
};

} // namespace tindrel::service
