#pragma once

#include "core/setting.h"
#include "services/user_action.h"

#include <QProcess>
#include <QStringDecoder>
#include <QTimer>

class QQmlEngine;
class QJSEngine;

namespace tindrel
{

class Network;
class Presenter;

inline const Setting<std::optional<QString>> localModelExecutablePath{"localModelExecutablePath"};
inline const Setting<std::optional<QString>> localModelFilePath{"localModelFilePath"};

// A program of the user's own that answers one prompt with a language model. `text` is the prompt before a run,
// and what the program says from then on.
class UserProgram : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)
    Q_PROPERTY(bool inferencing READ inferencing NOTIFY inferencingChanged)
    Q_PROPERTY(QString program READ program NOTIFY filesChanged)
    Q_PROPERTY(QString modelFile READ modelFile NOTIFY filesChanged)

public:
    UserProgram(Network &network, Presenter &presenter, QObject *parent = nullptr);
    ~UserProgram() override;
    static UserProgram *create(QQmlEngine *engine, QJSEngine *);

    // One program at a time. Where it can't be started the prompt stays, and the user is told why.
    Q_INVOKABLE void runLocalModel(const QString &prompt);
    Q_INVOKABLE void stopLocalModel(); // with every process that it has started

    Q_INVOKABLE void chooseProgram();
    Q_INVOKABLE void chooseModelFile();

    const QString &text() const { return m_text; }
    void setText(const QString &text);
    bool inferencing() const { return m_process != nullptr; }
    QString program() const { return localModelExecutablePath.value().value_or(QString()); }
    QString modelFile() const { return localModelFilePath.value().value_or(QString()); }

signals:
    void textChanged();
    void inferencingChanged();
    void filesChanged();

private:
    void start(const QStringList &arguments);
    void read();
    void show(); // what was read, many times a second at most
    void end(const QString &lastWords);
    void forget(); // what the program still says
    QCoro::Task<> choose(QString title, Setting<std::optional<QString>> setting);

    Presenter &m_presenter;
    QString m_text;
    std::unique_ptr<QProcess> m_process;
    QStringDecoder m_decoder; // a letter may arrive in two pieces
    QString m_unshown;
    QTimer m_showing;
};

} // namespace tindrel
