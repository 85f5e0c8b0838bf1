#pragma once

#include <QJsonObject>
#include <QObject>
#include <QTimer>

namespace tindrel
{

// All settings, in one JSON file. Changes are seen at once by every reader, collected for up to a second and
// written atomically, together with a copy that is read when the file is damaged. What cannot be written is
// tried again with the next change. One store at a time writes a file. Main thread only.
class SettingsStore : public QObject
{
    Q_OBJECT

public:
    explicit SettingsStore(QString file, QObject *parent = nullptr);
    ~SettingsStore() override;

    // The store of the application, in its state folder.
    static SettingsStore &standard();

    QJsonValue value(const QString &key) const { return m_values.value(key); }
    void setValue(const QString &key, const QJsonValue &value); // undefined removes the key
    void keepAside(const QString &key); // saves a value that nobody can read from the next write, once
    void forgetDamaged(); // what was kept aside, and the damaged file: they may tell of somebody
    bool flush();         // whether all is written now

signals:
    void changed(const QString &key);

private:
    void load();
    void writeSoon();

    QString m_file;
    QJsonObject m_values;
    bool m_hasChanges = false; // that are not written yet
    QTimer m_writing;
};

} // namespace tindrel
