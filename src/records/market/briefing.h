#pragma once

#include "records/bare_union.h"
#include "records/market/composites.h"

// A briefing: one short item about the market, and the script by which it is spoken.
//
//   const BriefItem item = briefItem(NewsBrief{{article}});
namespace tindrel
{

// What can be spoken, in one way or another.
template <typename T>
concept Speakable = requires(const T &content, QRandomGenerator &random) {
    { content.speechVariants(random) } -> std::same_as<QList<Speech::Script>>;
};

struct BriefableNews {
    News::Global news;
    std::optional<QList<QString>> speechResponse;
    bool operator==(const BriefableNews &) const = default;

    QString spokenSource() const;
    QList<Speech::Script> speechVariants(QRandomGenerator &random) const;
};
BOOST_DESCRIBE_STRUCT(BriefableNews, (), (news, speechResponse))

struct BriefDialogue {
    QString headline;
    QString content;
    std::optional<QList<QString>> speechResponse = {};
    bool operator==(const BriefDialogue &) const = default;

    QList<Speech::Script> speechVariants(QRandomGenerator &random) const;
};
BOOST_DESCRIBE_STRUCT(BriefDialogue, (), (headline, content, speechResponse))

struct TickerBrief {
    static constexpr auto caseName = "tickerComposite";
    TickerComposite::Micro payload;
    bool operator==(const TickerBrief &) const = default;
};
BOOST_DESCRIBE_STRUCT(TickerBrief, (), (payload))

struct MacroBrief {
    static constexpr auto caseName = "macroUpdate";
    MacroComposite::Global payload;
    bool operator==(const MacroBrief &) const = default;
};
BOOST_DESCRIBE_STRUCT(MacroBrief, (), (payload))

struct NewsBrief {
    static constexpr auto caseName = "newsItem";
    BriefableNews payload;
    bool operator==(const NewsBrief &) const = default;
};
BOOST_DESCRIBE_STRUCT(NewsBrief, (), (payload))

struct DialogueBrief {
    static constexpr auto caseName = "dialogue";
    BriefDialogue payload;
    bool operator==(const DialogueBrief &) const = default;
};
BOOST_DESCRIBE_STRUCT(DialogueBrief, (), (payload))

// What a briefing is about.
using BriefMode = std::variant<TickerBrief, MacroBrief, NewsBrief, DialogueBrief>;

QString titleOf(const BriefMode &mode);
std::optional<QStringList> speechResponseOf(const BriefMode &mode);

template <>
struct Codec<BriefMode> {
    static BriefMode read(const QJsonValue &json, DateForm dates)
    {
        return BareUnion<BriefMode>::read(json, dates, "Unabled to decode enum.");
    }
    static QJsonValue write(const BriefMode &mode, DateForm dates)
    {
        return BareUnion<BriefMode>::write(mode, dates);
    }
};

struct BriefItem {
    BriefMode briefMode;
    Speech::Script speechItems;
    bool operator==(const BriefItem &) const = default;

    QString title() const;
    std::optional<QString> subtitle() const;
    std::optional<QUrl> imageURL() const;
};
BOOST_DESCRIBE_STRUCT(BriefItem, (), (briefMode, speechItems))

// With one of the payload's scripts, whichever chance brings.
template <typename Brief>
    requires Speakable<decltype(Brief::payload)>
BriefItem briefItem(Brief brief, QRandomGenerator &random = *QRandomGenerator::system())
{
    const QList<Speech::Script> scripts = brief.payload.speechVariants(random);
    return {std::move(brief), scripts[random.bounded(scripts.size())]};
}

} // namespace tindrel
