/*
 * Shares a sign among the outputs of its card and cuts each output into rows, columns and
 * sections. Sizes come first, because the pieces are cut from them: ProposePieces calls FitOutputs
 * and then cuts only outputs whose `pieces` still equal `proposed`. `stored` is what was last read
 * or written, and PiecesToStore brings pieces into the form in which they are compared with it.
 * The protocol in dodeType decides how many pieces there may be and how large they usually are.
 */
#include "apps/shell/config/output_pieces.h"

#include <algorithm>
#include <span>
#include <utility>

#include "apps/shell/config/download_files.h"
#include "common/bulb_formats.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

using platform::Format;

namespace {

constexpr uint32_t kProposalStep = 16;
constexpr uint32_t kRowStep = 8;
constexpr uint32_t kUsualSection = 304;

// The step must not be 0. A value of 100 with a step of 16 gives 112, and 0 stays 0.
constexpr uint32_t RoundUp(uint32_t value, uint32_t step) {
    return (value + step - 1) / step * step;
}

// The `of`th part of a length, so that the last part gets something, too. Where a sign is too small for that, it
// doesn't.
constexpr uint32_t Share(uint32_t length, uint32_t of, uint32_t leastStep) {
    // The coarsest share is tried first, and one is taken only if the parts before the last leave
    // something over. For 40 rows in 4 parts with a step of 8, the part is 10: 16 fails since 3 *
    // 16 exceeds 40, and rounding down gives 8, which leaves 16 for the last.
    const uint32_t part = (length + of - 1) / of;
    for (const uint32_t share : {RoundUp(part, kProposalStep), RoundUp(part, leastStep), part / leastStep * leastStep})
        if (share && share * (of - 1) < length) return share;
    // Here the last part ends up empty, as with 8 rows in 2 parts of 8. FitOutputs looks for such
    // outputs.
    return leastStep;
}

// What others leave of a length, which may have shrunk since they were chosen.
constexpr uint32_t Rest(uint32_t length, uint32_t others) {
    // The minimum keeps the unsigned difference from wrapping round when the others take more than
    // there is.
    return length - std::min(length, others);
}

// Pieces that are too few for the length are larger.
template <size_t kCount>
std::array<uint32_t, kCount> Cut(uint32_t length, uint32_t piece) {
    std::array<uint32_t, kCount> pieces{};
    // For 600 rows, 32 pieces of 16 cover only 512, so the piece grows from 19 to the next
    // multiple of 16, which is 32.
    if (piece && piece * kCount < length) piece = RoundUp((length + kCount - 1) / kCount, kProposalStep);
    for (uint32_t& next : pieces) {
        // The last piece takes what is left and the rest of the array is 0: 100 cut by 48 gives
        // 48, 48, 4. A piece of 0 puts the whole length into the first entry.
        next = piece ? std::min(piece, length) : length;
        length -= next;
    }
    return pieces;
}

// Sections as equal as possible.
std::array<uint32_t, 16> CutSections(uint32_t columns, uint32_t section) {
    // The section size only sets the number of sections. 640 columns by 304 need 3, so each gets
    // 213 rounded up to 224, which gives 224, 224, 192 instead of 304, 304, 32. Without a size or
    // columns all entries are 0.
    const uint32_t count = section ? (columns + section - 1) / section : 0;
    return count ? Cut<16>(columns, RoundUp(columns / count, kProposalStep)) : std::array<uint32_t, 16>{};
}

bool HasRowSections(const SignSettings& sign) {
    return MakeOf(sign.device) == CardMake::Mavec && sign.dodeType != 3 &&
           platform::StartsWithNoCase(sign.epldFile, "R");
}

// What the person left open is shared out.
std::array<FreeSize, kMostOutputs> ShareOut(SignDraft& sign) {
    const auto [rows, columns] = std::pair(sign.settings.rows, sign.settings.columns);
    const uint32_t count = std::min<uint32_t>(sign.settings.outputCount, kMostOutputs);
    std::array<FreeSize, kMostOutputs> free{};
    if (count <= 1) {
        // A single output always has the size of the sign, whatever was chosen before.
        sign.outputs[0].rows = rows;
        sign.outputs[0].columns = columns;
        return free;
    }
    if (sign.settings.orientation == LX_OUTPUTS_QUAD) {
        auto& [first, second, third, fourth] = sign.outputs;
        // A size of 0 means that it is still open. The first output settles the others: the second
        // has its rows, the third its columns, and the fourth what is left of both. That is why
        // only the first is free.
        if (first.rows == 0) first.rows = Share(rows, 2, kRowStep);
        if (first.columns == 0) first.columns = Share(columns, 2, kProposalStep);
        second.rows = first.rows;
        third.columns = first.columns;
        second.columns = fourth.columns = Rest(columns, first.columns);
        third.rows = fourth.rows = Rest(rows, first.rows);
        free[0] = {true, true};
        return free;
    }
    // One length is that of the sign; the last output gets what the others leave of the other one.
    const bool isVertical = sign.settings.orientation == LX_OUTPUTS_VERTICAL;
    // `left` is what the outputs so far have not taken. Three open outputs side by side on 300
    // columns get 112, 112 and 76. The last one is overwritten even if it had a size, so that the
    // sum fits the sign.
    uint32_t left = isVertical ? rows : columns;
    for (uint32_t i = 0; i < count; ++i) {
        OutputDraft& output = sign.outputs[i];
        (isVertical ? output.columns : output.rows) = isVertical ? columns : rows;
        uint32_t& length = isVertical ? output.rows : output.columns;
        const bool isLast = i + 1 == count;
        if (isLast)
            length = left;
        else if (length == 0)
            length = isVertical ? Share(rows, count, kRowStep) : Share(columns, count, kProposalStep);
        left = Rest(left, length);
        free[i] = {isVertical && !isLast, !isVertical && !isLast};
    }
    return free;
}

// Zero sizes are shared out again, and pieces that equal their proposal are cut again by
// ProposePieces, even where somebody had cut them by hand.
void Forget(std::span<OutputDraft> outputs) {
    for (OutputDraft& output : outputs) {
        output.rows = output.columns = 0;
        output.proposed = output.pieces;
    }
}

}  // namespace

