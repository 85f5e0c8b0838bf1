#pragma once

#include "core/record.h"

namespace tindrel
{

// One downloadable model file.
struct InferenceModel {
    // What it takes to run it.
    enum class Architecture {
        stableDiffusion,
        stableDiffusionXL,
        stableDiffusionControlNet,
        stableDiffusionXLControlNet,
        llamaGGUF,
        imageEncoderGGUF,
        coreML
    };
    BOOST_DESCRIBE_NESTED_ENUM(Architecture, stableDiffusion, stableDiffusionXL, stableDiffusionControlNet,
                               stableDiffusionXLControlNet, llamaGGUF, imageEncoderGGUF, coreML)

    QString remoteURL;
    QString title;
    std::optional<QString> description;
    Architecture architecture = Architecture::stableDiffusion;
    qint64 bytes = 0;
    bool operator==(const InferenceModel &) const = default;
};
BOOST_DESCRIBE_STRUCT(InferenceModel, (), (remoteURL, title, description, architecture, bytes))

// An entry of the model hub: models that belong together, and what a catalogue shows of them.
struct InferenceEnsemble {
    enum class Rank { low, normal, high }; // written as its number

    std::optional<QUuid> id;
    QString title;
    QList<InferenceModel> models;
    std::optional<QString> subtitle;
    std::optional<QString> about;
    std::optional<QList<QString>> imageURLs;
    std::optional<QList<QString>> badges;
    std::optional<QMap<QString, QString>> properties;
    Rank rank = Rank::normal;
    std::optional<bool> curationApproved;
    std::optional<bool> systemApproved;
    std::optional<bool> adminApproved;
    std::optional<QUuid> creatorID;
    bool operator==(const InferenceEnsemble &) const = default;

    qint64 totalBytes() const;
};
BOOST_DESCRIBE_STRUCT(InferenceEnsemble, (),
                      (id, title, models, subtitle, about, imageURLs, badges, properties, rank,
                       curationApproved, systemApproved, adminApproved, creatorID))

template <>
struct Codec<InferenceEnsemble::Rank> {
    static InferenceEnsemble::Rank read(const QJsonValue &json, DateForm)
    {
        return InferenceEnsemble::Rank(detail::readInteger(json, 0, 2));
    }
    static QJsonValue write(InferenceEnsemble::Rank rank, DateForm) { return int(rank); }
};

} // namespace tindrel
