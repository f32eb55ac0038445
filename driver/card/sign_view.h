// What the sign of a virtual card shows, for the other programs of this computer: it hangs nowhere else.
#pragma once

#include <optional>
#include <string_view>

#include "driver/card/virtual_card.h"
#include "platform/time/named.h"

class SignView {
public:
    explicit SignView(std::string_view device);  // "\\.\Mavec_0"

    void Show(const SignPicture& picture);    // by the card alone; waits for nobody
    std::optional<SignPicture> Look() const;  // nothing before the first picture

private:
    struct Shared;
    Shared* Memory() const;

    platform::SharedBlock m_block;
};
