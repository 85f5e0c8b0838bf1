#include "features/assistant/speech_decoder.h"

#include "core/error.h"

#include <algorithm>
#include <pocketsphinx.h>
#include <vector>

namespace tindrel
{

static constexpr auto models = SPHINX_MODELS "/en-us/";

static QString joined(const QString &before, const QString &words)
{
    return before.isEmpty() || words.isEmpty() ? before + words : before + ' ' + words;
}

void SpeechDecoder::Release::operator()(ps_decoder_s *decoder) const
{
    ps_free(decoder);
}

SpeechDecoder::SpeechDecoder()
{
    const std::string folder = models;
    cmd_ln_t *settings = cmd_ln_init(nullptr, ps_args(), TRUE, "-hmm", (folder + "en-us").c_str(), "-lm",
                                     (folder + "en-us.lm.bin").c_str(), "-dict",
                                     (folder + "cmudict-en-us.dict").c_str(), "-logfn", "/dev/null", nullptr);
    if (settings)
        m_decoder.reset(ps_init(settings));
    cmd_ln_free_r(settings);
    if (!m_decoder || ps_start_utt(m_decoder.get()) < 0)
        throw Error("The speech model is missing. It belongs to the package pocketsphinx-en-us.");
}

QString SpeechDecoder::hear(std::span<const float> samples)
{
    std::vector<int16> sound(samples.size());
    std::ranges::transform(samples, sound.begin(),
                           [](float sample) { return int16(std::clamp(sample, -1.0F, 1.0F) * 32767); });
    ps_process_raw(m_decoder.get(), sound.data(), sound.size(), FALSE, FALSE);
    const bool wasSpeaking = std::exchange(m_isSpeaking, ps_get_in_speech(m_decoder.get()) != 0);
    if (wasSpeaking && !m_isSpeaking) {
        endUtterance();
        ps_start_utt(m_decoder.get());
    }
    return withCurrentWords();
}

QString SpeechDecoder::finish()
{
    endUtterance();
    return m_finalWords;
}

void SpeechDecoder::endUtterance()
{
    ps_end_utt(m_decoder.get());
    m_finalWords = withCurrentWords();
}

QString SpeechDecoder::withCurrentWords() const
{
    return joined(m_finalWords, QString::fromUtf8(ps_get_hyp(m_decoder.get(), nullptr)));
}

} // namespace tindrel
