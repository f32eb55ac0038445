// The requests of the framed protocol that capture files have sent to other equipment.
#pragma once

#include <optional>

#include "libs/commands/commands.h"
#include "libs/equipment/rtd_protocol.h"

namespace captureservice {

// Of a valid "OutputEnhancedRtd", without the data that some have. Texts are parts of the command. Nothing when
// parameters are missing, or when a number does not fit its field.
std::optional<RtdRequest> RequestOf(const commands::Command& command);

}  // namespace captureservice
