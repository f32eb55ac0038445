/*
 * Converts a list of files to sequences in two stages that run side by side. Convert starts
 * threads that claim files by counter: MakeFiles opens a source and builds its frames in memory,
 * then sets the file's isMade event, on which FinishFiles waits before it adds sound and saves. A
 * second event, turn, passes from file to file in list order and guards questions, messages, the
 * shared still sequence and the replacing of files. The destinations are named in the constructor,
 * and the frames are counted before any worker begins. Cancelling makes the workers run through
 * the remaining files without work, so that nobody is left waiting for an event.
 */
#include "apps/converter/engine/convert_engine.h"

#include <algorithm>
#include <map>
#include <set>
#include <thread>
#include <utility>

#include "apps/converter/engine/shown_source.h"
#include "apps/converter/engine/source_files.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/registry.h"
#include "libs/import/import_run.h"
#include "libs/import/import_sound.h"
#include "libs/olderfile/lw_converter.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"
#include "platform/time/named.h"
#include "platform/time/thread.h"

namespace converter {

using namespace platform;

namespace {

constexpr int kLookForCancel = 100;                             // milliseconds
constexpr int kPatience = 3'600'000;                            // with another conversion
constexpr uint32_t kPhotographTime = 3 * kFrameTicksPerSecond;  // that each stays

unsigned Processors() {
    // hardware_concurrency may return 0 when the number is unknown. At least 1 is needed here, or
    // no thread would make frames.
    return std::max(1u, std::thread::hardware_concurrency());
}

void PlaceFrame(const ImportRun::Frame& made, LooseFrame& loose) {
    auto& frame = loose.Begin<CLxGphFrame>();
    std::ranges::copy(made.bulbs, frame.BulbData());
    frame.GphHdr()->holdTime = made.holdTime ? made.holdTime : kPhotographTime;
}

// For a unit at the first output that plays the file.
bool AddWavTxdFrame(CLxSequenceFile& sequence, std::string_view path) {
    tag_LX_TXD_FRM record{};
    // The record starts as zeros, and a path that would fill the field entirely is refused, so a
    // zero always follows the text.
    if (path.size() >= sizeof record.data) return false;
    const int number = sequence.AddFrame(FourCC("txd "), -1);
    auto* frame = number < 0 ? nullptr : dynamic_cast<CLxTxdFrame*>(sequence.Frame(number));
    if (!frame) return false;
    // Store writes the whole record over the one in the sequence, so the frame part that is
    // already there has to be copied into it first.
    record.frame = frame->TxdFrame()->frame;
    SetFieldText(record.description, path);
    record.protocol = 1;
    record.byteCount = static_cast<uint16_t>(path.size());
    std::ranges::copy(path, record.data);
    Store(frame->TxdFrame(), record);
    return true;
}

}  // namespace

// The maker thread fills in the results before it sets isMade, and the finisher reads them after
// waiting for it, so they need no lock. The exceptions are status, which m_lock guards, and done,
// which is atomic because progress is read at any time.
struct CConvertEngine::File {
    std::string source;
    std::string destination;
    FileKind kind = FileKind::Picture;
    bool isStill = false;  // one of those that become a sequence together

    // What was made of it.
    CLxSequenceFile sequence = {};
    ImportRun::Frame still = {};
    // Stays false for a file that was refused, failed or was broken off; Finish then leaves the
    // destination alone.
    bool isToSave = false;  // the sequence
    bool isFilm = false;
    std::string warning = {};
    std::string problem = {};
    Event isMade = Event();

    // Waited for several times by its own file, and also by the maker of a later one, so it must
    // stay set once it is set.
    Event turn = Event();
    // Make may ask before the work and Save looks again before replacing; this keeps the second
    // look from asking again.
    bool mayReplace = false;  // the person has said so
    bool hasPassed = false;   // the turn

