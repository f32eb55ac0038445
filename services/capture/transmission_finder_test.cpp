#include "services/capture/transmission_finder.h"

#include "services/capture/capture_testing.h"

namespace captureservice {

namespace {

constexpr int kStart = CLxFileCRtdSync::kStart, kEnd = CLxFileCRtdSync::kEnd, kOffset = CLxFileCRtdSync::kOffset;

// "0:abc 1:abc", by the index of each transmission.
std::string Found(const std::vector<CLxFileCRtdTrans>& transmissions, std::string_view bytes, int longest) {
    const CLxFileCRtd file = TestCapture{.transmissions = transmissions, .longest = longest}.File();
    TransmissionFinder finder(file);
    std::string all;
    for (char byte : bytes)
        finder.ProcessByte(byte, [&](int found) {
            all += (all.empty() ? "" : " ") + std::to_string(found) + ':' + std::string(finder.Captured());
        });
    return all;
}

TEST(TransmissionFinder, FollowsTheRulesOfTheFile) {
    const auto from = [](char first) { return Rule(kStart, first, first); };
    const auto to = [](char last) { return Rule(kEnd, last, last); };
    const auto single = [](int type, std::vector<uint16_t> bytes) {
        CLxFileCRtdSync rule = Rule(type, 1, 0);  // an empty range
        rule.m_indivBytes = std::move(bytes);
        return rule;
    };
    CLxFileCRtdTrans disabled = Transmission({from('<'), to('>')});
    disabled.SetEnabled(false);
    const CLxFileCRtdTrans whole = Transmission({from('<'), to('>')});

    const struct {
        const char* what;
        std::vector<CLxFileCRtdTrans> transmissions;
        std::string_view bytes;
        const char* found;
        int longest = 10;
    } cases[] = {
        {"noise around", {whole}, "x><ab>y>", "0:<ab>"},
        {"a start within begins anew", {whole}, "<ab<cd>", "0:<cd>"},
        {"too long", {whole}, "<0123456789><ab>", "0:<ab>"},
        {"as long as may be", {whole}, "<01234567>", "0:<01234567>"},
        {"no length but one byte", {whole, Transmission({from('!'), to('!')})}, "<>!", "1:!", 0},
        {"by length alone", {Transmission({from('<'), Rule(kEnd, 1, 0, 5)})}, "<ab><cd>ef", "0:<cd>e"},
        {"without an end", {Transmission({from('<')})}, "<ab><ab>", ""},
        {"only the first start counts", {Transmission({from('<'), from('['), to('>')})}, "[a><b>", "0:<b>"},
        {"several ends", {Transmission({from('<'), to('>'), to('|')})}, "<a|<b>", "0:<a| 0:<b>"},
        {"several at once", {whole, whole}, "<a>", "0:<a> 1:<a>"},
        {"a disabled one ends it for others", {disabled, Transmission({from('<'), to('|')})}, "<a>b|<c|", "1:<c|"},
        {"a byte in between",
         {Transmission({from('<'), to('>'), Rule(kOffset, 'H', 'H', 1)}),
          Transmission({from('<'), to('>'), Rule(kOffset, 'A', 'Z', 1), Rule(kOffset, '0', '9', 4)})},
         "<H1><G12345><G12a45><h1>",
         "0:<H1> 1:<G12345>"},
        {"single bytes",
         {Transmission({single(kStart, {'<', '[', 0}), single(kEnd, {'>'})})},
         {"[a>\0b>", 6},
         "0:[a> 0:"},
        {"signed ranges", {Transmission({Rule(kStart, -16, -1), to('>')})}, "\xEF>\xF0>", "0:\xF0>"},
        {"unsigned single bytes", {Transmission({single(kStart, {0xF0}), to('>')})}, "\xF0>", ""},
    };
    for (const auto& [what, transmissions, bytes, found, longest] : cases)
        EXPECT_STREQ(Found(transmissions, bytes, longest).c_str(), found) << what;
}

}  // namespace

}  // namespace captureservice
