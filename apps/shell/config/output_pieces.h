// How a sign is spread over the outputs of its card, and each output over the pieces that the card drives.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "apps/shell/config/sign_draft.h"

namespace shell {

// Whether a person may choose the size of an output, or the others leave no choice.
struct FreeSize {
    bool rows = false, columns = false;
};

// Brings the sizes of all outputs in line with the sign. It is shared out anew, and cut anew, when their number or
// orientation has changed, and where nothing would be left for one.
std::array<FreeSize, kMostOutputs> FitOutputs(SignDraft& sign);

// How many pieces each list of an output may name. A list that may name none holds the whole length of the sign.
struct PieceCounts {
    size_t rows = 0, columns = 0, sections = 0;
};
PieceCounts CountPieces(const SignSettings& sign);

// Steps in which an output is cut into equal pieces.
struct PieceSizes {
    uint32_t section, rows, columns;
    bool operator==(const PieceSizes&) const = default;
};
PieceSizes UsualPieces(const SignSettings& sign);
void CutOutput(OutputDraft& output, const PieceSizes& sizes);

// Has a Mavec card use the simplest protocol that knows as many pieces as the sign needs.
void FitProtocol(SignSettings& sign);

// Cuts the outputs in the usual way, but for those that somebody has cut otherwise: a card shows nothing without
// pieces.
void ProposePieces(SignDraft& sign);

// What was never stored of an output that a person looks at is proposed, too.
void CompletePieces(SignDraft& sign, int index);

// Tells of a sign that was read what is as it would have been proposed.
void FindProposals(SignDraft& sign);

// Of an output's pieces, those that its card knows.
SignOutputSettings PiecesToStore(const SignSettings& sign, SignOutputSettings pieces);
[[nodiscard]] bool StoreOutput(SignDraft& sign, int index);  // if it has changed; false when it can't be written

// What a piece may be: a multiple of the step up to the limit, or the exception.
struct PieceRule {
    uint32_t most;
    uint32_t step;
    uint32_t exception = 0;
};
inline constexpr PieceRule kRowPieces{2048, 8, 7}, kColumnPieces{16384, 16}, kSections{4096, 16};

// What is wrong, for the person to read; empty when nothing is.
std::string PieceFault(uint32_t piece, const PieceRule& rule);
std::string ListFault(std::string_view list, size_t count, const PieceRule& rule);

}  // namespace shell
