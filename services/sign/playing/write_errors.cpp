/*
 * Sorts the outcomes of pictures into runs, so that a lasting error costs the event log at most
 * two entries.
 */
#include "services/sign/playing/write_errors.h"

#include <string>
#include <utility>

#include "services/sign/card/card_control.h"
#include "services/sign/events.h"
#include "services/sign/sign_base.h"

namespace signservice {

void WriteErrors::Add(platform::Error error, const platform::Device& card) {
    if (error == platform::kErrorOperationAborted) return;
    const bool hadTakenOne = std::exchange(m_hasTakenOne, !error);
    if (error == m_error) {
        ++m_count;
        return;
    }
    // A single success may still be about an earlier picture, so the run goes on: after 5, 5, 0
    // nothing changes, and the next 0 reports a count of 2 and ends the fault.
    if (!error && !hadTakenOne) return;
    if (m_error != 0 && m_count > 1) Report(card);
    m_error = error;
    m_count = 1;
    if (m_error != 0)
        Report(card);
    else
        m_sign.Log().EndFault(m_sign.Name(), SignFault::Pictures);
}

void WriteErrors::Report(const platform::Device& card) const {
    m_sign.Log().Report(platform::EventType::Error, kFrameNotWritten,
                        {m_sign.Config().device, m_sign.Name(), std::to_string(m_error), std::to_string(m_count),
                         std::to_string(LastReply(card))});
}

}  // namespace signservice