std::array<FreeSize, kMostOutputs> FitOutputs(SignDraft& sign) {
    const OutputLayout layout{sign.settings.outputCount, sign.settings.orientation};
    // The new layout is kept and the previous one compared. On the first call there is none, which
    // counts as no change, so sizes that were read are not lost.
    if (std::exchange(sign.layout, layout).value_or(layout) != layout) Forget(sign.outputs);
    const auto free = ShareOut(sign);
    const auto used = std::span(sign.outputs).first(std::min<size_t>(layout.count, kMostOutputs));
    if (std::ranges::all_of(used, [](const OutputDraft& output) { return output.rows && output.columns; })) return free;
    // Chosen sizes left nothing for some output, so all are dropped and shared out once more. A
    // sign too small for its outputs still has an empty one after that.
    Forget(sign.outputs);
    return ShareOut(sign);
}

// Below protocol 3 only one direction has a list; the 0 of the other means that one piece spans
// the whole sign.
PieceCounts CountPieces(const SignSettings& sign) {
    const size_t few = sign.dodeType == 1 ? 2 : 8;
    if (sign.dodeType == 3) return {32, 64, 16};
    return HasRowSections(sign) ? PieceCounts{.columns = few} : PieceCounts{.rows = few};
}

PieceSizes UsualPieces(const SignSettings& sign) {
    if (sign.dodeType != 3) {
        const SectionSize section = SectionOf(sign);
        return {256, section.rows, section.columns};
    }
    switch (KindOf(sign.color)) {
        case BulbKind::Quad:
        case BulbKind::Mono:
        case BulbKind::None:
            return {256, 32, 64};
        case BulbKind::RGB:
            return {1200, 48, 256};
        default:
            return {304, 16, 64};
    }
}

void CutOutput(OutputDraft& output, const PieceSizes& sizes) {
    output.pieces.sections = CutSections(output.columns, sizes.section);
    output.pieces.rowList = Cut<32>(output.rows, sizes.rows);
    output.pieces.columnList = Cut<64>(output.columns, sizes.columns);
}

void FitProtocol(SignSettings& sign) {
    if (MakeOf(sign.device) != CardMake::Mavec) return;
    if (sign.color >= LX_QUAD16M) {
        sign.dodeType = 3;
        return;
    }
    // The trials run on a copy, because each replaces the download file too; only the protocol is
    // taken over at the end.
    SignSettings fitting = sign;
    const auto suffices = [](uint32_t length, uint32_t piece, size_t count) {
        // A count of 0 stands for one piece over the whole length. Eight pieces of 16 suffice for
        // 128 rows, but not for 136.
        return piece * std::max<size_t>(count, 1) >= length;
    };
    for (fitting.dodeType = 1; fitting.dodeType < 3; ++fitting.dodeType) {
        // The file must be set before the pieces are counted, as its name decides whether rows or
        // columns have the list. If neither 1 nor 2 fits, the loop ends with 3.
        fitting.epldFile = ProposeDownloadFile(fitting).name;
        const PieceSizes sizes = UsualPieces(fitting);
        const PieceCounts counts = CountPieces(fitting);
        if (!fitting.epldFile.empty() && suffices(sign.rows, sizes.rows, counts.rows) &&
            suffices(sign.columns, sizes.columns, counts.columns))
            break;
    }
    sign.dodeType = fitting.dodeType;
}

