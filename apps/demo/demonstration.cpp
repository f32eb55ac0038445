/*
 * Sets up a virtual sign, runs its service and has it play the sequence while a callback watches.
 * Play does what both public functions share: it takes the lock, writes settings and lamps, starts
 * the service, provides the sequence and passes the end signal to the callback.
 * PictureDemonstration waits in its callback until the first frame is on the lamps, then saves and
 * compares it. WatchDemonstration starts programs and waits for them to end. Lock and service are
 * local objects of Play, so each way out of it gives them back.
 */
#include "apps/demo/demonstration.h"

#include <cstdio>
#include <fstream>
#include <functional>
#include <optional>

#include "apps/demo/demo_sequence.h"
#include "apps/demo/lamps.h"
#include "apps/demo/running_service.h"
#include "apps/demo/scenes.h"
#include "driver/card/virtual_cards.h"
#include "libs/bulbconv/bulbconv.h"
#include "libs/datafile/first_start.h"
#include "libs/datafile/registry.h"
#include "libs/signclient/signclient.h"
#include "platform/base/prompt.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/picture/picture_file.h"
#include "platform/service/other_program.h"
#include "platform/service/service_record.h"
#include "platform/store/settings.h"
#include "platform/time/clock.h"
#include "platform/time/end_signals.h"
#include "platform/time/named.h"

