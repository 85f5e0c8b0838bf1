#include "service/paths.h"

#include "records/open_ai.h"
#include "sample-model/drawings/drawings.h"

#include <QRegularExpression>
#include <ranges>

namespace tindrel::service
{
namespace
{

using drawings::Motif;
using drawings::Variant;
using OpenAI::ChatMessage;

struct Topic {
    const char *words; // one of them, or more with bars between
    const char *answer;
};

constexpr Topic topics[] = {
    {"seed|seeds", "A **seed** is the number from which the first noise is made. The same seed with the same "
                   "prompt and settings "
                   "gives the same picture again.\n\n"
                   "- Keep it to see what a single word changes.\n"
                   "- Let it change to be surprised."},
    {"step|steps", "**Steps** say how often the model works on the picture before it is done.\n\n"
                   "| steps | good for |\n|---:|---|\n| 10 | a quick look |\n| 20 to 30 | most pictures |\n"
                   "| 50 | fine detail, at twice the time |"},
    {"guidance", "**Guidance** says how closely the picture follows your prompt. Around `7.5` is a good "
                 "start. Lower values leave "
                 "the model more freedom; very high ones make colours harsh."},
    {"negative", "A **negative prompt** names what you don't want to see.\n\n> blurry, text, "
                 "watermark\n\nWrite the things "
                 "themselves, without \"no\" in front."},
    {"keyframe|keyframes", "**Keyframes** are the stops of a video. Each has a prompt and a time, and the "
                           "pictures between two of them "
                           "change from the one into the other.\n\n1. Write a prompt for the beginning.\n2. "
                           "Add a keyframe with another "
                           "one.\n3. Generate, and watch the way between them."},
};

constexpr auto introduction = "*I am the sample assistant of the local service: I follow a few rules and "
                              "know nothing of the world.*\n\n";

constexpr auto noAnswer =
    "I have no answer to that. Ask me for a prompt, or about seeds, steps, guidance, negative "
    "prompts and keyframes.";

bool names(const QString &question, const QString &words)
{
    const QRegularExpression anyOfThem("\\b(" + words + ")\\b", QRegularExpression::CaseInsensitiveOption);
    return anyOfThem.match(question).hasMatch();
}

// Each word, and its plural.
QString joined(const std::vector<std::string> &words)
{
    QStringList list;
    for (const std::string &word : words)
        list << QString::fromStdString(word) << QString::fromStdString(drawings::pluralOf(word));
    return list.join('|');
}

const Motif *motifIn(const QString &question)
{
    const auto &motifs = drawings::motifs();
    const auto named = [&](const auto &words) {
        const auto found = std::ranges::find_if(
            motifs, [&](const Motif &motif) { return names(question, joined(motif.*words)); });
        return found == motifs.end() ? nullptr : &*found;
    };
    const Motif *motif = named(&Motif::words);
    return motif ? motif : named(&Motif::hints);
}

// Some that the sample model draws well, and the words by which it tells them apart.
QString proposePrompts(const Motif &motif)
{
    const Variant &first = motif.variants.front();
    QString answer = QString("Try this one:\n\n```\n%1\n```\n\nOther words give other pictures:\n\n"
                             "| words to vary | a prompt with them |\n|---|---|\n")
                         .arg(QString::fromStdString(first.prompt));
    for (const Variant &variant : motif.variants | std::views::drop(1) | std::views::take(4))
        answer += QString("| %1 | %2 |\n")
                      .arg(QString::fromStdString(variant.moods).replace(' ', ", "),
                           QString::fromStdString(variant.prompt));
    return answer;
}

QString answerTo(const QString &question)
{
    for (const Topic &topic : topics) {
        if (names(question, topic.words))
            return topic.answer;
    }
    if (const Motif *motif = motifIn(question))
        return proposePrompts(*motif);
    if (names(question, "prompt|prompts|idea|ideas|picture|image"))
        return proposePrompts(drawings::motifs().front());
    return noAnswer;
}

} // namespace

void addAssistantPaths(Service &service)
{
    service.on("POST", "/v1/llm/chat", [](const Request &request) {
        const auto chat = request.read<OpenAI::AuthenticatedChatRequest>().request;
        if (chat.messages.isEmpty() || chat.messages.last().role != ChatMessage::Role::user)
            return Response::refuse(400, "A chat ends with a question.");
        const bool isFirst =
            std::ranges::count(chat.messages, ChatMessage::Role::assistant, &ChatMessage::role) == 0;
        const QString answer = (isFirst ? introduction : "") + answerTo(chat.messages.last().content);
        return Response::json(OpenAI::ChatResponse{
            .id = "chat-" + idText(QUuid::createUuid()),
            .object = "chat.completion",
            .created = QDateTime::currentDateTimeUtc(),
            .choices = {{0, {ChatMessage::Role::assistant, answer}, "stop"}},
        });
    });
}

} // namespace tindrel::service
