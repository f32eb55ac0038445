// The About box of every program: its name and version, the maker, and what a support call asks for.
//
// What it tells about the maker are texts of the machine's settings, below "About": "Address", "Phone", "Legal Notice",
// and the targets of its links, "Sales Mail", "Support Mail" and "Web Page". What is not set is not shown.
#pragma once

#include <string_view>

#include "platform/window/dialog.h"

class CLxCmnDlgAbout : public platform::Dialog {
public:
    // The digits of the version are hexadecimal: 5 and 0x10 make 5.10. `extra` may say "Beta".
    explicit CLxCmnDlgAbout(std::string_view product = "ORVID", int major = 0, int minor = 0,
                            std::string_view extra = {}, QWidget* parent = nullptr);
};

// With the version of the suite.
void ShowAbout(std::string_view product, QWidget* parent);
