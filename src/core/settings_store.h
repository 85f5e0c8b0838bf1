#pragma once

#include <QJsonObject>
#include <QObject>
#include <QTimer>
#include <future>

namespace tindrel
{

// All settings, in one JSON file. Changes are seen at once by every reader, collected for up to a second and
// written atomically beside the main thread, together with a copy that is read when the file is damaged. What
// cannot be written is tried again. One store at a time writes a file. Main thread only.
class SettingsStore : public QObject
{
    Q_OBJECT

public:
    // Throws an Error when the file is there and can't be read: it would be lost with the next change.
    explicit SettingsStore(QString file, QObject *parent = nullptr);
    ~SettingsStore() override; // once all is written

    // The store of the application, in its state folder.
    static SettingsStore &standard();

    QJsonValue value(const QString &key) const { return m_values.value(key); }
    void setValue(const QString &key, const QJsonValue &value); // undefined removes the key
    void keepAside(const QString &key); // saves a value that nobody can read from the next write, once
    void forgetDamaged(); // what was kept aside, and the damaged file: they may tell of somebody
    bool flush();         // waits until all is written, and tells whether it is

signals:
    void changed(const QString &key);

private:
    void load();
    void writeSoon();
    void writeBeside();
    void endWrite(const QString &problem);

    QString m_file;
    QJsonObject m_values;
    bool m_hasChanges = false; // that no write has taken along
    QTimer m_timer;            // runs while there is something to write, or being written
    std::future<QString> m_write;
    QString m_problem; // of the last write
};

} // namespace tindrel
