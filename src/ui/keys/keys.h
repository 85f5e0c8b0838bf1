#pragma once

#include "ui/keys/dead_keys.h"
#include "ui/keys/held_keys.h"
#include "ui/keys/late_questions.h"
#include "ui/keys/letters_in_turn.h"
#include "ui/keys/second_presses.h"

namespace tindrel
{

// What each key and each press passes before any window hears it, from its making to its end. What one of them takes
// reaches neither the next one nor the window. Their order:
//
//   LettersInTurn   puts letters in the order in which they were typed, which all others go by
//   HeldKeys        takes repetitions, which aren't presses: the next two would take them for some
//   LateQuestions   takes what was meant for a text: it has met nothing that a second press could be for
//   SecondPresses   takes what was meant for something that is gone
//   DeadKeys        makes letters of what is left
class Keys : public QObject
{
public:
    Keys();

protected:
    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    LettersInTurn m_lettersInTurn;
    HeldKeys m_heldKeys;
    LateQuestions m_lateQuestions;
    SecondPresses m_secondPresses;
    DeadKeys m_deadKeys;
};

} // namespace tindrel
