/*
 * Describes how a picture was made, and pairs it with its author once published. Two ids run
 * through these types: the local one names the library files, and the remote one identifies the
 * published picture. The optional fields tell a value that was never recorded from one that is
 * zero or false.
 */
#pragma once

#include "records/ai_model.h"
#include "records/user_micro.h"

namespace tindrel
{

// How one picture was made and, once published, where it is. The picture itself is a file of the library.
struct GeneratedImage {
    // Starts as false and not as none, unlike the other optional flags here.
    std::optional<bool> upscaled = false;
    OrNull<QUuid> remoteID;
    // Each default-made record gets a fresh random id, so two of them never share library files
    // and don't compare as equal. A copy keeps the id, and with it the files.
    QUuid id = QUuid::createUuid();
    QString prompt;
    QString negativePrompt;
    qint64 stepCount = 0;
    qint64 seed = 0;
    bool disableSafety = false;
    QDateTime createdDate = QDateTime::currentDateTimeUtc();
    OrNull<QString> scheduler;
    OrNull<float> guidanceScale;
    std::optional<float> imageDestruction;
    OrNull<QString> remoteImageURL;
    OrNull<QString> remoteOriginalImageURL;
    std::optional<QList<QString>> controlImageURLs;
    std::optional<qint64> presetID;
    OrNull<QString> deviceModel;
    OrNull<float> generationTimeSeconds; // per image
    OrNull<bool> hidePrompt;
    std::optional<bool> is360;
    std::optional<float> imageStrength;
    std::optional<float> edgeControlStrength;
    std::optional<float> colorControlStrength;
    // None also stands for a model name that the catalogue doesn't know.
    std::optional<AIModel> model;
    bool operator==(const GeneratedImage &) const = default;

    QString recordFile() const; // .zdiff
    QString imageFile() const;  // .heic, or the .jpeg that older versions wrote
};
BOOST_DESCRIBE_STRUCT(GeneratedImage, (),
                      (upscaled, remoteID, id, prompt, negativePrompt, stepCount, seed, disableSafety,
                       createdDate, scheduler, guidanceScale, imageDestruction, remoteImageURL,
                       remoteOriginalImageURL, controlImageURLs, presetID, deviceModel, generationTimeSeconds,
                       hidePrompt, is360, imageStrength, edgeControlStrength, colorControlStrength, model))

// A published picture with its author.
struct UserGeneratedImage {
    User::Micro user;
    GeneratedImage generatedImage;
    bool operator==(const UserGeneratedImage &) const = default;

    // The remote id, not generatedImage.id, and none for a picture that was never published.
    std::optional<QUuid> id() const { return generatedImage.remoteID; }
    Reportable reportable() const
    {
        // The empty first entry is the title: a picture is reported without one, while a video
        // gives its first prompt there.
        return {{"generated_image"},
                {{}, generatedImage.remoteImageURL, user.username, generatedImage.createdDate},
                id()};
    }
};
BOOST_DESCRIBE_STRUCT(UserGeneratedImage, (), (user, generatedImage))

} // namespace tindrel
