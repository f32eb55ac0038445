// The window of the test program, which plays the equipment that sends live data to signs.
#pragma once

#include "platform/window/document_window.h"

namespace rtdtest {

class CMainFrame : public platform::SingleDocumentWindow {
public:
    CMainFrame();
};

}  // namespace rtdtest
