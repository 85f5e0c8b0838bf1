/*
 * Compares results of the game and puts its status into words.
 */
#include "records/game.h"

#include <algorithm>

namespace tindrel
{

bool GameState::Winner::operator==(const Winner &other) const
{
    // Order doesn't matter, but repeated entries must occur equally often on both sides.
    return std::ranges::is_permutation(_0, other._0);
}

QString displayText(const GameState::Status &status)
{
    const auto *winner = std::get_if<GameState::Winner>(&status);
    if (!winner) {
        // Indexed by the position in the Status variant, so both orders must agree: Failed is 4,
        // and the empty text holds place 3 for Winner.
        constexpr const char *texts[] = {"Starting", "In Progress", "Voting", "", "Error Occurred"};
        return texts[status.index()];
    }
    using Entry = std::pair<UserGeneratedImage, qint64>;
    // On a tie the first wins: votes of 2, 5 and 5 choose the second entry.
    const auto best = std::ranges::max_element(winner->_0, {}, &Entry::second);
    const QString name = best == winner->_0.end() ? QString() : best->first.user.username.value_or(QString());
    return name + " is the winner!";
}

} // namespace tindrel
