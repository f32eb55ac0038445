/*
 * Works out which program file a controller card needs for a sign, how large one section of the
 * sign may be, and what is wrong with a chosen file. The make of the card decides first, then for
 * Mavec cards the DODE type: type 3 names tell colours and planes, the others tell how the sign is
 * cut. Cut does the arithmetic that the section size, the proposed name and the fault check share,
 * so they agree with each other. ComesWithCard compares the sign's file with the proposal, and
 * InstallDownloadFile writes nothing unless that matches.
 */
#include "apps/shell/config/download_files.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "apps/shell/config/cards.h"
#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "driver/card/virtual_cards.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

namespace shell {

using platform::Format;

namespace {

constexpr uint32_t kSectionPixels = 32768;  // that a card keeps of a section, in all planes

constexpr char kNotForSign[] = "This EPLD download file is not valid for the sign type.";
constexpr char kTooLarge[] = "This sign is too large for the DODE1 or DODE2 sign protocol.";

uint32_t Planes(const SignSettings& sign) {
    // At least 1, because the section sizes are divided by it.
    return std::max(PlanesOf(sign.color), 1u);
}

std::string_view ColorsOf(const SignSettings& sign) {
    switch (KindOf(sign.color)) {
        case BulbKind::Quad:
            return "QUAD";
        case BulbKind::RGB:
            return "RGB";
        case BulbKind::Tri:
            return "RG";
        default:
            return "MONO";
    }
}

bool IsMavec(const SignSettings& sign) {
    return MakeOf(sign.device) == CardMake::Mavec;
}

// A name that begins with how the sign is cut into sections: 'C' for columns or 'R' for rows, and how many.
struct Cut {
    char kind;
    uint32_t size;

