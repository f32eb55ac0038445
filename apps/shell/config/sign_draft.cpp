/*
 * Reads a sign and its outputs from the registry into a draft, and brings settings that depend on
 * each other into line. The Fit functions change the settings in place after one of them was
 * chosen. FitDevice and FitOrientation both end in FitOutputCount, so the count, the first output
 * and the orientation agree whichever of them changed.
 */
#include "apps/shell/config/sign_draft.h"

#include <algorithm>
#include <numeric>

#include "apps/shell/config/output_pieces.h"
#include "common/bulb_layout.h"
#include "libs/commondlg/files/sign_folders.h"
#include "libs/datafile/registry.h"

namespace shell {

SignDraft ReadSign(std::string_view name) {
    SignDraft sign{.name = std::string(name),
                   .settings = {.rows = 0, .columns = 0, .color = kNoColorYet, .pixelTech = kNoPixelsYet}};
    CLxRegistry::GetSignConfig(name, sign.settings);
    sign.stored = sign.settings;
    // Must be asked before FitSize, which raises 0 rows to kLeastRows and would make a new sign
    // look like a stored one.
    sign.isNew = sign.settings.rows == 0;
    sign.settings.dodeType = std::clamp(sign.settings.dodeType, 1u, 3u);
    FitSize(sign.settings);
    for (int number = 1; OutputDraft & output : sign.outputs) {
        CLxRegistry::GetSignOutput(name, number++, output.pieces);
        const auto sum = [](const auto& list) { return std::accumulate(list.begin(), list.end(), 0u); };
        output.rows = sum(output.pieces.rowList);
        output.columns = sum(output.pieces.columnList);
        output.stored = output.pieces;
    }
    if (sign.isNew) return sign;
    sign.layout = {sign.settings.outputCount, sign.settings.orientation};
    FindProposals(sign);
    return sign;
}

void FitSize(SignSettings& sign) {
    // The limit comes before the cast, since a number such as 0xFFFFFFFF would turn negative as an
    // int.
    sign.rows = std::max(NearestRows(static_cast<int>(std::min(sign.rows, kMaxRows))), kLeastRows);
    sign.columns = std::max(NearestColumns(static_cast<int>(std::min(sign.columns, kMaxColumns))), kLeastColumns);
}

void FitDevice(SignSettings& sign) {
    switch (MakeOf(sign.device)) {
        case CardMake::Sepra:
            sign.outputCount = 0;
            sign.firstOutput = 1;
            sign.dodeType = 1;
            break;
        case CardMake::Mavec:
            sign.outputCount = sign.firstOutput = 1;
            break;
        case CardMake::Tolan:
            sign.outputCount = std::max(sign.outputCount, 1u);
            // Channels count from 0 and outputs from 1, so Tolan0_2 starts at output 3, and
            // FitOutputCount then cuts a count of 4 to 2.
            sign.firstOutput = static_cast<uint32_t>(ChannelOf(sign.device)) + 1;
            sign.dodeType = 3;
            break;
        case CardMake::None:
            break;
    }
    FitOutputCount(sign);
}

void FitColor(SignSettings& sign) {
    sign.pixelTech = FittingPixels(sign.color, ToPixelTech(sign.pixelTech));
    if (sign.color >= LX_QUAD16M) sign.dodeType = 3;
}

void FitOutputCount(SignSettings& sign) {
    if (sign.firstOutput + sign.outputCount > kMostOutputs + 1) sign.outputCount = kMostOutputs + 1 - sign.firstOutput;
    const bool isQuad = sign.orientation == LX_OUTPUTS_QUAD;
    // Quad needs all four outputs, and a single output or none has nothing to arrange, so both
    // cases fall back to vertical.
    if (sign.outputCount <= 1 || (isQuad && sign.outputCount != kMostOutputs)) sign.orientation = LX_OUTPUTS_VERTICAL;
}

void FitOrientation(SignSettings& sign) {
    // The count is raised first, or FitOutputCount would turn a quad of fewer outputs back into a
    // vertical layout.
    if (sign.orientation == LX_OUTPUTS_QUAD) sign.outputCount = kMostOutputs;
    FitOutputCount(sign);
}

bool HasProtocol(const SignSettings& sign, uint32_t dodeType) {
    switch (MakeOf(sign.device)) {
        case CardMake::Sepra:
            return dodeType == 1;
        case CardMake::Mavec:
            return true;
        case CardMake::Tolan:
            return dodeType == 3;
        case CardMake::None:
            break;
    }
    return false;
}

}  // namespace shell
