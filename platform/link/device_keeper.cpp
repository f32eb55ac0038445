/*
 * Reopens a lost device at most once per pause; LookNow cuts the pause short.
 */
#include "platform/link/device_keeper.h"

#include <utility>

#include "platform/time/clock.h"

namespace platform {

int64_t DeviceKeeper::Look() {
    if (Ticks() < m_nextLook) return m_nextLook;
    m_nextLook = Ticks() + m_device.pause * kTicksPerMillisecond;
    if (m_isOpen && m_device.isThere()) return m_nextLook;
    Close();
    const Error error = m_device.open();
    m_isOpen = error == 0;
    // A first success tells nothing (m_isMissed false, m_isOpen true); a first failure does, its
    // repeats don't.
    if (std::exchange(m_isMissed, !m_isOpen) == m_isOpen) m_device.tell(error);
    return m_nextLook;
}

bool DeviceKeeper::LookNow() {
    m_nextLook = 0;
    Look();
    return m_isOpen;
}

void DeviceKeeper::Close() {
    if (std::exchange(m_isOpen, false)) m_device.close();
}

}  // namespace platform
