/*
 * Describes issues and projects, each in a short form, `Micro`, and a full one, `Global`, that
 * wraps the short one and adds what is linked to it. The namespaces `PMIssue` and `PMProject` keep
 * the equal names apart. Boost.Describe lists the members for coding, and a full project carries
 * its issues only in their short form.
 */
#pragma once

#include "records/admin_hub.h"

namespace tindrel
{

// `codesAsNumber` marks this enum as coded by number, so the explicit values are part of the
// data's form: high is 3, whatever its place in this list.
enum class PMPriority { low = 1, medium = 2, high = 3, urgent = 4, none = 0 };
BOOST_DESCRIBE_ENUM(PMPriority, low, medium, high, urgent, none)
constexpr bool codesAsNumber(PMPriority)
{
    return true;
}
QString titleOf(PMPriority priority);

enum class PMStatus { backlog, todo, stalled, inProgress, inReview, done, canceled, triage };
BOOST_DESCRIBE_ENUM(PMStatus, backlog, todo, stalled, inProgress, inReview, done, canceled, triage)
QString titleOf(PMStatus status);

enum class PMRole { owner, collaborator, guest };
BOOST_DESCRIBE_ENUM(PMRole, owner, collaborator, guest)

struct PMUpdatedValue {
    // The key that names this case of `PMActivity` in JSON.
    static constexpr auto caseName = "updatedValue";
    QString key;
    QString value;
    bool operator==(const PMUpdatedValue &) const = default;
};
BOOST_DESCRIBE_STRUCT(PMUpdatedValue, (), (key, value))

// What happened to an issue.
using PMActivity = std::variant<PMUpdatedValue>;

namespace PMIssue
{

struct Micro {
    QString title;
    std::optional<QString> description;
    std::optional<QDateTime> createdDate;
    std::optional<QDateTime> updatedDate;
    std::optional<QDateTime> dueDate;
    // Empty means that no priority is given, which differs from `PMPriority::none`, the number 0.
    std::optional<PMPriority> priority;
    QList<QString> labels;
    PMStatus status = PMStatus::backlog;
    std::optional<qint64> incID;
    std::optional<QUuid> id;
    std::optional<QString> url;
    std::optional<bool> isPublic;
    std::optional<bool> externalCreator;
    std::optional<QList<QString>> llmComments;
    std::optional<qint64> llmPriority;

    bool operator==(const Micro &) const = default;
};
BOOST_DESCRIBE_STRUCT(Micro, (),
                      (title, description, createdDate, updatedDate, dueDate, priority, labels, status, incID,
                       id, url, isPublic, externalCreator, llmComments, llmPriority))

struct Global {
    Micro micro;
    // Related issues are held as `Micro`, so nesting ends after one level; a `Global` could not
    // hold an optional of its own type by value.
    std::optional<Micro> parentIssue;
    // Empty and a list of no issues are different values and compare unequal.
    std::optional<QList<Micro>> subIssues;
    std::optional<OrbiskUserRepresentable::Micro> assignee;
    std::optional<OrbiskUserRepresentable::Micro> creator;
    std::optional<QList<PMActivity>> activity;

    bool operator==(const Global &) const = default;
};
BOOST_DESCRIBE_STRUCT(Global, (), (micro, parentIssue, subIssues, assignee, creator, activity))

} // namespace PMIssue

namespace PMProject
{

struct Micro {
    QString title;
    QString slug;
    QString shortcode;
    std::optional<bool> isPublic;
    std::optional<QString> description;
    std::optional<QDateTime> dueDate;
    std::optional<QDateTime> startDate;
    std::optional<QDateTime> updatedDate;
    std::optional<QDateTime> createdDate;
    std::optional<QString> color;
    std::optional<QString> icon;

    bool operator==(const Micro &) const = default;
};
BOOST_DESCRIBE_STRUCT(Micro, (),
                      (title, slug, shortcode, isPublic, description, dueDate, startDate, updatedDate,
                       createdDate, color, icon))

struct Global {
    // Needs the qualifier, as a bare `Micro` here is the project's own.
    QList<PMIssue::Micro> issues;
    Micro micro;

    bool operator==(const Global &) const = default;
};
BOOST_DESCRIBE_STRUCT(Global, (), (issues, micro))

} // namespace PMProject

} // namespace tindrel
