// Times and dates are typed as people write them: "08:30" as well as "0830".
#pragma once

namespace platform {

void TakeTimeKeys();  // in all windows of the program

}  // namespace platform