void ProposePieces(SignDraft& sign) {
    FitOutputs(sign);
    for (uint32_t i = 0; i < sign.settings.outputCount; ++i) {
        OutputDraft& output = sign.outputs[i];
        // An empty `proposed` equals no pieces, so such an output is left alone.
        if (output.pieces != output.proposed) continue;
        CutOutput(output, UsualPieces(sign.settings));
        // If the cut would be stored just as it already is, the stored form is taken, and
        // StoreOutput finds no change.
        if (PiecesToStore(sign.settings, output.pieces) == output.stored) output.pieces = output.stored;
        output.proposed = output.pieces;
    }
}

void CompletePieces(SignDraft& sign, int index) {
    OutputDraft& output = sign.outputs[static_cast<size_t>(index)];
    // Marking empty pieces as proposed makes ProposePieces cut them, so this must come before the
    // call.
    if (output.pieces == SignOutputSettings()) output.proposed = output.pieces;
    ProposePieces(sign);
    // Pieces cut by hand are skipped above and may still lack sections. They get the usual size
    // here, and their other lists stay.
    if (!output.pieces.sections && CountPieces(sign.settings).sections)
        output.pieces.sections = CutSections(output.columns, kUsualSection);
}

void FindProposals(SignDraft& sign) {
    SignSettings usual = sign.settings;
    FitProtocol(usual);
    sign.hasUsualProtocol = usual.dodeType == sign.settings.dodeType;
    for (OutputDraft& output : sign.outputs) {
        // The usual cut is made on a copy, as the pieces that were read must not change. Where it
        // matches what is stored, later changes of the sign may cut the output anew; otherwise, or
        // without a known size, the empty proposal protects it.
        OutputDraft cut = output;
        CutOutput(cut, UsualPieces(sign.settings));
        const bool isUsual = output.rows && PiecesToStore(sign.settings, cut.pieces) == output.stored;
        output.proposed = isUsual ? std::optional(output.stored) : std::nullopt;
    }
}

SignOutputSettings PiecesToStore(const SignSettings& sign, SignOutputSettings pieces) {
    const PieceCounts counts = CountPieces(sign);
    const auto shorten = [](auto& list, size_t count) { std::fill(list.begin() + count, list.end(), 0); };
    if (counts.rows == 0) pieces.rowList = {sign.rows};
    if (counts.columns == 0) pieces.columnList = {sign.columns};
    // At least one entry is kept, since a direction without a list has just got its whole length
    // in the first one.
    shorten(pieces.rowList, std::max<size_t>(counts.rows, 1));
    shorten(pieces.columnList, std::max<size_t>(counts.columns, 1));
    if (pieces.sections) shorten(*pieces.sections, counts.sections);
    return pieces;
}

bool StoreOutput(SignDraft& sign, int index) {
    OutputDraft& output = sign.outputs[static_cast<size_t>(index)];
    if (output.pieces == SignOutputSettings()) return true;
    output.pieces = PiecesToStore(sign.settings, output.pieces);
    if (output.pieces == output.stored) return true;
    // The registry counts outputs from 1. `stored` follows only after the writing succeeded, so a
    // failed one is tried again next time.
    if (!CLxRegistry::SetSignOutput(sign.name, index + 1, output.pieces)) return false;
    output.stored = output.pieces;
    return true;
}

std::string PieceFault(uint32_t piece, const PieceRule& rule) {
    if (piece > rule.most) return Format("Enter a whole number from 0 to %u.", rule.most);
    // 0 passes as a multiple of any step, so a list may hold unused entries. For rows 7 and 24
    // pass, and 20 is refused.
    if (piece == rule.exception || piece % rule.step == 0) return {};
    return Format("The value %u is not on a %u boundary!", piece, rule.step);
}

std::string ListFault(std::string_view list, size_t count, const PieceRule& rule) {
    const auto pieces = platform::Split(list, ", ");
    if (pieces.size() > count) return Format("Enter no more than %zu numbers.", count);
    for (std::string_view piece : pieces) {
        // Digits are tested before the number is read, so that "16x" is refused and not taken for
        // 16.
        if (piece.find_first_not_of("0123456789") != piece.npos) return "Enter numbers with commas between them.";
        if (std::string fault = PieceFault(static_cast<uint32_t>(platform::LeadingInt(piece)), rule); !fault.empty())
            return fault;
    }
    return {};
}

}  // namespace shell
