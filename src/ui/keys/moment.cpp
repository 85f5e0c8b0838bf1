#include "ui/keys/moment.h"

namespace tindrel
{

qint64 Moment::since(const Moment &earlier) const
{
    const qint64 heardPause = earlier.heard.msecsTo(heard);
    const qint64 toldPause = qint64(told - earlier.told);
    return toldPause > 0 ? std::min(toldPause, heardPause) : heardPause;
}

} // namespace tindrel