namespace demo {

namespace {

constexpr char kSign[] = "Demonstration";
// The driver settings know this card as "Mavec_0", without the prefix. SetUpSign needs both names
// to agree.
constexpr char kCard[] = "\\\\.\\Mavec_0";
constexpr char kCardProgram[] = "RGBB24a.mav";
constexpr int kPatience = 60'000;  // milliseconds until the picture has to be there

constexpr WeakLamps kWorn[] = {
    {.row = 16, .column = 32, .rows = 8, .columns = 8, .red = 190, .green = 230, .blue = 255},
    {.row = 16, .column = 40, .rows = 16, .columns = 16, .red = 205, .green = 205, .blue = 205},
    {.row = 40, .column = 120, .rows = 8, .columns = 24, .red = 255, .green = 200, .blue = 180},
    {.row = 0, .column = 192, .rows = 64, .columns = 64, .red = 235, .green = 235, .blue = 235},
    {.row = 3, .column = 5},
    {.row = 21, .column = 47},
    {.row = 22, .column = 47},
    {.row = 50, .column = 201, .red = 0, .green = 255, .blue = 255},
    {.row = 63, .column = 255},
};

// Gives false in every case, so that a caller can report and fail in one expression.
bool Fail(const std::string& why) {
    platform::Ask({why, "Orvid", platform::PromptIcon::Error});
    return false;
}

// --- The computer

// A sign on the first card, which goes on with its sequence when the service was restarted. What else is set stays as
// the user left it.
bool SetUpSign() {
    SignPlaySettings play{.playsAfterPowerFailure = true};
    if (!CLxRegistry::GetAdvSignConfig(kSign, play)) std::ignore = CLxRegistry::SetAdvSignConfig(kSign, play);
    std::ignore = platform::MakeFolder("C:\\Orvid");
    // WriteWhole gives something other than zero when it fails, hence the return without a
    // negation.
    for (const char* program : {kCardProgram, "C256P1a.mav"})  // the other one is for signs that name none
        if (platform::WriteWhole(platform::Join("C:\\Orvid", program), kVirtualCardProgram)) return false;
    return MakeSuiteFolders() && CLxRegistry::SetDriverConfig("Mavec_0", {.board = 1}) &&
           CLxRegistry::SetSignConfig(kSign, {.rows = kDemoRows,
                                              .columns = kDemoColumns,
                                              .color = kDemoColor,
                                              .pixelTech = kDemoPixelTech,
                                              .device = kCard,
                                              .epldFile = kCardProgram,
                                              .dodeType = 3});
}

platform::ServiceEntry SignServiceEntry() {
    // The service program is looked for beside this executable, whatever the working directory is.
    // read_symlink throws when the link cannot be read.
    const auto programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    return {"LxSign", "Orvid Sign", programs / "LXSS", {}, true};
}

// --- The sign

// Whether the service has made the first frame's picture and lets it stay.
bool HoldsFirstFrame() {
    using namespace signclient;
    OutBytes sequence(300), header(80);
    Long frame = 0, mode, passes, frames, kind, state = 0;
    constexpr Long kHeld = 2;
    // Both calls give 0 on success, and frames count from 1. A call that fails counts as "not
    // yet", so the caller simply asks again.
    return lxssGetFrameStatus(kSign, sequence, frame, mode, passes, frames, kind) == 0 && frame == 1 &&
           lxssGetEffectStatus(kSign, state, header) == 0 && state == kHeld;
}

// What the card shows then. The service makes pictures up to a third of a second before they are due.
std::optional<SignPicture> AwaitFirstFrame(platform::Event& cancelled) {
    // Half a second is more than the service's lead, so a frame held for that long has reached the
    // lamps.
    constexpr int64_t kAhead = platform::kTicksPerSecond / 2;
    const SignView sign(kCard);
    const int64_t end = platform::Ticks() + kPatience * platform::kTicksPerMillisecond;
    // While the frame is not held, heldSince lies at the end of the waiting time, which makes the
    // difference above kAhead impossible. The first look that finds it held moves heldSince to
    // now, and std::min keeps that moment. Held from 1000 ms on, the picture is returned at the
    // first look after 1500 ms. Wait both paces the loop at 20 ms and ends it when the user
    // cancels.
    for (int64_t heldSince = end; platform::Ticks() < end && !cancelled.Wait(20);) {
        const bool isOnLamps = platform::Ticks() - heldSince > kAhead;
        // The picture is taken before the service is asked. If the frame is still held afterwards,
        // it was held while the picture was taken; the other way round, the next frame could slip
        // in between.
        std::optional<SignPicture> shown = sign.Look();
        if (!HoldsFirstFrame())
            heldSince = end;
        else if (isOnLamps)
            return shown;
        else
            heldSince = std::min(heldSince, platform::Ticks());
    }
    // Stands for a timeout and for a cancelled wait alike. The caller tells them apart by the
    // event.
    return std::nullopt;
}

platform::Bitmap ToPicture(const SignPicture& shown) {
    platform::Bitmap picture(static_cast<int>(shown.columns), static_cast<int>(shown.rows),
                             static_cast<int>(CalcBulbDIBSize(shown.rows, shown.columns, shown.colour).bits));
    // Writes into the bitmap made above, whose depth comes from CalcBulbDIBSize so that it suits
    // the sign's colour format.
    Bulb2DIB(shown.bulbs.data(), shown.bulbs.size(), shown.rows, shown.columns, shown.colour, picture.Info(),
             picture.Data(), picture.Size());
    return picture;
}

bool Save(const platform::Bitmap& picture, const std::filesystem::path& path) {
    std::ofstream file(path, std::ios::binary);
    file << platform::WritePng(picture);
    // Without the flush, an error in writing the last bytes would show only in the destructor,
    // where it is lost. A file that did not open fails here too.
    return file.flush().good();
}

// The monitor follows the sign that was selected last. Its lamps are large enough to be told apart, and the launcher
// opens above it, unless the user has chosen otherwise.
void SetUpWindows() {
    CLxRegistry::SetSignControlCurrent(".", kSign);
    const platform::ProgramSettings shell("LXSHELL"), monitor("Orvid Monitor Program");
    const char launcher[] = "Dialogs\\Orvid Shell", place[] = "WindowPos";
    if (shell.GetText(launcher, place).empty()) shell.SetText(launcher, place, "0,1,-1,-1,-1,-1,20,0,420,260");
    const std::string section = std::string("Local/") + kSign;
    // A stored zoom is not negative, so -1 stands for none. Once there is one, the grid is left
    // alone as well, since both are set together on the first run.
    if (monitor.GetNumber(section, "ButtonZoomSetting", -1) >= 0) return;
    monitor.SetNumber(section, "ButtonZoomSetting", 5);
    monitor.SetText("Preferences", "Grid", "TRUE");
}

enum class Sequence { DrawnAnew, AsTheUserLeftIt };

// Has the sign play the sequence as long as `watch` takes, which gets the event that the user sets to end it.
bool Play(Sequence which, Lamps lamps, const std::function<bool(platform::Event&)>& watch) {
    // A computer that is in use has signs of its own.
    setenv("ORVID_ROOT", platform::PersonalFolder("orvid-demonstration").c_str(), false);
    platform::EndSignals signals;
    // Declared before the service and therefore released after it has stopped: a second
    // demonstration cannot begin while this one is still closing down.
    platform::NamedLock only("Orvid demonstration");
    // Does not wait, so that a second run is refused at once. The guard below adopts the lock that
    // is already held.
    if (!only.try_lock()) return Fail("The demonstration runs already.");
    const std::unique_lock guard(only, std::adopt_lock);

    // setenv keeps an ORVID_ROOT that was set before, so the root can still be a shared one. This
    // has to be known before SetUpSign writes to it.
    if (platform::IsRootShared())
        return Fail("The signs of this computer are in use. Choose another folder for the demonstration.");
    if (!SetUpSign()) return Fail("The settings of the sign cannot be written.");
    // New lamps are set too, as an empty list, so that the sign does not depend on which kind an
    // earlier run chose.
    SetWeakLamps(0, lamps == Lamps::Worn ? std::span(kWorn) : std::span<const WeakLamps>());
    const RunningService service(SignServiceEntry());
    if (!service.Runs()) return Fail("The sign service does not start.");

    std::string dataPath;
    CLxRegistry::GetDataPath(dataPath);
    const std::string sequence = DemoSequencePath(dataPath);
    // A user's changes to the sequence survive when it is watched. For the picture it is drawn
    // anew, because the lamps are compared with DrawWelcome.
    if (which == Sequence::DrawnAnew || !platform::Exists(sequence))
        if (const std::string why = WriteDemoSequence(sequence); !why.empty()) return Fail(why);

    // Both calls give 0 on success. The second is made only when the first has connected.
    if (signclient::lxssConnectSign(".") || signclient::lxssPlaySequence(kSign, sequence, LX_PLAY_CONTINUOUS, 0))
        return Fail("The sign service does not play the sequence.");
    // The result is kept so that the connection ends first, while the service still runs.
    const bool result = watch(signals.Came());
    signclient::lxssDisconnectSign();
    return result;
}

}  // namespace

int WrongLamps(const platform::Bitmap& shown, const platform::Bitmap& drawn) {
    if (shown.Width() != drawn.Width() || shown.Height() != drawn.Height()) return drawn.Width() * drawn.Height();
    int wrong = 0;
    // Each comparison adds 0 or 1, so the sum is the number of lamps that differ.
    for (int y = 0; y < drawn.Height(); ++y)
        for (int x = 0; x < drawn.Width(); ++x) wrong += shown.ColorAt(x, y) != drawn.ColorAt(x, y);
    return wrong;
}

bool PictureDemonstration(const std::filesystem::path& pictureFile) {
    return Play(Sequence::DrawnAnew, Lamps::New, [&](platform::Event& cancelled) {
        const auto shown = AwaitFirstFrame(cancelled);
        // Comes before the test for a picture, which is missing after a cancelled wait as well and
        // would give the wrong reason.
        if (cancelled.IsSet()) return Fail("The demonstration was ended.");
        if (!shown) return Fail("The sign does not show the first frame.");

        const platform::Bitmap picture = ToPicture(*shown);
        // What is saved has the lamps drawn large; what is compared below has one pixel for each
        // lamp. Saving first leaves a file to look at even when lamps are wrong.
        if (!Save(DrawLamps(picture), pictureFile)) return Fail("The picture of the sign cannot be written.");
        const int wrong = WrongLamps(picture, DrawWelcome());
        return wrong == 0 || Fail(platform::Format("%d lamps show something else than was drawn for them.", wrong));
    });
}

bool WatchDemonstration(const std::vector<std::filesystem::path>& programs, Lamps lamps) {
    return Play(Sequence::AsTheUserLeftIt, lamps, [&](platform::Event& cancelled) {
        SetUpWindows();
        std::vector<platform::OtherProgram> windows(programs.size());
        bool isWell = true, isCancelled = false;
        // StartNative gives something other than zero on failure. The remaining programs are still
        // tried, and the loop below ends those that run.
        for (size_t i = 0; i < programs.size(); ++i)
            if (windows[i].StartNative(programs[i])) isWell = Fail(programs[i].string() + " does not start.");
        if (isWell) std::puts("The sign plays. Close the windows or press Ctrl+C to end the demonstration.");
        for (platform::OtherProgram& window : windows) {
            // After a failure, programs that do not run have nothing to end. While all is well,
            // one that has already ended goes on to have its result checked.
            if (!window.Runs() && !isWell) continue;
            // Index 0 is the user's wish to end. After that or a failure, the condition is settled
            // without waiting, so the remaining windows are asked to end at once and their results
            // no longer count. If the first of two programs exits with 1, isWell becomes false,
            // the second is ended without a wait, and the user gets one message.
            isCancelled = isCancelled || !isWell || platform::WaitAny({&cancelled, &window.Ended()}) == 0;
            window.AskToEnd();
            if (window.Result() != 0 && !isCancelled) isWell = Fail("A program ended with an error.");
        }
        return isWell;
    });
}

}  // namespace demo
