// Programs that hold a sign for a while, such as those that calibrate it, and what has to be put right when one of them
// ends without doing so. What other programs do to a sign stays when they end.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace signservice {

struct SignHolder {
    std::string program;
    std::function<bool()> hasEnded;
    bool hasSwitchedFaces = false;  // and nobody else since
    uint8_t corrected = 0;          // the faces whose lamps it was the last to correct, bit 0 is face A
};

class SignHolders {
public:
    // False when it holds the sign already. What it has done stays known.
    bool Add(std::string_view program, std::function<bool()> hasEnded);
    std::optional<SignHolder> Remove(std::string_view program);  // nobody, when it did not hold the sign
    bool Has(std::string_view program) const;
    std::optional<SignHolder> TakeEnded();  // for whom all is to be put right now

    // What any program does.
    void NoteFaces(std::string_view program);
    void NoteCorrections(std::string_view program, uint8_t faces);

private:
    std::vector<SignHolder> m_holders;
};

}  // namespace signservice
