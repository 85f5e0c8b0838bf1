#pragma once

#include "services/diffusion/model_in_use.h"
#include "services/diffusion/video_run.h"

namespace tindrel
{

// Where between two prompts a frame is: the video leads through all of them and back to the first.
struct PromptPosition {
    int from;
    int to;
    float share; // of the second, from 0 to 1
};
PromptPosition promptPosition(int frame, int frameCount, int promptCount);

// From one vector to another along the arc between them, row by row.
compute::Tensor slerp(const compute::Tensor &from, const compute::Tensor &to, float share);

// The camera's whole way from the start to a frame.
KeyframeSettings wayTo(const QList<KeyframeSettings> &keyframes, int frame);

// Makes the frames of a video, in their order. Each starts from the starting image, moved as far as the
// camera has come, from what lies between the pictures of its prompts, or from a film's frame, and is painted
// between the prompts and seeds of its place.
class FrameMaker
{
public:
    FrameMaker(compute::StableDiffusionPipeline &pipeline, const VideoRun &run);
    ~FrameMaker();

    // What the next frame is made from.
    const compute::SampleInput &request() const { return m_request; }
    // No frame when the handler stopped the run.
    std::optional<QImage> next(const compute::ProgressHandler &progress);

private:
    void moveTo(int frame, const QImage &previous);
    QImage startOf(int frame, const QImage &previous) const;
    QImage betweenPictures(int frame) const;
    QImage decoded(const compute::Tensor &latents);
    quint32 seedOf(int prompt) const;
    compute::StableDiffusionPipeline::Prompt promptAt(const PromptPosition &position) const;

    compute::StableDiffusionPipeline &m_pipeline;
    const VideoRun &m_run;
    compute::SampleInput m_request;
    QImage m_startImage;
    QList<QImage> m_controlImages; // one for each control network
    std::vector<compute::StableDiffusionPipeline::Prompt> m_prompts;
    int m_frame = 0;
};

} // namespace tindrel
