// LxRegCopy [VERSION]     carries the settings of the latest earlier version over into those of this one, "V5.0"
#include "setup/old_settings.h"

int main(int count, char** arguments) {
    return setup::LxCopyOldReg(count > 1 ? arguments[1] : "V5.0");
}
