#pragma once

#include "services/diffusion/generation_settings.h"
#include "services/diffusion/libraries.h"
#include "services/job_board.h"
#include "services/qml_instance.h"

#include <QThreadPool>
#include <QUrl>

namespace tindrel
{

class FileInUse;
class HeavyModels;
class LoadedModels;
class VideoFrames;
struct ImageRun;
struct VideoRun;

// Makes pictures and videos on this machine, one run at a time, and keeps them in two libraries.
//
//   DiffusionEngine engine{jobs, models};
//   const auto image = co_await alive(this, engine.generateImage(prompt));
//
// A run takes its settings (generation_settings.h) and images when it starts and changes none of them. It
// fetches its model first where that is missing. Its entry on the job board shows how far it is, cancels it,
// and keeps the error of one that failed: callers need not tell it again.
class DiffusionEngine : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(DiffusionEngine)
    Q_PROPERTY(bool busy READ busy NOTIFY busyChanged)
    Q_PROPERTY(bool autopilot READ autopilot NOTIFY autopilotChanged)
    Q_PROPERTY(tindrel::JobStatus status READ status NOTIFY statusChanged)
    Q_PROPERTY(QImage startImage READ startImage WRITE setStartImage NOTIFY imagesChanged)
    Q_PROPERTY(QImage controlImage READ controlImage WRITE setControlImage NOTIFY imagesChanged)
    Q_PROPERTY(bool hasVideoFrames READ hasVideoFrames NOTIFY imagesChanged)
    Q_PROPERTY(QImage currentFrame READ currentFrame NOTIFY renderChanged)
    Q_PROPERTY(QUrl currentRenderURL READ currentRenderURL NOTIFY renderChanged)
    Q_PROPERTY(QSize imageSize READ imageSize NOTIFY modelChanged)
    Q_PROPERTY(tindrel::LibraryModel *images READ images CONSTANT)
    Q_PROPERTY(tindrel::LibraryModel *videos READ videos CONSTANT)

public:
    DiffusionEngine(JobBoard &jobs, HeavyModels &models, QObject *parent = nullptr);
    ~DiffusionEngine() override;

    // While an image or a video is being made. Another run is refused until then.
    bool busy() const { return m_job != 0; }
    generation::Mode mode() const { return m_mode; } // of the current run
    bool makes360() const { return m_makes360; }
    // How far the current run is; idle without one. Errors are on the job board only.
    JobStatus status() const { return m_jobs.status(m_job); }
    Q_INVOKABLE void cancel(); // takes effect between two steps

    // Whether a run can start without a download. The studio asks the user before one.
    Q_INVOKABLE bool isModelInstalled() const;
    bool isModelInstalled(const PictureModel &model) const;

    // What the next runs start from and follow. They stay until they are removed with a null image.
    const QImage &startImage() const { return m_startImage; }
    void setStartImage(const QImage &image);
    const QImage &controlImage() const { return m_controlImage; }
    // Videos follow the outlines of a photo, and any other control image as it is.
    void setControlImage(const QImage &image, bool isPhoto = false);
    bool controlIsPhoto() const { return m_controlIsPhoto; }

    // Takes a film as the start of the next videos, in place of the starting image: its frames, at the pace
    // of the settings, and their number for the settings.
    QCoro::Task<> extractVideoFrames(QString videoFile);
    const std::shared_ptr<const VideoFrames> &videoFrames() const { return m_videoFrames; }
    bool hasVideoFrames() const { return m_videoFrames != nullptr; }
    Q_INVOKABLE void clearVideoFrames();

    // Texts in front of every picture's prompt. Presets and pictures of all directions have their own.
    void setRootPrompt(const PromptSet &texts) { m_rootPrompt = texts; }

    // One picture from the prompt, with the prompt's seed; without one, from the prompt being edited with the
    // seed of the settings. Stored, and first in `images`, when it arrives. Throws Cancelled, or an Error
    // that is on the job board already; a picture that the safety checker refused is one.
    QCoro::Task<GeneratedImage> generateImage(std::optional<GenerationPrompt> prompt = {});
    QCoro::Task<GeneratedImage> generateSphereImage(std::optional<GenerationPrompt> prompt = {});

