#include "core/settings_store.h"

#include "core/error.h"
#include "core/files.h"
#include "core/log.h"
#include "core/paths.h"

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QFileSystemWatcher>
#include <QJsonDocument>
#include <QPointer>

namespace tindrel
{

using namespace std::chrono_literals;

static std::optional<QJsonObject> readObject(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return std::nullopt;
    const auto document = QJsonDocument::fromJson(file.readAll());
    return document.isObject() ? std::optional(document.object()) : std::nullopt;
}

SettingsStore::SettingsStore(QString file, QObject *parent) : QObject(parent), m_file(std::move(file))
{
    m_writing.setSingleShot(true);
    connect(&m_writing, &QTimer::timeout, this, &SettingsStore::flush);
    load();
    // The folder, as each write puts a new file in the old one's place.
    auto *watcher = new QFileSystemWatcher({QFileInfo(m_file).path()}, this);
    connect(watcher, &QFileSystemWatcher::directoryChanged, this, &SettingsStore::adoptChanges);
}

SettingsStore::~SettingsStore()
{
    flush();
}

SettingsStore &SettingsStore::standard()
{
    // Lives as long as the application object, so that the last changes are written on every orderly exit.
    static QPointer<SettingsStore> store;
    if (!store)
        store = new SettingsStore(paths::state() + "/settings.json", QCoreApplication::instance());
    return *store;
}

void SettingsStore::load()
{
    if (!QFile::exists(m_file))
        return;
    if (const auto values = readObject(m_file)) {
        m_values = *values;
        return;
    }
    qCWarning(lcSettings).noquote() << m_file << "is damaged; the last good copy is used";
    QFile::remove(m_file + ".damaged");
    QFile::copy(m_file, m_file + ".damaged");
    m_values = readObject(m_file + ".copy").value_or(QJsonObject());
}

void SettingsStore::adoptChanges()
{
    const auto written = readObject(m_file);
    if (!written)
        return;
    const QStringList keys = m_values.keys() + written->keys();
    for (const QString &key : keys) {
        const QJsonValue value = written->value(key);
        if (m_values.value(key) == value || m_unwritten.contains(key))
            continue;
        m_values.insert(key, value); // undefined removes the key
        emit changed(key);
    }
}

void SettingsStore::setValue(const QString &key, const QJsonValue &value)
{
    if (m_values.value(key) == value)
        return;
    if (value.isUndefined())
        m_values.remove(key);
    else
        m_values.insert(key, value);
    noteChange(key);
    emit changed(key);
}

void SettingsStore::noteChange(const QString &key)
{
    m_unwritten.insert(key);
    if (!m_writing.isActive())
        m_writing.start(1s);
}

void SettingsStore::keepAside(const QString &key)
{
    const QString aside = key + ".damaged";
    if (!m_values.contains(key) || m_values.contains(aside))
        return;
    m_values.insert(aside, m_values.value(key));
    noteChange(aside);
}

void SettingsStore::flush()
{
    m_writing.stop();
    if (m_unwritten.isEmpty())
        return;
    // Another window of the application may have written since: its settings stay.
    QJsonObject values = readObject(m_file).value_or(m_values);
    for (const QString &key : m_unwritten)
        values.insert(key, m_values.value(key)); // undefined removes the key
    const QByteArray text = QJsonDocument(values).toJson();
    try {
        writeFile(m_file, text, ownerOnly);
        writeFile(m_file + ".copy", text, ownerOnly);
        m_unwritten.clear();
    } catch (const Error &error) {
        qCCritical(lcSettings).noquote() << error.message();
        m_writing.start(30s); // a full disk may have room by then
    }
}

} // namespace tindrel
