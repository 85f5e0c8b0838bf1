/*
 * Clears the state of a loading, and lets load() emit wanted() only when an answer is needed.
 */
#include "services/loading.h"

namespace tindrel
{

void Loading::reset()
{
    m_latest.cancel();
    m_active = false;
    m_ready = false;
    m_offline = false;
    m_error.clear();
    // Comes last, since a listener may call load() from here and needs the cleared state.
    emit changed();
}

void Loading::load()
{
    if (!m_active && (!m_ready || !m_error.isEmpty()))
        emit wanted();
}

} // namespace tindrel
