/*
 * Looks for the first reason why a sign would not light as it should on its card. LightFault takes
 * the draft by value, so it can settle the colour and propose pieces without touching the
 * caller's. It asks in turn about other signs on the same outputs, the limits of a Mavec card, the
 * download file and the pieces of each output, and returns the first text that is not empty.
 */
#include "apps/shell/config/sign_check.h"

#include <numeric>

#include "apps/shell/config/download_files.h"
#include "apps/shell/config/output_pieces.h"
#include "common/bulb_layout.h"
#include "driver/card/card_driver.h"
#include "platform/base/text.h"

namespace shell {

using platform::Format;

namespace {

std::string MavecFault(const SignSettings& sign) {
    // Reads the number behind the last underscore, such as 7 in Mavec_7. Without an underscore,
    // npos + 1 wraps to 0 and the whole name is read.
    const int card = platform::LeadingInt(sign.device.substr(sign.device.rfind('_') + 1));
    if (card >= kMaxCards) return Format("Signs light only on the first %d Mavec cards.", kMaxCards);
    if (BulbBytes(sign.rows, sign.columns, sign.color) > kMostFrameBytes)
        return "The pictures of this sign are too large for its card.";
    return {};
}

// The card would show only one of them there.
std::string SharedFault(const SignDraft& sign) {
    const std::vector<std::string> devices = DevicesOf(sign.settings);
    for (const auto& [name, settings] : LocalSigns()) {
        // The stored form of the edited sign would otherwise clash with its own draft.
        if (platform::EqualNoCase(name, sign.name)) continue;
        for (const std::string& theirs : DevicesOf(settings))
            for (const std::string& device : devices)
                if (platform::EqualNoCase(device, theirs))
                    return Format("The sign \"%s\" is on that output of the card, too.", name.c_str());
    }
    return {};
}

std::string PiecesFault(const SignDraft& sign, size_t index) {
    const OutputDraft& output = sign.outputs.at(index);
    if (sign.settings.dodeType == 3 && output.pieces == SignOutputSettings()) return {};  // the size says enough
    const SignOutputSettings pieces = PiecesToStore(sign.settings, output.pieces);
    const auto sum = [](const auto& list) { return std::accumulate(list.begin(), list.end(), 0u); };
    // The card would take a single one for a row of them.
    const bool isAbreast = sign.settings.dodeType != 3 && CountPieces(sign.settings).columns;
    if (isAbreast && pieces.columnList[1] == 0) return "This EPLD download file is not valid for the sign type.";
    const uint32_t rows = sum(pieces.rowList), columns = sum(pieces.columnList);
    const uint32_t sections = pieces.sections ? sum(*pieces.sections) : 0;
    // Sections may be absent, but if there are any they must add up to the columns, as 240 + 240 +
    // 224 do for 704.
    if (rows == output.rows && columns == output.columns && (sections == 0 || sections == columns)) return {};
    return Format("The pieces of Output%zu do not make up its part of the sign, which has %u rows and %u columns.",
                  index + 1, output.rows, output.columns);
}

}  // namespace

std::string LightFault(SignDraft sign, std::string_view programs) {
    const CardMake make = MakeOf(sign.settings.device);
    if (make == CardMake::None) return {};
    if (const std::string fault = SharedFault(sign); !fault.empty()) return fault;
    // A new sign may still have the colour -1, which must be settled before MavecFault reckons the
    // size of a picture with it.
    sign.settings.color = ToSignColor(sign.settings.color);
    if (make == CardMake::Mavec)
        if (const std::string fault = MavecFault(sign.settings); !fault.empty()) return fault;
    const std::string fault = ComesWithCard(sign.settings) ? "" : DownloadFileFault(sign.settings, programs);
    if (!fault.empty()) return fault;
    // Pieces that nobody has changed must follow the sign's present size before they are compared
    // with it.
    ProposePieces(sign);
    for (size_t i = 0; i < sign.settings.outputCount; ++i)
        if (const std::string wrong = PiecesFault(sign, i); !wrong.empty()) return wrong;
    return {};
}

}  // namespace shell
