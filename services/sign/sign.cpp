/*
 * Brings a sign up and takes it down: reads its settings, notes what it is to show, starts its
 * threads and ends them. Start fills in name, number and configuration first, since the later
 * steps read them, and leaves the threads waiting. Resume lets them run once the other signs
 * exist, because the windows refer to those by name. SignalStop and then WaitForThreads end them,
 * and the destructor does both.
 */
#include "services/sign/sign.h"

#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/service/console.h"
#include "services/sign/devices/video_link.h"
#include "services/sign/events.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/playing/loader.h"
#include "services/sign/schedule/scheduler.h"
#include "services/sign/service_context.h"
#include "services/sign/sign_workers.h"

namespace signservice {

// Members are made in the order of their declaration, not of this list. The loader is given the
// scheduler itself, so m_scheduler must stay declared before m_loader.
CSign::CSign(ServiceContext& service)
    : SignBase(service),
      m_service(service),
      m_stored(service),
      m_ring(m_state.ringFilled, m_counters),
      m_scheduler(std::make_unique<Scheduler>(*this, m_state, m_stored, [this](uint8_t level) { SetDimLevel(level); })),
      m_loader(std::make_unique<Loader>(*this, m_state, m_ring, *m_scheduler,
                                        [this](const PlayRequest& queued) { NoteQueued(queued); })),
      m_frameGen(std::make_unique<CFrameGen>(*this)),
      m_videoLink(std::make_unique<CRavexLink>(*this, m_stored)),
      m_workers(std::make_unique<SignWorkers>(*this)) {}

// The threads use one another, so none of their objects goes while one runs.
CSign::~CSign() {
    SignalStop();
    WaitForThreads(platform::kForever);
}

// A preview reads the settings of the sign that it previews. The view points into m_name and holds
// until that changes.
std::string_view CSign::ConfigName() const {
    return std::string_view(m_name).substr(m_isPreview ? kPreviewPrefix.size() : 0);
}

bool CSign::Start(std::string_view name, uint32_t number) {
    m_name = name;
    m_number = number;
    m_isPreview = name.starts_with(kPreviewPrefix);
    m_config = ReadSignConfig(ConfigName());
    m_stored.SetSign(name);
    if (m_isPreview) {
        // The settings came from the real sign, so a preview drops the device, port and dimming
        // input that belong to it.
        m_config.device.clear();
        m_config.videoLinkPort.clear();
        m_config.rtdDimmingInput = 0;
        m_config.logsPlays = false;
    }
    m_counters = m_perfCounters.Claim(name);
    if (!m_counters)
        m_service.Report(platform::EventType::Error, kInformation,
                         {"The Performance Monitor data would not initialize!"});
    platform::ConsoleStatus(0, static_cast<int>(number), name);

    ReadDimming();
    PlayAsBeforePowerFailure();

    // All four are started before the first result is looked at, so every failure among them gets
    // its own report.
    const struct {
        const char* name;
        bool isStarted;
    } threads[] = {{"Scheduler", m_scheduler->Start()},
                   {"File Loader", m_loader->Start()},
                   {"Frame Generation", m_frameGen->Start()},
                   {"Photocell", m_workers->Start()}};
    if (!m_isPreview) m_videoLink->Start();
    m_isStarted = true;
    for (const auto& thread : threads) {
        if (thread.isStarted) continue;
        m_service.ReportStartError(kThreadNotStarted, {thread.name, m_name});
        m_isStarted = false;
    }
    return m_isStarted;
}

void CSign::Resume() {
    // After a failed start, the threads that did start keep waiting until SignalStop opens them.
    if (!m_isStarted) return;
    ReadWindows();
    OpenThreads();
}

void CSign::OpenThreads() {
    m_videoLink->Resume();
    m_scheduler->Resume();
    m_loader->Resume();
    m_frameGen->Resume();
    m_workers->Resume();
}

void CSign::SignalStop() {
    // Set first, so that a thread let go by the next line finds the stop already there.
    stop.Set();
    OpenThreads();
}

bool CSign::WaitForThreads(int milliseconds) {
    // Each wait has the full time: with 500 ms, five slow threads may take nearly 2500 ms. The
    // first to fail ends the chain.
    return m_scheduler->Wait(milliseconds) && m_loader->Wait(milliseconds) && m_frameGen->Wait(milliseconds) &&
           m_workers->Wait(milliseconds) && m_videoLink->Wait(milliseconds);
}

// --- What the settings tell

void CSign::ReadDimming() {
    SignDimming stored;
    CLxRegistry::GetSignDimming(ConfigName(), stored);
    const auto dimming = m_dimming.Hold();
    dimming->mode = stored.mode;
    dimming->level = stored.level;
    dimming->offset = std::clamp(stored.offset, -64, 64);
    dimming->triedBy.clear();
}

// Places count from 1 in the settings, but "0, 0" is the upper left corner, too. Signs copy pictures by whole bytes
// and, where four bulbs make a pixel, by pairs of rows.
void CSign::ReadWindows() {
    const auto state = m_state.Hold();
    for (int i = 0; i < static_cast<int>(state->windows.size()); ++i) {
        SignWindowSettings stored;
        if (!CLxRegistry::GetSignWindow(ConfigName(), i + 1, stored)) continue;
        CSignWindow window{stored.sign, 0, 0, stored.isEnabled};
        if (stored.row != 0 || stored.column != 0) {
            // With four bulbs to a pixel, row 4 becomes 3 and then 2, the upper row of its pair.
            window.row = m_config.IsQuad() ? (stored.row - 1) & ~1 : stored.row - 1;
            // Rounds to a multiple of 8: column 5 gives 7 and so 0, column 6 gives 8 and stays 8.
            window.column = (stored.column - 1 + 3) & ~7;
        }
        if (!m_service.FindSign(window.sign)) window.isEnabled = false;
        state->windows[i] = window;
    }
}

// Their files may be in folders that come up later than this service; the default sequence plays until then.
void CSign::PlayAsBeforePowerFailure() {
    const auto state = m_state.Hold();
    if (!m_config.defaultSequence.empty()) {
        state->defaultSequence.code = LX_PLAY_CONTINUOUS;
        state->defaultSequence.file = m_config.defaultSequence;
    }
    // The default sequence is set by now, so it also holds for previews and for signs that restore
    // nothing.
    if (!m_config.playsAfterPowerFailure || m_isPreview) return;
    const ChosenPlay chosen = m_stored.ReadChosen();
    state->restsDark = chosen.restsDark;
    if (chosen.play.code != kNoRequest) state->Ask(chosen.play);
    // It leaves alone what an operator has played since it showed something last.
    if (!m_config.powerFailSchedule.empty()) m_scheduler->AwaitSchedule(m_config.powerFailSchedule);
}

std::string CSign::BuildSignPath(std::string_view shareFolder, std::string_view library, std::string_view file,
                                 std::string_view extension) const {
    return CLxFiles().BuildPath(shareFolder, m_config.rows, m_config.columns, m_config.color, m_config.pixelTech,
                                library, file, extension);
}

}  // namespace signservice
