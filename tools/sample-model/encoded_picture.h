#pragma once

#include "album.h"
#include "program_writer.h"

// What the encoder tells the Unet about a picture. Noise drowns the colours of its latents, so they are
// written a second time into the direction that shows no colour, and so strongly that every step can read
// them. A few cells there are left to the Unet, which notes in its first step how much it is going to change.
namespace tindrel
{

class EncodedPicture
{
public:
    using Value = ProgramWriter::Value;

    // Latents of the colours [1, 3, height, width], at the Unet's scale.
    static Value latents(ProgramWriter &program, const Value &colours, const LatentSpace &space);

    // Reads latents [1, 4, height, width] without their noise: x / α.
    EncodedPicture(ProgramWriter &program, const Value &latents, const LatentSpace &space);

    const Value &colours() const { return m_colours; } // [1, 3, height, width]
    const Value &isThere() const { return m_isThere; } // for each cell, 0 or 1

    // How much is to change, 0 … 1: `now`, or what an earlier step has noted.
    Value change(const Value &now) const;
    // The same latents, with the picture's own code where there is one, and a note of the change.
    Value withChange(const Value &latents, const Value &change) const;
    // The same latents as those of a drawing look that carry `mark`.
    Value withMark(const Value &latents, const Value &mark) const;

private:
    Value replaced(const Value &latents, const Value &hidden) const;

    ProgramWriter &m_program;
    Value m_direction; // [1, 4, 1, 1]
    Value m_hidden;    // what the latents have in it
    Value m_scale;
    Value m_parts;
    Value m_colours;
    Value m_isThere;
};

} // namespace tindrel
