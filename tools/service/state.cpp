#include "service/state.h"

#include "core/files.h"

#include <QCryptographicHash>
#include <QJsonDocument>

namespace tindrel::service
{

State::State(const QString &folder) : m_folder(folder)
{
    m_folder.mkpath("files");
}

QJsonObject &State::loaded(const QString &name) const
{
    const auto found = m_collections.find(name);
    if (found != m_collections.end())
        return *found;
    QFile file(m_folder.filePath(name + ".json"));
    QJsonObject objects;
    if (file.open(QIODevice::ReadOnly))
        objects = QJsonDocument::fromJson(file.readAll()).object();
    return *m_collections.insert(name, objects);
}

void State::save(const QString &name) const
{
    writeFile(m_folder.filePath(name + ".json"), QJsonDocument(loaded(name)).toJson(), ownerOnly);
}

QJsonObject State::collection(const QString &name) const
{
    return loaded(name);
}

std::optional<QJsonObject> State::find(const QString &name, const QString &id) const
{
    const QJsonValue object = loaded(name).value(id);
    return object.isObject() ? std::optional(object.toObject()) : std::nullopt;
}

void State::put(const QString &name, const QString &id, const QJsonObject &object)
{
    loaded(name).insert(id, object);
    save(name);
}

void State::putAll(const QString &name, const QJsonObject &objects)
{
    QJsonObject &all = loaded(name);
    for (auto object = objects.begin(); object != objects.end(); ++object)
        all.insert(object.key(), object.value());
    save(name);
}

void State::remove(const QString &name, const QString &id)
{
    loaded(name).remove(id);
    save(name);
}

QString State::idWhere(const QString &name, const QString &field, const QString &value) const
{
    const QJsonObject &objects = loaded(name);
    for (auto object = objects.begin(); object != objects.end(); ++object) {
        if (object.value().toObject().value(field).toString() == value)
            return object.key();
    }
    return {};
}

// Names come from outside: the file's own name is their hash.
static QString fileName(const QString &name)
{
    return "files/" + QCryptographicHash::hash(name.toUtf8(), QCryptographicHash::Sha256).toHex().left(32);
}

void State::putFile(const QString &name, const QByteArray &bytes, const QByteArray &type)
{
    writeFile(m_folder.filePath(fileName(name)), bytes);
    put("files", name, {{"type", QString::fromUtf8(type)}});
}

std::optional<std::pair<QByteArray, QByteArray>> State::file(const QString &name) const
{
    const auto entry = find("files", name);
    QFile file(m_folder.filePath(fileName(name)));
    if (!entry || !file.open(QIODevice::ReadOnly))
        return std::nullopt;
    return std::pair(file.readAll(), entry->value("type").toString().toUtf8());
}

} // namespace tindrel::service
