#include "core/settings_store.h"

#include "core/error.h"
#include "core/files.h"
#include "core/log.h"
#include "core/paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QJsonDocument>
#include <QPointer>
#include <QRegularExpression>

namespace tindrel
{

using namespace std::chrono_literals;

static const QString damaged = ".damaged";

// What a write left behind that was killed: six letters after the file's name. A copy that somebody calls
// "settings.json.backup" is none.
static void removeUnfinished(const QString &file)
{
    static const QRegularExpression ending(R"(\.[A-Za-z][a-z]*[A-Z][A-Za-z]*$)");
    const QFileInfo info(file);
    QDir folder = info.dir();
    for (const QString &pattern : {QString("%1.??????"), QString("%1.copy.??????")}) {
        for (const QString &name : folder.entryList({pattern.arg(info.fileName())}, QDir::Files)) {
            if (ending.match(name).hasMatch())
                folder.remove(name);
        }
    }
}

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
    removeUnfinished(m_file);
    load();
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
    QFile::remove(m_file + damaged);
    QFile::copy(m_file, m_file + damaged);
    m_values = readObject(m_file + ".copy").value_or(QJsonObject());
}

void SettingsStore::setValue(const QString &key, const QJsonValue &value)
{
    if (m_values.value(key) == value)
        return;
    if (value.isUndefined())
        m_values.remove(key);
    else
        m_values.insert(key, value);
    writeSoon();
    emit changed(key);
}

void SettingsStore::writeSoon()
{
    m_hasChanges = true;
    if (!m_writing.isActive())
        m_writing.start(1s);
}

void SettingsStore::keepAside(const QString &key)
{
    const QString aside = key + damaged;
    if (!m_values.contains(key) || m_values.contains(aside))
        return;
    m_values.insert(aside, m_values.value(key));
    writeSoon();
}

void SettingsStore::forgetDamaged()
{
    QFile::remove(m_file + damaged);
    const QStringList keys = m_values.keys();
    for (const QString &key : keys) {
        if (key.endsWith(damaged))
            setValue(key, QJsonValue::Undefined);
    }
}

bool SettingsStore::flush()
{
    m_writing.stop();
    if (!m_hasChanges)
        return true;
    const QByteArray text = QJsonDocument(m_values).toJson();
    try {
        writeFile(m_file, text, ownerOnly);
        writeFile(m_file + ".copy", text, ownerOnly);
        m_hasChanges = false;
    } catch (const Error &error) {
        qCCritical(lcSettings).noquote() << error.message();
        m_writing.start(30s); // a full disk may have room by then
    }
    return !m_hasChanges;
}

} // namespace tindrel
