/*
 * Cleans the text of statistic keys and combines two statistics of the same key by adding or
 * subtracting their values.
 */
#include "records/statistics.h"

#include "core/error.h"

namespace tindrel
{

using Statistic = MonitorStatisticsV2;

static bool isKeyCharacter(QChar character)
{
    const char16_t unit = character.toLower().unicode();
    // The test on the original character is needed because some others become ASCII letters in
    // lower case, as the Kelvin sign becomes "k".
    return (unit >= 'a' && unit <= 'z' && character.unicode() < 128) || unit == '-' || unit == '_';
}

Statistic::Key::Key(const QString &text)
{
    std::copy_if(text.begin(), text.end(), std::back_inserter(rawValue), isKeyCharacter);
}

Statistic::Key::Key(QString rawValue, QString title, qint64 roundingLevel, Position position)
    : rawValue(std::move(rawValue))
    , title(std::move(title))
    , roundingLevel(roundingLevel)
    , position(position)
{
}

static Statistic combined(const Statistic &left, const Statistic &right, double value)
{
    if (left.key != right.key)
        throw Error(QString("A statistic of \"%1\" cannot be combined with one of \"%2\".")
                        .arg(left.key.rawValue, right.key.rawValue));
    // Key, rounding level, position and creation date come from the left; a title or deletion date
    // is taken from the right only where the left has none.
    Statistic result = left;
    result.value = value;
    result.title = left.title ? left.title : right.title;
    // This is the time of combining, so two equal sums made at different moments do not compare
    // equal.
    result.updatedDate = QDateTime::currentDateTimeUtc();
    result.deletedDate = left.deletedDate ? left.deletedDate : right.deletedDate;
    return result;
}

Statistic Statistic::sum(const Statistic &left, const Statistic &right)
{
    return combined(left, right, left.value + right.value);
}

Statistic Statistic::difference(const Statistic &left, const Statistic &right)
{
    return combined(left, right, left.value - right.value);
}

} // namespace tindrel
