// Feeds bytes to signs as a sequence that they play, each for two seconds.
#include <string>

#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;

constexpr char kPath[] = "C:\\x.SQX";

// Signs for the sequences of the corpus.
constexpr TestSign kSigns[] = {{8, 16, LX_MONO1},  {16, 32, LX_TRI3},    {16, 32, LX_QUAD256},
                               {16, 32, LX_RGB64}, {16, 32, LX_RGB32KB}, {16, 32, LX_RGB16MB}};

// Sets up all signs before starting any, then lets a minute pass so that the first input meets
// signs that have settled.
class Computer {
public:
    Computer() {
        const std::string names = "ABCDEF";
        for (size_t i = 0; i < std::size(kSigns); ++i) m_computer.SetSign(names.substr(i, 1), kSigns[i]);
        for (size_t i = 0; i < std::size(kSigns); ++i) m_computer.StartSign(names.substr(i, 1));
        m_computer.Resume();
        platform::Sleep(60'000);
    }

    void Play(std::string_view bytes) {
        if (platform::WriteWhole(kPath, bytes) != 0) std::abort();
        bool isPlayed = false;
        // Every sign is offered the file, even after one has taken it, since each kind of sign may
        // treat it differently.
        for (const auto& sign : m_computer.Service().signs)
            isPlayed |= sign->PlaySequence(kPath, LX_PLAY_CONTINUOUS, 0, Store::No);
        if (!isPlayed) return;
        platform::Sleep(2000);
        // Blanked, and given 100 ms, so that the next input does not begin while this one plays.
        for (const auto& sign : m_computer.Service().signs) sign->BlankSign(Store::No);
        platform::Sleep(100);
    }

private:
    SignComputer m_computer{{.isDriven = true}};
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // Built once and kept for all inputs, so the state of the signs carries over from one to the
    // next.
    static Computer computer;
    computer.Play({reinterpret_cast<const char*>(data), size});
    return 0;
}
