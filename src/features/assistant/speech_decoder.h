#pragma once

#include <QString>
#include <memory>
#include <span>

struct ps_decoder_s;

namespace tindrel
{

// Turns speech into words, on this machine. Each pause ends an utterance, whose words are final from then on.
// Loading it takes half a second and 110 MB; throws an Error when the speech model is missing.
class SpeechDecoder
{
public:
    static constexpr int sampleRate = 16000;

    SpeechDecoder();

    // All that was said so far, with the newest words as they are understood at the moment.
    QString hear(std::span<const float> samples);
    QString finish(); // nothing more will be said

private:
    struct Release {
        void operator()(ps_decoder_s *decoder) const;
    };

    QString withCurrentWords() const;
    void endUtterance();

    std::unique_ptr<ps_decoder_s, Release> m_decoder;
    QString m_finalWords;
    bool m_isSpeaking = false;
};

} // namespace tindrel
