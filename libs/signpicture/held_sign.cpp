#include "libs/signpicture/held_sign.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

#include "common/bulb_formats.h"
#include "common/bulb_layout.h"
#include "common/video_link.h"
#include "libs/facades/sign_service.h"
#include "platform/base/text.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"
#include "platform/time/work.h"

using platform::kTicksPerMillisecond;
using platform::Sleep;
using platform::Ticks;

namespace {

// Milliseconds that a controller card takes.
constexpr int kToGetDark = 500;
constexpr int kBeforeFaces = 200;
constexpr int kToSwitchFaces = 120;

constexpr int kPatience = 5'000;          // until a sign that does not answer counts as silent
constexpr int kBetweenLooks = 1'000;      // at a sign that nobody tells anything
constexpr int kLongestFarewell = 60'000;  // for one that is away

constexpr int32_t kFirstFaces = 0x0F, kAllFaces = 0xFF;

struct Task {
    // Later ones make earlier ones pointless that still wait; see Add.
    enum Kind { Picture, Dimming, Corrections, OwnCorrections, FileOfFace, GoOn, Blank, Face, LetGo };

    Kind kind;
    int32_t value = 0;  // the face, the time to apply corrections, the dimming mode
    int32_t level = 0;
    std::string bytes = {};

    bool MakesPointless(const Task& earlier) const {
        const bool isOfFace = kind == FileOfFace || kind == Face;
        return (earlier.kind == kind && (!isOfFace || earlier.value == value)) ||
               (kind >= GoOn && (earlier.kind == Picture || (earlier.kind >= GoOn && earlier.kind < kind)));
    }
};

// Who lets a sign go and takes it again has to wait until it was left.
std::mutex g_lock;
std::map<std::string, std::weak_ptr<platform::Event>> g_left;  // by service and sign

std::string Text(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}  // namespace

// What the sign is told, and the thread that does it. It outlasts its owner until the sign is left.
class HeldSign::Line {
public:
    Line(std::string_view service, std::string_view sign, Hear hear, Faces faces)
        : m_service(service), m_sign(sign), m_hear(std::move(hear)), m_areFacesOurs(faces == Faces::Switched) {
        const std::string place = platform::Lower(CLxCmnSS::MachineOf(service) + '\n' + m_sign);
        std::lock_guard guard(g_lock);
        m_former = std::exchange(g_left[place], m_left).lock();
    }

    void Add(Task task);
    void LetGo();
    void Run();

private:
    std::optional<Task> Next();
    bool IsTold() {
        std::lock_guard guard(m_lock);
        return m_isTold;
    }
    bool IsLetGo() {
        std::lock_guard guard(m_lock);
        return m_lastCalls.has_value();
    }
    bool IsFaceBeingLeft();
    void Do(Task& task);
    void Look();
    bool IsCovered();
    void BringBack();
    void WatchForSilence();

    void Darken();
    void ShowOwnContent();
    void EndPicture();
    void SwitchFaces(int face);
    void SelectFace(int face);
    void Correct(const Task& task);
    std::string SendCorrections(const std::string& corrections, int face);
    void GiveBack();
    void CorrectByFile(int face);
    void ShowAgain();

    template <class Call>
    bool Succeeds(const Call& call);
    template <class Call>
    std::string Ask(const Call& call);
    bool Connects();
    bool Hold(int32_t isHeld = 1);
    void GoAway(const std::string& failure);
    void Tell(const News& news);

    const std::string m_service;
    const std::string m_sign;

    std::mutex m_hearLock;
    Hear m_hear;

    std::mutex m_lock;
    std::deque<Task> m_tasks;
    bool m_isTold = false;  // anything, if only something that became pointless
    platform::Event m_wake{platform::Event::Auto};
    std::optional<platform::LastCalls> m_lastCalls;  // since it was let go

    std::shared_ptr<platform::Event> m_left = std::make_shared<platform::Event>();
    std::shared_ptr<platform::Event> m_former;  // m_left of the one before