    // A picture counts as one step, and so does a file that can't be opened or is of no known
    // kind.
    int total = 1;  // frames
    std::atomic<int> done = 0;
    std::string status = {};
};

CConvertEngine::CConvertEngine(ConvertOrder order, AskOverwrite askOverwrite)
    : m_order(std::move(order)), m_askOverwrite(std::move(askOverwrite)), m_mostBegun(4 * Processors()) {
    for (const std::string& name : m_order.files) {
        // The elements hold atomics and can't be moved; a deque builds them in place and leaves
        // them where they are.
        File& file = m_files.emplace_back();
        file.source = Join(m_order.sourceFolder, name);
        file.kind = GetFileKind(name);
        file.isStill = m_order.settings.joinsStills && file.kind == FileKind::Picture;
    }
    NameSequences();
}

CConvertEngine::~CConvertEngine() = default;

std::vector<std::string> CConvertEngine::PassedOver() const {
    std::vector<std::string> names;
    for (const File& file : m_files)
        if (file.kind == FileKind::Unknown && !HasEnded()) names.emplace_back(FileName(file.source));
    return names;
}

// "logo.SQX" of "logo.png", but "logo.png.SQX" where "logo.jpg" is converted, too. Older sequences are included by
// their names, and keep them. No two are the same: one would wait for the other's turn, which waits for its file.
void CConvertEngine::NameSequences() {
    // Files are grouped by the name they would get, regardless of case. Stills and unknown files
    // take no part and keep an empty destination.
    std::map<std::string, std::vector<File*>, LessNoCase> sharing;
    for (File& file : m_files)
        if (!file.isStill && file.kind != FileKind::Unknown)
            sharing[SequenceName(FileName(file.source))].push_back(&file);
    std::set<std::string, LessNoCase> taken;
    for (const auto& [shared, files] : sharing) {
        for (File* file : files) {
            std::string name(FileName(file->source));
            if (files.size() > 1 && file->kind != FileKind::OlderSequence) name += ".";
            // Underscores go in front until the name is free. With "a.png", "a.jpg" and
            // "a.png.jpg", the last takes "a.png.SQX" first, so "a.png" becomes "_a.png.SQX".
            for (name = SequenceName(name); !taken.insert(name).second;) name.insert(0, "_");
            file->destination = Join(m_order.destination, name);
        }
    }
}

// --- Many files

void CConvertEngine::Convert() {
    if (m_files.empty()) return;
    // Two conversions into one folder could wait for each other's files without end. One that has a single file at a
    // time may go on beside another, whose person has perhaps gone home before he answered a question.
    NamedLock folder("LXCONVRT " + Upper(m_order.destination));
    // m_mostBegun is at least 4 at first, so the lock is tried. An attended conversion waits until
    // it gets the lock or is cancelled; an unattended one gives up after 36,000 rounds of 100 ms.
    for (int waited = 0; m_mostBegun > 1 && !folder.LockFor(kLookForCancel); waited += kLookForCancel) {
        SetStatus(m_files.front(), "Another conversion into this folder goes on...");
        if (HasEnded()) return;
        // This ends the loop without the lock. From here on, 1 also means that the lock isn't
        // held, which the unlock at the end relies on.
        if (m_order.isUnattended && waited >= kPatience) m_mostBegun = 1;
    }
    SetStatus(m_files.front(), "");

    for (const std::string& copy : CLxRiffFile::FindTmpLxFiles())
        std::ignore = Delete(copy);  // of programs that were killed
    CountSteps();
    // Starts the chain: each later turn is set by the file before it, so without this all workers
    // would block.
    m_files.front().turn.Set();
    {
        // The block ends the threads before the still sequence is closed, which they add pictures
        // to.
        std::vector<Thread> threads;
        for (size_t i = 0; i < Processors(); ++i) threads.emplace_back("Make", [this] { MakeFiles(); });
        // A finisher may block until its file has the turn, so there is one for each file that may
        // be begun. With 8 processors, 8 threads make frames and up to 32 files are written or
        // wait.
        for (size_t i = 0; i < m_mostBegun; ++i) threads.emplace_back("Finish", [this] { FinishFiles(); });
    }
    CloseStillSequence();
    if (m_mostBegun > 1) folder.unlock();
}

void CConvertEngine::CountSteps() {
    const uint32_t mostPerSecond = MaxFrameRateOf(m_order.sign);
    FileWorker reader;
    for (File& file : m_files) {
        if (file.kind == FileKind::Film || file.kind == FileKind::OlderSequence) {
            // Opened only to count, and let go at the end of the step; Make opens the file again.
            // When it fails, the total stays 1 and Make reports the problem.
            const Opened opened = OpenSource(file, reader);
            if (const auto& film = opened.source) {
                // Both ends count: pictures 1 to 10 are 10. The sign's highest frame rate then
                // decides how many frames they become.
                const uint32_t pictures = film->Last() - FirstOf(*film) + 1;
                file.total = static_cast<int>(film->Frames(pictures, mostPerSecond).Count());
            } else if (opened.older) {
                file.total = opened.older->GetNFrames();
            }
        }
        m_total += file.total;
    }
}

// When all has ended, the rest of the files goes the same way, untouched.
void CConvertEngine::MakeFiles() {
    FileWorker reader;
    // The increment claims an index for one thread alone. The counter runs past the end, once for
    // each thread that finds nothing left.
    for (size_t index; (index = m_nextToMake++) < m_files.size();) {
        // Keeps frames of too many files from piling up in memory. With m_mostBegun at 8, file 8
        // waits for the turn of file 1, which comes when file 0 is done. With 1, each file waits
        // for its own turn.
        if (index >= m_mostBegun) m_files[index - m_mostBegun + 1].turn.Wait();
        if (!HasEnded()) Make(m_files[index], reader);
        // Set even when nothing was made, or the finisher of this file would wait forever.
        m_files[index].isMade.Set();
    }
}

void CConvertEngine::FinishFiles() {
    for (size_t index; (index = m_nextToFinish++) < m_files.size();) {
        File& file = m_files[index];
        file.isMade.Wait();
        if (!HasEnded()) Finish(file);
        // The turn comes before the message, so problems are told in the order of the files. When
        // all has ended by then, the problem is not told.
        if (!file.problem.empty() && TakeTurn(file)) {
            m_hasFailed = true;
            if (!AskContinue(file)) m_isStopped = true;
        }
        file.sequence.Close();
        // Does nothing when Save has passed the turn already. For all other files, this is what
        // lets the next one go on.
        PassTurn(file);
    }
}

bool CConvertEngine::TakeTurn(File& file) {
    // Waiting doesn't use the turn up, so a file may call this before each message. The check
    // comes after the wait because an earlier file may have been answered with "No" meanwhile.
    file.turn.Wait();
    return !HasEnded();
}

void CConvertEngine::PassTurn(File& file) {
    // A file that had nothing to tell still waits here; otherwise m_turn would run ahead of files
    // that aren't done.
    file.turn.Wait();
    if (std::exchange(file.hasPassed, true)) return;
    // Counts the frames that were never made, or takes back those beyond the estimate, so that the
    // sum reaches m_total. With a total of 100 and 60 done, 40 are added; with 1 and 3, 2 are
    // taken off.
    m_done += file.total - file.done;
    const size_t next = ++m_turn;
    if (next < m_files.size()) m_files[next].turn.Set();
}

bool CConvertEngine::MayReplace(File& file) {
    return MayReplace(file.destination, file.mayReplace);
}

bool CConvertEngine::MayReplace(const std::string& path, bool& isAllowed) {
    // To be called with the turn, or when no worker is left, since it may ask. Nothing is asked
    // when there is no file to lose.
    if (isAllowed || m_overwritesAll || !Exists(path)) return true;
    const std::string name(FileName(path));
    const OverwriteAnswer answer = m_askOverwrite("The file \"" + name + "\" already exists. Overwrite?");
    // "Yes" for all ends the questions, "No" for all ends the conversion, and a plain "No" leaves
    // out this file only.
    isAllowed = answer.isYes;
    m_overwritesAll = answer.isYes && answer.forAll;
    if (!answer.isYes && answer.forAll) m_isStopped = true;
    return answer.isYes;
}

bool CConvertEngine::AskContinue(const File& file) {
    return SaysYes(std::string(Trim(file.problem)) + "\n\nAn error was encountered converting file \"" +
                       std::string(FileName(file.source)) + "\".\nDo you wish to continue with conversion?",
                   "", PromptIcon::Warning);
}

CConvertEngine::Progress CConvertEngine::GetProgress() {
    // Asks for a picture: ShowFrame copies the next frame only after somebody has looked, so
    // unwatched frames cost no copy.
    m_isWatched = true;
    Progress progress;
    progress.allDone = m_done;
    progress.allTotal = m_total;
    const size_t turn = m_turn;
    const std::lock_guard guard(m_lock);
    // Taken out, so each frame is handed over once and the next call gets null unless another was
    // made.
    progress.bulbs = std::exchange(m_bulbs, nullptr);
    if (turn < m_files.size()) {
        const File& file = m_files[turn];
        progress.file = file.source;
        progress.status = file.status;
        progress.done = file.done;
        progress.total = file.total;
    } else {
        // All files are done; 1 of 1 shows as complete.
        progress.done = progress.total = 1;
    }
    return progress;
}

void CConvertEngine::ShowFrame(const std::vector<std::byte>& bulbs) {
    if (!m_isWatched.exchange(false)) return;
    // The copy is made before the lock is taken, so that a reader of the progress waits only for
    // the pointer.
    auto shown = std::make_shared<const std::vector<std::byte>>(bulbs);
    const std::lock_guard guard(m_lock);
    m_bulbs = std::move(shown);
}

void CConvertEngine::SetStatus(File& file, std::string status) {
    const std::lock_guard guard(m_lock);
    file.status = std::move(status);
}

// --- Making frames

// Nobody who has cancelled waits for a share.
CConvertEngine::Opened CConvertEngine::OpenSource(const File& file, FileWorker& reader) const {
    // The work may outlast this call when a share hangs and all has ended. It therefore shares the
    // result and has its own copies of path and kind, and refers to nothing on this stack or in
    // the file.
    const auto opened = std::make_shared<Opened>();
    reader.Do(file.source, [opened, path = file.source, kind = file.kind] {
        std::string& problem = opened->problem;
        if (kind == FileKind::OlderSequence) {
            auto older = std::make_shared<CLwSeq>();
            const Error error = older->Open(path);
            error ? void(problem = path + "\n" + ErrorText(error)) : void(opened->older = std::move(older));
            return;
        }
        opened->source = ImportSource::Open(path, problem);
        if (!opened->source) problem.resize(problem.rfind('\n'));  // the advice to select another one
    });
    // Looks for an end between short waits. The empty result has no problem text, so breaking off
    // isn't reported as a failure.
    while (!reader.Await(kFolderMoment))
        if (HasEnded()) return {};
    return *opened;
}

void CConvertEngine::Make(File& file, FileWorker& reader) {
    if (file.kind == FileKind::Unknown) return;
    // Asked before the work, so a "No" costs no conversion. A file with nothing in its way is made
    // without waiting for its turn.
    const bool mustAsk = !m_overwritesAll && !file.isStill && Exists(file.destination);
    if (mustAsk && !(TakeTurn(file) && MayReplace(file))) return;
    file.kind == FileKind::OlderSequence ? MakeOfLwSequence(file, reader) : MakeOfPictures(file, reader);
}

CaptureSettings CConvertEngine::SettingsFor(const ImportSource& source) const {
    CaptureSettings settings = m_order.settings.capture;
    const SignSize& sign = m_order.sign;
    settings.area = AreaFor(m_order.settings, {source.Size().width, source.Size().height,
                                               static_cast<int>(sign.columns), static_cast<int>(sign.rows)});
    return settings;
}

void CConvertEngine::MakeOfPictures(File& file, FileWorker& reader) {
    const Opened opened = OpenSource(file, reader);
    const std::shared_ptr<ImportSource>& source = opened.source;
    if (!source) {
        file.problem = opened.problem;
        return;
    }
    // With nobody to read the warning and decide, the file is not converted and the warning
    // becomes its problem.
    if (m_order.isUnattended && !source->Warning().empty()) {
        file.problem = file.source + "\n" + source->Warning();
        return;
    }
    ImportRun run(source, FirstOf(*source), source->Last(), m_order.sign, SettingsFor(*source),
                  [this] { return !HasEnded(); });
    // A picture gives one frame, number 0. It is kept until the turn comes, because the shared
    // sequence takes the pictures in order.
    if (file.isStill) {
        file.still = run.Make(0);
        return;
    }
    if (!CreateDestination(file, file.sequence)) return;
    file.isFilm = source->IsFilm();
    file.warning = source->Warning();
    uint32_t next = 0;
    file.isToSave = AddFrames(file, file.sequence, [&]() -> FrameBatch::Work {
        if (next == run.Count()) return {};
        // The index is copied into each piece of work, since next has moved on by the time it
        // runs. The rest is referred to, and lives until AddFrames returns.
        return [&, index = next++](LooseFrame& frame) {
            const ImportRun::Frame made = run.Make(index);
            if (made.isLost) return frame.Fail(file.source + "\ncan no longer be read.");
            ShowFrame(made.bulbs);
            PlaceFrame(made, frame);
        };
    });
    // Overrules AddFrames: a source that went away meanwhile must not leave a sequence that looks
    // whole.
    if (source->HasVanished()) file.isToSave = false;
}

void CConvertEngine::MakeOfLwSequence(File& file, FileWorker& reader) {
    const Opened opened = OpenSource(file, reader);
    if (!opened.older) {
        file.problem = opened.problem;
        return;
    }
    CLwSeq& older = *opened.older;
    if (!CreateDestination(file, file.sequence)) return;
    CLwSeqConverter converter(older, file.sequence);
    // An older sequence without frames becomes an empty new one. Otherwise its frames are
    // converted from number 1 to the last.
    file.isToSave =
        older.GetNFrames() == 0 ||
        AddFrames(file, file.sequence,
                  converter.ConvertLwFrames(1, older.GetNFrames(), PlacementFor(older.GetSeqStats(), m_order.sign)));
    // Read only after the frames have been converted, as the converter works while AddFrames runs.
    file.warning = converter.Warning();
}

bool CConvertEngine::CreateDestination(File& file, CLxSequenceFile& sequence) const {
    const SignSize& sign = m_order.sign;
    // Rows come before columns here, but after them in the call to AreaFor; both are plain
    // numbers, so a swap would go unnoticed by the compiler.
    if (!sequence.OpenCreate(file.destination, static_cast<uint16_t>(sign.rows), static_cast<uint16_t>(sign.columns),
                             sign.color,
                             CLxFiles::PixelTechFor(sign.color, CLxFiles(file.destination).GetPixelTech()))) {
        file.problem = "Unable to Open Orvid Sequence " + file.destination + "!\n" + sequence.GetPtrToErrorString();
        return false;
    }
    sequence.RiffHdr()->compression = LX_COMPRESS_LOSSLESS;
    return true;
}

// False when they are not worth saving: the disk has no room, or nobody wants them any more.
bool CConvertEngine::AddFrames(File& file, CLxSequenceFile& sequence, const FrameBatch::Source& frames) {
    FrameBatch batch(sequence);
    batch.Make(frames, [&](int made) {
        // made is the count so far, not an increase. When it goes from 10 to 15, the exchange
        // returns 10 and the sum grows by 5.
        m_done += made - file.done.exchange(made);
        return !HasEnded();
    });
    if (!batch.IsCancelled() && !batch.Reason().empty()) file.problem = "Could not add frame!\n" + batch.Reason();
    batch.Insert(-1);
    // A frame that failed for another reason leaves a problem but may still give true: the
    // sequence is then saved, and the problem is told afterwards.
    return !batch.IsCancelled() && !sequence.GetLastFileError();
}

// --- What a person notices

void CConvertEngine::Finish(File& file) {
    // Stills come first, because isToSave is never set for them. Sound comes before saving,
    // because its TXD frame goes into the sequence. The turn is taken only where there is
    // something to tell or ask, so a quiet file is written while earlier ones go on.
    if (file.isStill) return AddStill(file);
    if (!file.isToSave) return;
    if (!file.warning.empty() && TakeTurn(file)) Ask({file.source + "\n" + file.warning, "", PromptIcon::Warning});
    if (file.isFilm && m_order.settings.savesAudio && TakeTurn(file)) SaveAudio(file);
    Save(file);
}

void CConvertEngine::SaveAudio(File& file) {
    const ConvertSettings& settings = m_order.settings;
    const std::string_view name = FileName(file.source);
    // Without a folder for sound, "Clip.AVI" gives "clip.wav" beside the sequence.
    const std::string path = Join(settings.wavFolder.empty() ? FolderOf(file.destination) : settings.wavFolder,
                                  Lower(name.substr(0, name.size() - ExtensionOf(name).size())) + ".wav");
    // Kept apart from the file's own mayReplace: a "Yes" for the sound is no "Yes" for the
    // sequence.
    bool isAllowed = false;
    if (!MayReplace(path, isAllowed)) return;
    const SoundResult result = SaveFilmSound(file.source, path, [&](int percent) {
        SetStatus(file, Format("Saving audio: %02d%% complete.", percent));
        return !HasEnded();
    });
    if (result == SoundResult::Cancelled) return;
    // Failed sound is told at once and doesn't become the file's problem, so the sequence is still
    // saved and counted.
    if (result != SoundResult::Saved)
        Ask({file.source + "\n" + SoundProblem(result, settings.addsTxd), "", PromptIcon::Error});
    else if (settings.addsTxd && !AddWavTxdFrame(file.sequence, path))
        Ask({file.source + "\nAn error has occured. The TXD frame cannot be added.", "", PromptIcon::Error});
}

void CConvertEngine::Save(File& file) {
    SetStatus(file, "Saving Sequence File...");
    // Only the replacing needs the turn; a large sequence can be written before that. A refusal
    // returns the abort error, which is left out below so that it isn't reported as a failure.
    file.sequence.SetMoment([&](const std::function<Error()>& replace) -> Error {
        if (!TakeTurn(file) || !MayReplace(file)) return kErrorOperationAborted;
        // If this file has just replaced the one that the stills were allowed to overwrite, that
        // permission no longer holds, and CloseStillSequence asks anew.
        const Error error = replace();
        // The person was asked about another file.
        if (!error && m_stills && EqualNoCase(m_stills->destination, file.destination)) m_stills->mayReplace = false;
        // With a problem, the file isn't counted as converted and keeps the turn, so FinishFiles
        // can tell it before the next file goes on.
        if (error || !file.problem.empty()) return error;
        ++m_converted;
        PassTurn(file);  // the rest is up to the disk
        return 0;
    });
    if (!file.sequence.Update() && file.sequence.GetLastFileError() != kErrorOperationAborted)
        file.problem = file.destination + "\n" + file.sequence.GetPtrToErrorString();
}

// --- All pictures in one sequence

void CConvertEngine::AddStill(File& file) {
    // The turn is taken before the still sequence is touched: it guards m_stills and
    // m_stillSequence, which have no lock, and gives the pictures their order.
    if (!file.problem.empty() || !TakeTurn(file) || !OpenStillSequence()) return;
    ShowFrame(file.still.bulbs);
    bool isAsked = false;
    AddFrames(file, m_stillSequence, [&]() -> FrameBatch::Work {
        if (std::exchange(isAsked, true)) return {};
        return [&](LooseFrame& frame) { PlaceFrame(file.still, frame); };
    });
    // Frees the bulbs now; the File itself stays until the engine goes.
    file.still = {};
    m_converted += file.problem.empty();
}

// False when the person wants to keep what is there: then no picture is converted.
bool CConvertEngine::OpenStillSequence() {
    // The first picture decides for all. After a "No" m_stills remains but nothing is open, so
    // later pictures get false without another question.
    if (m_stills) return m_stillSequence.IsOpen();
    m_stills = std::make_unique<File>();
    m_stills->destination = Join(m_order.destination, StillSequenceName(m_order.settings.stillName));
    if (!MayReplace(*m_stills)) return false;
    if (CreateDestination(*m_stills, m_stillSequence)) return true;
    Ask({"Could not open Orvid sequence " + m_stills->destination + "!\n" + m_stillSequence.GetPtrToErrorString(),
         "Error", PromptIcon::Warning});
    m_isStopped = true;
    return false;
}

void CConvertEngine::CloseStillSequence() {
    // Whether all has ended isn't looked at, so pictures added before a cancel are still saved.
    // Without frames nothing is written, and a file already there stays.
    if (!m_stillSequence.IsOpen() || m_stillSequence.FrameCount() == 0) return;
    // A film may have made a sequence of that name.
    if (MayReplace(*m_stills) && !m_stillSequence.Update()) {
        m_hasFailed = true;
        Ask({m_stills->destination + "\n" + m_stillSequence.GetPtrToErrorString(), "Error", PromptIcon::Warning});
    }
    m_stillSequence.Close();
}

// --- Without a window

namespace {

// A copy may have its size long before its bytes, and the clock of its share may be hours off.
SourceFolder FindFilesAtRest(const std::string& folder, std::string& moving) {
    constexpr int kRest = 3000;  // milliseconds
    constexpr int64_t kLongAgo = 24 * 3600 * kTicksPerSecond;
    SourceFolder found = FindSourceFiles(folder);
    // Also true for times in the future, as from a clock that is ahead. One such file is enough to
    // have the whole folder looked at twice.
    const auto isLate = [since = FileTimeNow() - kLongAgo](const SourceFile& file) { return file.writeTime > since; };
    if (std::ranges::none_of(found.files, isLate)) return found;

    Sleep(kRest);
    std::map<std::string, SourceFile> now;
    for (const SourceFile& file : FindSourceFiles(folder).files) now[file.name] = file;
    std::erase_if(found.files, [&](const SourceFile& file) {
        // A file that has gone meanwhile gives an empty entry here, which differs from the first
        // look, so it is left out as moving.
        const SourceFile& later = now[file.name];
        const bool isMoving = later.size != file.size || later.writeTime != file.writeTime;
        if (isMoving) moving += "\n" + file.name;
        return isMoving;
    });
    return found;
}

}  // namespace

bool ConvertFolder(const std::string& folder, const std::string& destination) {
    const auto sign = GetSignFromFolder(destination);
    if (!sign) {
        Ask({kNoSignFolder, "", PromptIcon::Error});
        return false;
    }
    std::ignore = MakeFolder(destination);  // or the first file tells that there is none
    // What is left out now is converted the next time. A sequence that is there stays as it is.
    ConvertOrder order{folder, {}, destination, *sign, {}, true};
    std::string moving;
    const SourceFolder found = FindFilesAtRest(folder, moving);
    // An error is told but doesn't end it: what was found is still converted, and the result is
    // false.
    if (found.error) TellFailure(folder, found.error);
    for (const SourceFile& file : found.files)
        if (GetFileKind(file.name) != FileKind::Unknown) order.files.push_back(file.name);
    std::string foreign;
    for (const std::string& name : found.foreign) foreign += "\n" + FromUtf8(name);
    if (!foreign.empty()) Ask({kForeignNames + foreign, "", PromptIcon::Warning});
    if (!moving.empty())
        Ask({"These files are still being written. Convert them later:" + moving, "", PromptIcon::Warning});

    size_t there = 0;
    // Being asked means that a sequence exists. The default answer is a plain "No", which leaves
    // out that file alone. The questions come one at a time, so a plain counter will do.
    CConvertEngine engine(order, [&](const std::string&) {
        ++there;
        return CConvertEngine::OverwriteAnswer();
    });
    engine.Convert();
    const bool isAll = !found.error && foreign.empty() && moving.empty();
    // When all 5 of 5 files have sequences, nothing is converted and IsComplete is false, yet the
    // folder is done. The same goes for an empty one, with 0 of 0.
    return isAll && (there == order.files.size() || engine.IsComplete());
}

}  // namespace converter
