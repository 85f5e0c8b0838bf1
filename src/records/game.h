/*
 * Models the live game in two layers. GameState is a snapshot of a whole game, with its phase held
 * in a variant whose winner case alone carries data. The events in the namespace game are what
 * gets sent: one brings a complete GameState, while others carry a picture, a vote, a token or an
 * error text, or nothing at all. In both variants caseName is the tag that tells the cases apart.
 */
#pragma once

// The live game: pictures for one prompt, and votes for them.

#include "core/record_pairs.h"
#include "records/generated_image.h"

namespace tindrel
{

// A picture with its voters, as the state stores it. The event game::VotedImage is another type,
// with a single vote instead of the list.
struct VotedImage {
    UserGeneratedImage image;
    QList<QUuid> votees; // who voted for it, once for each vote

    bool operator==(const VotedImage &) const = default;
    // Counts entries, not people: a user who voted twice is in the list twice and adds 2.
    qint64 voteCount() const { return votees.size(); }
};
BOOST_DESCRIBE_STRUCT(VotedImage, (), (image, votees))

struct GameState {
    struct Starting {
        static constexpr auto caseName = "starting";
        bool operator==(const Starting &) const = default;
    };
    struct InProgress {
        static constexpr auto caseName = "inProgress";
        bool operator==(const InProgress &) const = default;
    };
    struct Voting {
        static constexpr auto caseName = "voting";
        bool operator==(const Voting &) const = default;
    };
    // Has its own comparison because the list has no fixed order; a defaulted one would call the
    // same result in another order different. GameState's defaulted comparison uses it through the
    // variant.
    struct Winner {
        static constexpr auto caseName = "winner";
        QList<std::pair<UserGeneratedImage, qint64>> _0; // each with its votes, in any order
        bool operator==(const Winner &other) const;
    };
    struct Failed {
        // The tag differs from the type's name, so look for "error" and not "failed" in coded
        // data.
        static constexpr auto caseName = "error";
        bool operator==(const Failed &) const = default;
    };
    using Status = std::variant<Starting, InProgress, Voting, Winner, Failed>;

    QMap<QString, VotedImage> votedImages;
    QString prompt;
    std::optional<double> secondsRemaining;
    // Starts as Starting, the first alternative. Reordering the variant would change this default
    // and the texts that displayText finds by position.
    Status status;
    // Taken in UTC when the object is made, so two default-made states usually compare as
    // different.
    QDateTime startTime = QDateTime::currentDateTimeUtc();
    std::optional<QDateTime> endTime;
    qint64 activeUsers = 0;
    bool authenticated = false;

    bool operator==(const GameState &) const = default;
};
// Cases without members are described as well, since reflection can't handle a type that has no
// description, not even as an empty one.
BOOST_DESCRIBE_STRUCT(GameState::Starting, (), ())
BOOST_DESCRIBE_STRUCT(GameState::InProgress, (), ())
BOOST_DESCRIBE_STRUCT(GameState::Voting, (), ())
BOOST_DESCRIBE_STRUCT(GameState::Winner, (), (_0))
BOOST_DESCRIBE_STRUCT(GameState::Failed, (), ())
BOOST_DESCRIBE_STRUCT(GameState, (),
                      (votedImages, prompt, secondsRemaining, status, startTime, endTime, activeUsers,
                       authenticated))

QString displayText(const GameState::Status &status);

// What travels on the game's channel, in both directions.
namespace game
{

// Carries the complete state, not a change to it, so a receiver can replace what it holds.
struct State {
    static constexpr auto caseName = "state";
    GameState state;
    bool operator==(const State &) const = default;
};
BOOST_DESCRIBE_STRUCT(State, (), (state))

struct PostImage {
    static constexpr auto caseName = "postImage";
    UserGeneratedImage image;
    bool operator==(const PostImage &) const = default;
};
BOOST_DESCRIBE_STRUCT(PostImage, (), (image))

struct PostedImage {
    static constexpr auto caseName = "postedImage";
    UserGeneratedImage image;
    bool operator==(const PostedImage &) const = default;
};
BOOST_DESCRIBE_STRUCT(PostedImage, (), (image))

struct DeleteImage {
    static constexpr auto caseName = "deleteImage";
    UserGeneratedImage image;
    bool operator==(const DeleteImage &) const = default;
};
BOOST_DESCRIBE_STRUCT(DeleteImage, (), (image))

struct DeletedImage {
    // Says nothing about which picture is gone, unlike deleteImage, which carries it.
    static constexpr auto caseName = "deletedImage";
    bool operator==(const DeletedImage &) const = default;
};
BOOST_DESCRIBE_STRUCT(DeletedImage, (), ())

// By the user: 1 is a vote, anything else takes it back.
struct VoteImage {
    static constexpr auto caseName = "voteImage";
    UserGeneratedImage image;
    // The default of 0 takes a vote back, as would -1; a vote has to be set to 1 explicitly.
    qint64 vote = 0;
    bool operator==(const VoteImage &) const = default;
};
BOOST_DESCRIBE_STRUCT(VoteImage, (), (image, vote))

// The answer to it.
struct VotedImage {
    // Inside this namespace the plain name VotedImage means this event and hides the stored type
    // of the same name outside.
    static constexpr auto caseName = "votedImage";
    UserGeneratedImage image;
    qint64 vote = 0;
    bool operator==(const VotedImage &) const = default;
};
BOOST_DESCRIBE_STRUCT(VotedImage, (), (image, vote))

// By somebody else, for a picture of the user.
struct ImageVotedFor {
    // Has the same fields as votedImage, so the tag is what tells a vote by somebody else from the
    // answer to the user's own.
    static constexpr auto caseName = "imageVotedFor";
    UserGeneratedImage image;
    qint64 vote = 0;
    bool operator==(const ImageVotedFor &) const = default;
};
BOOST_DESCRIBE_STRUCT(ImageVotedFor, (), (image, vote))

struct Authenticate {
    static constexpr auto caseName = "authenticate";
    // Travels in this event only; GameState keeps no token, just the flag authenticated.
    QString token;
    bool operator==(const Authenticate &) const = default;
};
BOOST_DESCRIBE_STRUCT(Authenticate, (), (token))

struct VotesExceeded {
    static constexpr auto caseName = "votesExceeded";
    bool operator==(const VotesExceeded &) const = default;
};
BOOST_DESCRIBE_STRUCT(VotesExceeded, (), ())

struct Failure {
    // Shares the tag "error" with GameState::Failed. They don't clash, because they belong to
    // different variants, and only this one has a message.
    static constexpr auto caseName = "error";
    QString message;
    bool operator==(const Failure &) const = default;
};
BOOST_DESCRIBE_STRUCT(Failure, (), (message))

} // namespace game

using GameEvent = std::variant<game::State, game::PostImage, game::PostedImage, game::DeleteImage,
                               game::DeletedImage, game::VoteImage, game::VotedImage, game::ImageVotedFor,
                               game::Authenticate, game::VotesExceeded, game::Failure>;

} // namespace tindrel
