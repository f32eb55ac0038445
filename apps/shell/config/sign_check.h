// Whether the lamps of a sign will show its pictures.
#pragma once

#include <string>
#include <string_view>

#include "apps/shell/config/sign_draft.h"

namespace shell {

// Why a sign would stay dark, or light only in part, if it were stored as it is; for the person to read. Empty for one
// that lights, and for one without a card. `programs` is the folder of the download files.
std::string LightFault(SignDraft sign, std::string_view programs);

}  // namespace shell