    std::atomic<int64_t> m_askedAt = 0;  // a moment of the clock's counter; 0 while no call is on its way
    std::atomic<bool> m_isSilent = false;
    platform::Event m_end;

    // Of the thread alone.
    CLxCmnSS m_signs;
    bool m_isAway = false;
    bool m_isTouched = false;
    int64_t m_nextLook = 0;
    int64_t m_giveUpAt = platform::kNever;
    int32_t m_changes = 0;  // that the sign counted
    int m_face = 0;
    bool m_areFacesOurs;                // to switch
    std::string m_picture;              // on show, or to be shown again
    int32_t m_source = LX_RAVEX_ORVID;  // that its video unit showed before
    std::optional<Task> m_corrections;  // that the sign was sent
    int m_correctedFace = 0;            // and for which face
    std::map<int, std::string> m_own;   // corrections of faces whose files cannot be set from here
};

// --- What is to be done

// Only one thing of each kind ever waits, but for those of several faces.
void HeldSign::Line::Add(Task task) {
    std::lock_guard guard(m_lock);
    for (size_t i = m_tasks.size(); i-- > 0;) {
        if (task.MakesPointless(m_tasks[i]))
            m_tasks.erase(m_tasks.begin() + static_cast<ptrdiff_t>(i));
        else if (m_tasks[i].kind > Task::Dimming)
            break;
    }
    m_isTold |= task.kind != Task::LetGo;
    m_tasks.push_back(std::move(task));
    m_wake.Set();
}

void HeldSign::Line::LetGo() {
    {
        std::lock_guard guard(m_hearLock);
        m_hear = {};
    }
    {
        std::lock_guard guard(m_lock);
        m_lastCalls.emplace();
    }
    Add({Task::LetGo});
}

std::optional<Task> HeldSign::Line::Next() {
    for (;;) {
        const bool isWatched = m_isTouched || m_isAway;
        if (isWatched && Ticks() >= m_nextLook) Look();
        {
            std::lock_guard guard(m_lock);
            if (!m_isAway && !m_tasks.empty()) {
                Task next = std::move(m_tasks.front());
                m_tasks.pop_front();
                return next;
            }
            if (m_lastCalls) m_giveUpAt = std::min(m_giveUpAt, platform::After(kLongestFarewell));
            if (m_lastCalls && (Ticks() >= m_giveUpAt || !platform::LastCalls::AreHeard())) return std::nullopt;
        }
        platform::Event* const wake[] = {&m_wake};
        platform::WaitAnyUntil(wake, isWatched ? m_nextLook : platform::kNever);
    }
}

void HeldSign::Line::Run() {
    const platform::Thread watch("sign watch", [this] { WatchForSilence(); });
    if (m_former && !m_former->Wait(kTimeToApply + kPatience)) {
        m_isSilent = true;
        Tell({News::Silent});
        m_former->Wait();
    }
    if (!Connects()) GoAway(m_signs.GetLastError());
    while (std::optional<Task> task = Next()) {
        if (task->kind == Task::LetGo && !IsTold()) break;
        if (!std::exchange(m_isTouched, true)) Hold();
        Do(*task);
        if (task->kind != Task::LetGo) continue;
        if (!m_isAway) break;
        std::lock_guard guard(m_lock);
        m_tasks.push_front({Task::LetGo});
    }
    m_end.Set();
    m_left->Set();
    m_lastCalls.reset();
}

bool HeldSign::Line::IsFaceBeingLeft() {
    std::lock_guard guard(m_lock);
    if (m_tasks.empty()) return false;
    const Task& next = m_tasks.front();
    return next.kind == Task::LetGo || (next.kind == Task::Face && next.value != m_face);
}

void HeldSign::Line::Do(Task& task) {
    switch (task.kind) {
        case Task::Picture:
            m_picture = std::move(task.bytes);
            ShowAgain();
            break;
        case Task::Dimming: {
            const auto mode = static_cast<tag_LX_SIGN_DIM_MODE>(task.value);
            const std::string failure = Ask([&] { return m_signs.SetDimming(m_sign, mode, task.level); });
            if (!failure.empty()) Tell({News::NotDimmed, 0, failure});
            break;
        }
        case Task::Corrections:
            // They would go at once.
            IsFaceBeingLeft() ? Tell({News::Corrected, m_face}) : Correct(task);
            break;
        case Task::OwnCorrections:
            if (!m_corrections || m_corrections->bytes != task.bytes) Correct(task);
            if (CLxCmnSS::MachineOf(m_service) != ".") m_own[m_face] = std::move(task.bytes);
            break;
        case Task::FileOfFace:
            m_own.erase(task.value);
            if (m_correctedFace == task.value) m_corrections.reset();
            CorrectByFile(task.value);
            break;
        case Task::Blank:
            m_picture.clear();
            Darken();
            break;
        case Task::GoOn:
            m_picture.clear();
            EndPicture();
            if (!m_isAway) Hold(0);
            m_isTouched = false;
            break;
        case Task::Face:
            m_areFacesOurs = true;
            m_picture.clear();
            SelectFace(task.value);
            break;
        case Task::LetGo:
            m_picture.clear();
            m_face = 0;
            GiveBack();
            EndPicture();
            if (m_areFacesOurs) SwitchFaces(0);
            if (!m_isAway) Hold(0);
            break;
    }
}

// --- What the sign is told

void HeldSign::Line::ShowAgain() {
    if (m_picture.empty()) return;
    const std::string failure = Ask([&] { return m_signs.ShowFrame(m_sign, m_picture); });
    if (!failure.empty()) Tell({News::NotShown, 0, failure});
}

// With a dark picture, so that nothing is lost of what the sign plays beneath.
void HeldSign::Line::Darken() {
    const std::string failure = Ask([&] {
        SignSetup sign;
        return m_signs.GetSignConfig(m_sign, sign) &&
               m_signs.ShowFrame(m_sign, std::string(BulbBytes(sign.rows, sign.columns, sign.color), '\0'));
    });
    if (failure.empty()) ShowOwnContent();
    Tell({News::Blanked, 0, failure});
}

// Not that of a camera, where the sign has a video unit.
void HeldSign::Line::ShowOwnContent() {
    int32_t format = 0, input = 0, source = 0;
    if (!Succeeds([&] { return m_signs.RxReadFmtInpSrc(m_sign, format, input, source); })) return;
    if (m_source == LX_RAVEX_ORVID) m_source = source;  // a restarted service may not know it
    Succeeds([&] { return m_signs.RxSetSource(m_sign, LX_RAVEX_ORVID); });
}

void HeldSign::Line::EndPicture() {
    Ask([&] { return m_signs.EndFrame(m_sign); });
    if (m_isAway || m_source == LX_RAVEX_ORVID) return;
    Succeeds([&] { return m_signs.RxSetSource(m_sign, m_source); });
    m_source = LX_RAVEX_ORVID;
}

void HeldSign::Line::SwitchFaces(int face) {
    const auto enable = [&](int32_t faces) {
        if (m_isAway) return std::string();
        const std::string failure = Ask([&] { return m_signs.SetFaceEnable(m_sign, faces); });
        Sleep(kToSwitchFaces);
        return failure;
    };
    if (m_isAway) return;
    Sleep(kBeforeFaces);
    if (face == 0) enable(kFirstFaces);
    const std::string failure = enable(face == 0 ? kAllFaces : 1 << (face - 1));
    Tell({News::FacesSwitched, face, failure});
}

// Faces that are switched off keep what they show, so all of them get dark first.
void HeldSign::Line::SelectFace(int face) {
    if (!m_areFacesOurs) return Darken();
    const int former = std::exchange(m_face, face);
    if (IsFaceBeingLeft()) return GiveBack();
    const auto switchTo = [&](int next) {
        Darken();
        if (!m_isAway) Sleep(kToGetDark);
        if (!m_isAway) GiveBack();
        SwitchFaces(next);
    };
    if (former != 0 && face != 0) switchTo(0);
    if (!m_isAway) switchTo(face);
}

void HeldSign::Line::Correct(const Task& task) {
    m_corrections = Task{Task::Corrections, task.value, 0, task.bytes};
    m_correctedFace = m_face;
    if (m_face) Succeeds([&] { return m_signs.SetFaceEnable(m_sign, 1 << (m_face - 1)); });  // for the picture
    const std::string failure = SendCorrections(task.bytes, m_face);
    const int64_t sent = Ticks();
    const auto isOver = [&] { return task.kind == Task::Corrections && IsFaceBeingLeft(); };
    const auto isApplied = [&] {
        const int needed = IsLetGo() ? kTimeToApply : std::max(task.value, kTimeToApply);
        return Ticks() >= sent + needed * kTicksPerMillisecond;
    };
    while (failure.empty() && !isApplied() && !isOver()) Sleep(kToSwitchFaces);
    Tell({News::Corrected, m_face, failure});
    const bool isNextWaiting = [&] {
        std::lock_guard guard(m_lock);
        return !m_tasks.empty() && m_tasks.front().kind != Task::Dimming;
    }();
    if (failure.empty() && !isNextWaiting) ShowAgain();
}

// The face is named to the service, as others may switch faces at any moment.
std::string HeldSign::Line::SendCorrections(const std::string& corrections, int face) {
    const int32_t faces = face ? 1 << (face - 1) : 0;  // 0 for those that are on
    return Ask([&] { return m_signs.SendCalibration(m_sign, corrections, faces); });
}

// What was tried out on the face that was left does not stay on its lamps.
void HeldSign::Line::GiveBack() {
    if (!m_corrections || m_correctedFace == m_face || m_correctedFace == 0) return;
    const auto own = m_own.find(m_correctedFace);
    if (own == m_own.end())
        CorrectByFile(m_correctedFace);
    else if (own->second != m_corrections->bytes && SendCorrections(own->second, m_correctedFace).empty())
        Sleep(kTimeToApply);  // older services let go of them for the next picture
    if (!m_isAway) m_corrections.reset();
}

void HeldSign::Line::CorrectByFile(int face) {
    Ask([&] { return m_signs.SendCalibrationFile(m_sign, face); });
}

// --- Whether it is there

template <class Call>
bool HeldSign::Line::Succeeds(const Call& call) {
    m_askedAt = Ticks();
    const bool result = call();
    m_askedAt = 0;
    if (result && m_isSilent.exchange(false)) Tell({News::Back});
    return result;
}

// Gives the failure, if any, and finds out whether the service is still there then.
template <class Call>
std::string HeldSign::Line::Ask(const Call& call) {
    if (Succeeds(call)) return {};
    const std::string failure = m_signs.GetLastError();
    if (!Connects()) GoAway(failure);
    return failure;
}

bool HeldSign::Line::Connects() {
    return Succeeds([this] { return m_signs.ConnectService(m_service); });
}

// While the service knows of it, it gives the sign back if this program is killed. False when it did not know, so that
// what the sign was told may be gone.
bool HeldSign::Line::Hold(int32_t isHeld) {
    int32_t wasHeld = 1;  // older services don't tell
    Succeeds([&] { return m_signs.HoldSign(m_sign, isHeld, wasHeld); });
    return wasHeld != 0;
}

void HeldSign::Line::GoAway(const std::string& failure) {
    m_isSilent = false;
    m_isAway = true;
    m_changes = 0;
    m_nextLook = platform::After(kBetweenLooks);
    Tell({News::Lost, 0, failure});
}

// An older service that was restarted between two looks counts its changes from the start again. What a schedule shows
// in the next full minute doesn't stay either.
void HeldSign::Line::Look() {
    m_nextLook = platform::After(kBetweenLooks);
    if (m_isAway) {
        if (!Connects()) return;
        m_isAway = false;
        Hold();
        Tell({News::Back});
        BringBack();
        return;
    }
    int32_t changes = m_changes;
    Ask([&] { return m_signs.GetChangeFlag(m_sign, changes); });
    const int32_t former = std::exchange(m_changes, changes);
    if (!Hold() || former > changes)
        BringBack();
    else if (former < changes && !m_picture.empty() && IsCovered()) {
        ShowAgain();
        ShowOwnContent();
    }
}

// Whether the sign shows what is due by its schedule. What a person plays there is left alone.
bool HeldSign::Line::IsCovered() {
    std::string schedule, sequence;
    int32_t frames = 0;
    return Succeeds([&] { return m_signs.GetSignSchedSeq(m_sign, schedule, sequence, frames); }) && !schedule.empty() &&
           (sequence.empty() || CLxCmnSS::IsPlaylist(sequence));
}

void HeldSign::Line::BringBack() {
    m_changes = 0;
    std::lock_guard guard(m_lock);
    const auto isWaiting = [&](auto... kinds) {
        return std::ranges::any_of(m_tasks, [&](const Task& task) { return ((task.kind == kinds) || ...); });
    };
    if (!m_isTouched || isWaiting(Task::Face, Task::LetGo)) return;
    if (!m_picture.empty() && !isWaiting(Task::Picture, Task::Blank))
        m_tasks.push_front({.kind = Task::Picture, .bytes = m_picture});
    const bool isCorrected = m_corrections && m_correctedFace == m_face;
    if (isCorrected && !isWaiting(Task::Corrections, Task::OwnCorrections)) m_tasks.push_front(*m_corrections);
    m_tasks.push_front(m_areFacesOurs ? Task{Task::Face, m_face} : Task{Task::Blank});
}

void HeldSign::Line::WatchForSilence() {
    while (!m_end.Wait(kPatience / 6)) {
        const int64_t since = m_askedAt;
        if (since && Ticks() - since > kPatience * kTicksPerMillisecond && !m_isSilent.exchange(true))
            Tell({News::Silent});
    }
}

void HeldSign::Line::Tell(const News& news) {
    std::lock_guard guard(m_hearLock);
    if (m_hear) m_hear(news);
}

// --- HeldSign

std::string HeldSign::News::Trouble() const {
    return what == Silent ? "The sign does not answer." : what == Lost ? "Lost connection to LXSS.exe!" : failure;
}

HeldSign::HeldSign(std::string_view service, std::string_view sign, Hear hear, Faces faces)
    : m_line(std::make_shared<Line>(service, sign, std::move(hear), faces)) {
    platform::StartWork([line = m_line] { line->Run(); },
                        [line = std::weak_ptr(m_line)] {
                            if (const auto held = line.lock()) held->LetGo();
                        });
}

HeldSign::~HeldSign() {
    m_line->LetGo();
}

void HeldSign::Show(std::span<const std::byte> bulbs) {
    m_line->Add({.kind = Task::Picture, .bytes = Text(bulbs)});
}

void HeldSign::Blank() {
    m_line->Add({Task::Blank});
}

void HeldSign::GoOn() {
    m_line->Add({Task::GoOn});
}

void HeldSign::SelectFace(int face) {
    m_line->Add({Task::Face, face});
}

void HeldSign::Correct(std::span<const std::byte> corrections, int timeToApply) {
    m_line->Add({Task::Corrections, timeToApply, 0, Text(corrections)});
}

void HeldSign::KeepCorrections(std::span<const std::byte> corrections) {
    m_line->Add({.kind = Task::OwnCorrections, .value = kTimeToApply, .bytes = Text(corrections)});
}

void HeldSign::CorrectByFile(int face) {
    m_line->Add({Task::FileOfFace, face});
}

void HeldSign::SetDimming(tag_LX_SIGN_DIM_MODE mode, int32_t level) {
    m_line->Add({Task::Dimming, mode, level});
}
