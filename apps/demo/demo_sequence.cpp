/*
 * Builds the sequence file that the sign plays: five still scenes, then the film picture by
 * picture. WriteDemoSequence opens the file, and AddScenes and AddFilm append to it in that order,
 * both through Add, which copies a picture into a new frame and turns a Show into the frame's
 * effects. The steps are chained, so the first that fails ends the work, and Update runs only
 * after all frames and the compression are set.
 */
#include "apps/demo/demo_sequence.h"

#include <algorithm>

#include "apps/demo/fireworks.h"
#include "apps/demo/scenes.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/sequence_file.h"
#include "libs/transitions/effects.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

namespace demo {

namespace {

// Of data fields.
constexpr uint32_t kTime = 2, kDate = 3;
constexpr uint32_t kHourMinuteSecond = 10, kWeekday = 0, kMonthAndDay = 10;
constexpr uint16_t kSmooth = 1;

// Speeds are in steps a second, as operators choose them.
struct Show {
    int32_t entry = kTransChange;
    uint32_t entrySpeed = 30;
    uint32_t time = 0;  // for which it stays, in ticks
    int32_t hold = 0;
    int32_t exit = kTransChange;
    uint32_t exitSpeed = 30;
};

// TransSpeedToDelay gives the delay as its result and the multiplier through the pointer. The one
// variable serves all three calls, so each multiplier has to be stored before the next call.
void SetEffects(tag_LX_GRP_HDR& header, const Show& show) {
    uint32_t multiplier = 1;
    header.entryEffect = show.entry;
    header.entryDelay = TransSpeedToDelay(show.entrySpeed, &multiplier);
    header.entryMultiplier = static_cast<uint16_t>(multiplier);
    header.holdEffect = show.hold;
    header.holdDelay = TransSpeedToDelay(6, &multiplier);
    header.holdTime = show.time;
    header.exitEffect = show.exit;
    header.exitDelay = TransSpeedToDelay(show.exitSpeed, &multiplier);
    header.exitMultiplier = static_cast<uint16_t>(multiplier);
}

// Lamps of this format lie as the pixels of a picture do.
CLxGphFrame* Add(CLxSequenceFile& file, uint32_t kind, const platform::Bitmap& picture, const Show& show) {
    // The cast gives null for a frame of another type as well as for a null pointer. Callers take
    // null as failure.
    auto* frame = dynamic_cast<CLxGphFrame*>(file.Frame(file.AddFrame(kind, -1)));
    if (!frame) return nullptr;
    SetEffects(*frame->GphHdr(), show);
    // As many bytes are copied as the picture has, so a picture has to be drawn in the size and
    // colour depth for which the file was created.
    std::copy_n(reinterpret_cast<const std::byte*>(picture.Data()), picture.Size(), frame->BulbData());
    return frame;
}

// Live text in a font of its own, over the picture.
void AddField(tag_LX_DATA_HDR& fields, int number, uint32_t kind, uint32_t format, uint16_t row, uint16_t column,
              int height) {
    platform::FontRecord font;
    font.height = -height;
    font.weight = 700;
    std::string_view("Arial").copy(font.face, sizeof font.face);
    fields.fonts[number] = font;

    tag_LX_DATA_FLD& field = fields.fields[number];
    field.kind = kind;
    field.format = format;
    field.row = row;
    field.column = column;
    // Fonts are counted from one here: field 0 uses fonts[0] and stores 1.
    field.font = static_cast<uint16_t>(number + 1);
    field.textColor = platform::Color{255, 255, 255, 255};
    field.overlay = 1;
    field.flags = kSmooth;
}

// The numbers must differ, since each picks both a field and its font. Weekday and date are two
// fields of the same kind side by side on row 43, below the larger time.
void AddClock(tag_LX_DATA_HDR& fields) {
    AddField(fields, 0, kTime, kHourMinuteSecond, 6, 14, 34);
    AddField(fields, 1, kDate, kWeekday, 43, 16, 17);
    AddField(fields, 2, kDate, kMonthAndDay, 43, 56, 17);
}

bool AddScenes(CLxSequenceFile& file) {
    constexpr uint32_t kSecond = kFrameTicksPerSecond;
    // All five pictures are drawn before the first is added. What a scene does not name keeps the
    // default of Show: the coffee comes at 30 steps a second, and each scene leaves by
    // kTransChange.
    const struct {
        uint32_t kind;
        platform::Bitmap picture;
        Show show;
    } scenes[] = {
        {FourCC("grp "), DrawWelcome(), {.entry = kTransFade, .entrySpeed = 240, .time = 4 * kSecond}},
        {FourCC("dat "), DrawSunset(), {.entry = kTransScrollLeft, .entrySpeed = 120, .time = 7 * kSecond}},
        {FourCC("grp "),
         DrawCoffee(),
         {.entry = kTransPageturnBottomRight, .time = 6 * kSecond, .hold = kHoldBijouDblCW}},
        {FourCC("grp "), DrawRoad(), {.entry = kTransSlotMachine, .entrySpeed = 60, .time = 4 * kSecond}},
        {FourCC("grp "), DrawColors(), {.entry = kTransWandDiamondOut, .entrySpeed = 120, .time = 4 * kSecond}},
    };
    return std::ranges::all_of(scenes, [&](const auto& scene) {
        CLxGphFrame* frame = Add(file, scene.kind, scene.picture, scene.show);
        // For a null frame this cast gives null too, so the clock is skipped and the next line
        // reports the failure.
        if (auto* live = dynamic_cast<CLxDataFrame*>(frame)) AddClock(*live->DataHdr());
        return frame != nullptr;
    });
}

bool AddFilm(CLxSequenceFile& file) {
    const std::vector<platform::Bitmap> film = DrawFireworks();
    for (size_t i = 0; i < film.size(); ++i) {
        Show show{.time = kFrameTicksPerSecond / kFilmPicturesPerSecond};
        // Pictures within the film keep the plain change at both ends, so that it runs on without
        // a visible effect. Of 180 pictures, number 0 scrolls in and number 179 fades out.
        if (i == 0) show.entry = kTransScrollUp, show.entrySpeed = 60;
        if (i + 1 == film.size()) show.exit = kTransFade, show.exitSpeed = 240;
        if (!Add(file, FourCC("grp "), film[i], show)) return false;
    }
    return true;
}

// Makes the missing folders from the top down. The recursion ends at a folder that exists, or
// where FolderOf no longer shortens the path. Results are ignored, because a folder that is still
// missing shows when the file is created.
void MakeFolders(std::string_view path) {
    const std::string_view above = platform::FolderOf(path);
    if (above.size() < path.size() && !platform::Exists(above)) MakeFolders(above);
    std::ignore = platform::MakeFolder(path);
}

}  // namespace

// With the data path C:\Mine this is C:\Mine\64x256.RGB16MB.L.Sign\Default.Lib\Demonstration.SQX.
std::string DemoSequencePath(std::string_view dataPath) {
    return CLxFiles().BuildPath(dataPath, kDemoRows, kDemoColumns, kDemoColor, kDemoPixelTech, "Default",
                                "Demonstration", CLxFiles::kSequence);
}

std::string WriteDemoSequence(const std::string& path) {
    MakeFolders(platform::FolderOf(path));
    // A sequence marked read-only could not be overwritten. On the first run there is no file to
    // unmark, so the result does not matter.
    std::ignore = platform::SetReadOnly(path, false);
    CLxSequenceFile file;
    if (file.OpenCreate(path, kDemoRows, kDemoColumns, kDemoColor, kDemoPixelTech) && AddScenes(file) &&
        AddFilm(file)) {
        file.RiffHdr()->compression = LX_COMPRESS_LOSSLESS;
        if (file.Update()) return {};
    }
    // An empty text means success to the caller, so a failure without a text of its own gets a
    // general one.
    return file.GetPtrToErrorString().empty() ? "The sequence cannot be written." : file.GetPtrToErrorString();
}

}  // namespace demo