    // Picture after picture from one of the stored prompts, each with a new seed of the settings, until it is
    // stopped or one fails. Without a prompt it is the one being edited.
    bool autopilot() const { return m_autopilot; }
    Q_INVOKABLE void startAutopilot(bool is360 = false, const QUuid &prompt = {});
    Q_INVOKABLE void stopAutopilot(); // the picture in work is finished

    // A video through all prompts, with one frame for each keyframe. First in `videos` when it arrives.
    // Without keyframes the settings say how many there are and how each one moves. The camera moves over the
    // starting image, unless that isn't kept: then each frame starts from the film's next one.
    QCoro::Task<GeneratedVideo::Micro> generateVideo(bool is360, QList<KeyframeSettings> keyframes = {},
                                                     bool keepInitialImage = true);
    // While a video is rendered: its newest frame, and a film of those that are finished.
    const QImage &currentFrame() const { return m_currentFrame; }
    const QUrl &currentRenderURL() const { return m_currentRenderURL; }

    // Larger pictures, in the same order. They come back as they are where no upscaler is installed.
    bool canUpscale() const;
    QCoro::Task<QList<QImage>> upscale(QList<QImage> images);

    // Outlines and nearness of what pictures show; see vision_models.h.
    QCoro::Task<QList<QImage>> extractEdges(QList<QImage> images);
    QCoro::Task<QList<QImage>> estimateDepth(QList<QImage> images);

    Q_INVOKABLE static void randomizeSeed() { generation::randomizeSeed(); }
    QSize imageSize() const; // of the chosen model
    // From the pictures made so far; none before the first.
    std::optional<double> averageSecondsPerStep() const;

    ImageLibrary *images() { return &m_images; }
    VideoLibrary *videos() { return &m_videos; }

signals:
    void busyChanged();
    void statusChanged();
    void autopilotChanged();
    void imagesChanged();
    void renderChanged();
    void modelChanged();

private:
    using JobPointer = std::shared_ptr<Job>;

    // Runs `make` as the engine's only work, and tells the job board how it ended.
    template <typename Made, typename Run>
    QCoro::Task<Made> runAlone(Run run, QCoro::Task<Made> (DiffusionEngine::*make)(Run, JobPointer));
    JobPointer begin(generation::Mode mode, bool makes360);
    void end();
    ImageRun imageRun(const std::optional<GenerationPrompt> &prompt) const;
    QCoro::Task<GeneratedImage> makeImage(ImageRun run, JobPointer job);
    QCoro::Task<GeneratedVideo::Micro> makeVideo(VideoRun run, JobPointer job);
    void showFrame(const QImage &frame);
    void showFilm(const QString &film);
    void tellNotUpscaled(const QString &reason);
    // Its folder, which stays as long as it is held.
    QCoro::Task<std::shared_ptr<const FileInUse>> install(PictureModel model, JobPointer job);
    QCoro::Task<> runAutopilot();
    void logStatus();
    // The pictures as `change` makes them, with an entry of their own on the job board.
    template <typename Change>
    QCoro::Task<QList<QImage>> forEach(QList<QImage> images, QString title, QString text, Change change);

    JobBoard &m_jobs;
    HeavyModels &m_models;
    ImageLibrary m_images;
    VideoLibrary m_videos;
    qint64 m_job = 0; // of the current run; 0 without one
    generation::Mode m_mode = generation::Mode::image;
    bool m_makes360 = false;
    bool m_autopilot = false;
    bool m_autopilotIs360 = false;
    QUuid m_autopilotPrompt;
    bool m_autopilotRuns = false;
    QImage m_startImage;
    QImage m_controlImage;
    bool m_controlIsPhoto = false;
    std::shared_ptr<const VideoFrames> m_videoFrames;
    PromptSet m_rootPrompt;
    QImage m_currentFrame;
    QUrl m_currentRenderURL;
    QString m_loggedStatus;
    QThreadPool m_downloads;
};

} // namespace tindrel