    // In whole blocks, as cards count them.
    SectionSize Section(uint32_t planes) const {
        // The pixels are shared among the planes: C256 with 1 plane leaves 32768 / 256 = 128 rows,
        // with 4 planes 32. A size of 0, from a name without a number, gives an empty section
        // instead of a division by zero.
        const uint32_t other = size ? kSectionPixels / size / planes : 0;
        const auto [rows, columns] = kind == 'C' ? SectionSize{other, size} : SectionSize{size, other};
        // Rounds down to multiples of 8 rows and 16 columns, which can end at 0: C256 with 24
        // planes leaves 5 rows, so none. ProposeDownloadFile tests for that.
        return {rows / 8 * 8, columns / 16 * 16};
    }
    // A card puts eight sections side by side, or one below another.
    bool Covers(const SignSettings& sign) const {
        const auto [rows, columns] = Section(Planes(sign));
        // For C256 with 1 plane, sections of 128 rows by 256 columns cover a sign of up to 1024
        // rows and 256 columns.
        return kind == 'C' ? rows * 8 >= sign.rows && columns >= sign.columns
                           : rows >= sign.rows && columns * 8 >= sign.columns;
    }
};

std::optional<Cut> CutOf(std::string_view name) {
    const char kind = name.empty() ? '\0' : platform::UpperChar(name[0]);
    if (kind != 'C' && kind != 'R') return std::nullopt;
    // A negative number becomes 0, as it would turn into a huge size when made unsigned.
    return Cut{kind, static_cast<uint32_t>(std::max(platform::LeadingInt(name.substr(1)), 0))};
}

// Picks the cut by width first. Eight sections of C256 hold 1024 rows divided by the planes and
// eight of C128 twice that, hence the limit of 1024 for narrow signs. A sign of 80 columns, 32
// rows and 1 plane gets C256; one of 96 columns, 256 rows and 8 planes comes to 2048 and gets
// C128. One of 300 columns gets C512. The result need not cover the sign, so callers check it.
Cut BestCut(const SignSettings& sign) {
    const uint32_t planes = Planes(sign);
    if (sign.columns > 1024) return {'R', 128 / planes};
    if (sign.columns > 128) return {'C', sign.columns > 512 ? 1024u : sign.columns > 256 ? 512u : 256u};
    return {'C', sign.rows * planes > 1024 ? 128u : 256u};
}

// The number behind the first `letter` after the name's start.
std::optional<uint32_t> NumberAfter(std::string_view name, char letter) {
    // The search skips the first character, which tells the cut or begins the colours.
    const size_t at = name.find(letter, 1);
    if (at == name.npos) return std::nullopt;
    // A doubled letter counts once: in RGBB16O24a.mav the first B belongs to the colours, and the
    // number behind the second is 16.
    const size_t number = at + (name.substr(at + 1).starts_with(letter) ? 2 : 1);
    return static_cast<uint32_t>(platform::LeadingInt(name.substr(number)));
}

}  // namespace

SectionSize SectionOf(const SignSettings& sign) {
    switch (MakeOf(sign.device)) {
        case CardMake::Sepra:
            return {64 / Planes(sign), 256};
        case CardMake::Tolan:
            return {64, 256};
        case CardMake::None:
            // The defaults of SectionSize, 2048 rows by 16384 columns.
            return {};
        case CardMake::Mavec:
            break;
    }
    // The sign's own file decides when its name begins with C or R; otherwise the cut that would
    // be proposed does.
    if (sign.dodeType != 3) return CutOf(sign.epldFile).value_or(BestCut(sign)).Section(Planes(sign));
    switch (KindOf(sign.color)) {
        case BulbKind::Quad:
            return {128, 64};
        case BulbKind::RGB:
            return {64, 256};
        default:
            return {128, 128};
    }
}

ProposedFile ProposeDownloadFile(const SignSettings& sign) {
    const CardMake make = MakeOf(sign.device);
    const bool isRgb = KindOf(sign.color) == BulbKind::RGB;
    if (make == CardMake::Tolan) return {isRgb ? "RGB.tol" : "", {}};
    if (make != CardMake::Mavec) return {};
    const uint32_t planes = Planes(sign);
    if (sign.dodeType == 3) {
        // RGB signs with other than 24 planes get this extra part: 16 packed planes give
        // RGBB16O24a.mav, 24 unpacked ones RGBP24a.mav.
        const char* servesAll = isRgb && planes != 24 ? "O24" : "";
        const char letter = IsPacked(sign.color) ? 'B' : 'P';
        return {std::string(ColorsOf(sign)) + Format("%c%u%sa.mav", letter, planes, servesAll), {}};
    }
    const Cut cut = BestCut(sign);
    const SectionSize section = cut.Section(planes);
    // Covers alone does not show that a section holds a whole block, so its least size is tested
    // too.
    if (!cut.Covers(sign) || section.rows < 8 || section.columns < 16) return {{}, kTooLarge};
    return {Format("%c%uP%ua.mav", cut.kind, cut.size, planes), {}};
}

std::vector<std::string> DownloadFiles(const SignSettings& sign, std::string_view folder) {
    std::vector<std::string> names;
    const auto add = [&](const std::string& pattern) {
        std::vector<std::string> found;
        CLxFiles::FindFiles(found, platform::Join(folder, pattern), false);
        names.insert(names.end(), found.begin(), found.end());
    };
    if (MakeOf(sign.device) == CardMake::Tolan) {
        add("RGB*.TOL");
    } else if (!IsMavec(sign)) {
        return {};
    } else if (sign.dodeType != 3) {
        for (char cut : {'C', 'R'}) add(Format("%c*P%u*.MAV", cut, Planes(sign)));
        // The pattern that begins with R also finds names such as RGBP24c.mav, which tell colours
        // and not a cut.
        std::erase_if(names, [](const std::string& name) { return platform::StartsWithNoCase(name, "RG"); });
    } else if (KindOf(sign.color) == BulbKind::Mono || !IsKnown(sign.color)) {
        add("*.MAV");
    } else {
        add(std::string(ColorsOf(sign)) + Format("%c%u*.MAV", IsPacked(sign.color) ? 'B' : 'P', Planes(sign)));
    }
    return names;
}

std::string DownloadFileFault(const SignSettings& sign, std::string_view folder) {
    if (sign.epldFile.empty()) {
        // A sign too large for any proposal is told so first. Otherwise an empty name is a fault
        // for Mavec cards alone.
        const std::string fault = ProposeDownloadFile(sign).fault;
        return fault.empty() && IsMavec(sign) ? "Without an EPLD download file the sign stays dark." : fault;
    }
    const std::string name = platform::Upper(sign.epldFile);
    const auto has = [&](std::string_view part) { return name.find(part) != name.npos; };
    if (IsMavec(sign)) {
        // NumberAfter gives nothing when the letter is missing; an empty optional differs from any
        // number, so such a name is refused here as well.
        if (NumberAfter(name, IsPacked(sign.color) ? 'B' : 'P') != Planes(sign))
            return "The number of pages in the download file name is not valid for the sign type.";
        const bool namesColors = has("QUAD") || has("RG") || has("MONO");
        // "RG" is also found in "RGB", so a two-colour sign must refuse the longer one by itself.
        const bool isRight = sign.dodeType != 3
                                 ? !namesColors && CutOf(name)
                                 : has(ColorsOf(sign)) && (KindOf(sign.color) != BulbKind::Tri || !has("RGB"));
        if (!isRight) return "The EPLD download file name prefix is not valid for the sign type.";
        // CutOf has a value here, because isRight demanded one for these types.
        if (sign.dodeType != 3 && !CutOf(name)->Covers(sign)) return kNotForSign;
    }
    platform::FileInfo info;
    const bool exists = platform::GetInfo(platform::Join(folder, sign.epldFile), info) == 0 && !info.isFolder;
    return exists ? "" : "The EPLD download file does not exist.";
}

// False for a sign that is too large, whose proposal has an empty name.
bool ComesWithCard(const SignSettings& sign) {
    return IsMavec(sign) && !sign.epldFile.empty() &&
           platform::EqualNoCase(sign.epldFile, ProposeDownloadFile(sign).name);
}

void InstallDownloadFile(const SignSettings& sign, const std::string& folder) {
    if (!ComesWithCard(sign)) return;
    const std::string path = platform::Join(folder, sign.epldFile);
    // CutOf has a value because ComesWithCard held: the name equals a proposed one, which begins
    // with C or R for these types.
    const bool isAbreast = sign.dodeType != 3 && CutOf(sign.epldFile)->kind == 'R';
    const std::string_view program = isAbreast ? kAbreastCardProgram : kVirtualCardProgram;
    std::string found;
    // A file with other contents belongs to someone else and is kept. One that holds
    // kVirtualCardProgram may be replaced when the sign needs kAbreastCardProgram. A file that
    // cannot be read counts as missing.
    const bool isOthers = platform::ReadWhole(path, found) == 0 && found != kVirtualCardProgram;
    if (isOthers || found == program) return;
    std::ignore = platform::MakeFolder(folder);
    std::ignore = platform::WriteWhole(path, program);  // else the sign tells why it stays dark
}

}  // namespace shell
