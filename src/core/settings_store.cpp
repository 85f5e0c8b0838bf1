#include "core/settings_store.h"

#include "core/described_error.h"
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
#include <filesystem>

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

static bool isMissing(const QString &path)
{
    std::error_code error; // a disk that doesn't answer may well have it
    return !std::filesystem::exists(path.toStdString(), error) && !error;
}

// Nothing when the file is missing or damaged. Throws when it is there, and can't be read now.
static std::optional<QJsonObject> readObject(const QString &path)
{
    if (isMissing(path))
        return std::nullopt;
    try {
        const auto document = QJsonDocument::fromJson(readFile(path));
        return document.isObject() ? std::optional(document.object()) : std::nullopt;
    } catch (const Error &error) {
        throw DescribedError({error.message(), "Tindrel stays closed, so that no setting is lost.",
                              "Start it again, or make this file readable: " + path});
    }
}

// Both files, one after the other: one of them is always whole. Tells what went wrong.
static QString writeBoth(const QString &file, const QJsonObject &values)
{
    removeUnfinished(file);
    const QByteArray text = QJsonDocument(values).toJson();
    try {
        writeFile(file, text, ownerOnly);
        writeFile(file + ".copy", text, ownerOnly);
        return {};
    } catch (const Error &error) {
        return error.message();
    }
}

SettingsStore::SettingsStore(QString file, QObject *parent) : QObject(parent), m_file(std::move(file))
{
    connect(&m_timer, &QTimer::timeout, this, &SettingsStore::writeBeside);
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
    if (isMissing(m_file))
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
    if (!m_timer.isActive())
        m_timer.start(1s);
}

void SettingsStore::writeBeside()
{
    if (m_write.valid()) {
        if (m_write.wait_for(0s) == std::future_status::timeout)
            return; // a slow disk: what is newest then goes next
        endWrite(m_write.get());
    }
    if (std::exchange(m_hasChanges, false))
        m_write = std::async(writeBoth, m_file, m_values); // where no thread is left, get() does it
    else
        m_timer.stop();
}

void SettingsStore::endWrite(const QString &problem)
{
    if (!problem.isEmpty())
        m_hasChanges = true;
    if (std::exchange(m_problem, problem) != problem && !problem.isEmpty())
        qCCritical(lcSettings).noquote() << problem;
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
    if (m_write.valid())
        endWrite(m_write.get());
    if (std::exchange(m_hasChanges, false))
        endWrite(writeBoth(m_file, m_values));
    return !m_hasChanges;
}

} // namespace tindrel
