#include "features/assistant/user_program.h"

#include "features/assistant/chat_relay.h"
#include "features/assistant/child_processes.h"
#include "services/network.h"
#include "services/presenter.h"

namespace tindrel
{

// The system takes no longer argument.
static constexpr qsizetype longestArgument = 128 * 1024 - 1;

// Many times what a model answers. The window would have no time for anything else.
static constexpr qsizetype longestAnswer = 100'000;

static QStringList arguments(const QString &modelFile, const QString &prompt)
{
    const QString instruction = "### Instruction: " + prompt + "\n### Response:";
    return {"-m",   modelFile,          "-t",  "10",   "-c",  "12986", "--temp",
            "16.0", "--repeat-penalty", "1.0", "-ngl", "512", "-p",    instruction};
}

UserProgram::UserProgram(Network &network, Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_presenter(presenter)
{
    for (const auto &setting : {localModelExecutablePath, localModelFilePath})
        setting.onChange(this, [this] { emit filesChanged(); });
    m_showing.setSingleShot(true);
    m_showing.setInterval(std::chrono::milliseconds(50));
    connect(&m_showing, &QTimer::timeout, this, &UserProgram::show);
    connect(&network.session, &Session::ended, this, [this] {
        stopLocalModel();
        forget();
        setText({});
    });
}

UserProgram::~UserProgram()
{
    if (!m_process)
        return;
    m_process->disconnect(this);
    endFamily(*m_process);
}

UserProgram *UserProgram::create(QQmlEngine *engine, QJSEngine *)
{
    return new UserProgram(*provided<Network>(engine), *provided<Presenter>(engine));
}

void UserProgram::setText(const QString &text)
{
    if (text == m_text)
        return;
    m_text = text;
    emit textChanged();
}

void UserProgram::runLocalModel(const QString &prompt)
{
    if (m_process)
        return;
    const QStringList given = arguments(modelFile(), prompt);
    if (program().isEmpty() || modelFile().isEmpty())
        m_presenter.explain({.headline = "Nothing to run yet",
                             .message = "Choose your program and its model file first.",
                             .iconImage = "terminal"});
    else if (given.constLast().toUtf8().size() > longestArgument)
        m_presenter.explain({.headline = "This prompt is too long",
                             .message = "A program takes 128 KB of text at most.",
                             .iconImage = "terminal"});
    else
        start(given);
}

void UserProgram::start(const QStringList &arguments)
{
    m_decoder = QStringDecoder(QStringDecoder::Utf8);
    m_process = std::make_unique<QProcess>();
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.remove(chatServiceKeyVariable);
    m_process->setProcessEnvironment(environment);
    m_process->setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_process->setStandardInputFile(QProcess::nullDevice());
    headFamily(*m_process);
    connect(m_process.get(), &QProcess::readyReadStandardOutput, this, &UserProgram::read);
    connect(m_process.get(), &QProcess::finished, this, [this] {
        read();
        if (m_process)
            end("\nProcess terminated");
    });
    connect(m_process.get(), &QProcess::started, this, [this] { setText({}); });
    connect(m_process.get(), &QProcess::errorOccurred, this, [this](QProcess::ProcessError error) {
        if (error != QProcess::FailedToStart)
            return;
        const QString reason = m_process->errorString();
        forget();
        m_presenter.explain({.headline = "Your program could not be started",
                             .message = program() + ": " + reason,
                             .iconImage = "terminal"});
    });
    emit inferencingChanged();
    m_process->start(program(), arguments);
}

void UserProgram::read()
{
    m_unshown += m_decoder(m_process->readAllStandardOutput());
    const qsizetype room = longestAnswer - m_text.size();
    if (m_unshown.size() > room) {
        m_unshown.truncate(room);
        endFamily(*m_process);
        end("\nThe program was stopped: it said more than can be shown.");
    } else if (!m_showing.isActive()) {
        m_showing.start();
    }
}

void UserProgram::show()
{
    setText(m_text + std::exchange(m_unshown, {}));
}

void UserProgram::end(const QString &lastWords)
{
    setText(m_text + m_unshown + lastWords);
    forget();
}

void UserProgram::forget()
{
    if (!m_process)
        return;
    m_process->disconnect(this);
    m_process.release()->deleteLater(); // it is the one that says so
    m_showing.stop();
    m_unshown.clear();
    emit inferencingChanged();
}

void UserProgram::stopLocalModel()
{
    if (m_process)
        endFamily(*m_process); // which ends the run
}

void UserProgram::chooseProgram()
{
    launch(choose("Your program", localModelExecutablePath), "choice of the program");
}

void UserProgram::chooseModelFile()
{
    launch(choose("Its model file", localModelFilePath), "choice of the model file");
}

QCoro::Task<> UserProgram::choose(QString title, Setting<std::optional<QString>> setting)
{
    const FileRequest request{title};
    const QList<QUrl> files = co_await alive(this, m_presenter.chooseFile(request));
    if (!files.isEmpty())
        setting.set(files.first().toLocalFile());
}

} // namespace tindrel
