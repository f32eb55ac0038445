// The sign that the operator works with: how it stands, and what it is told.
//
//     OperatedSign sign({[this](bool isFirst) { ShowState(m_sign.State()); }, [this](SignFailure failure) { … }});
//     sign.Select("Local", "Main");
//     sign.Send("Intro", SendKind::Play, "C:\\Orvid\\…\\Intro.SQX", {LX_PLAY_NUM_TIMES, 3});
//
// Nothing here waits. A sign whose service hangs is told everything once that goes on; others are operated meanwhile.
#pragma once

#include <QObject>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "apps/display/display_mode.h"
#include "libs/facades/sign_service.h"
#include "platform/window/posted_calls.h"
#include "platform/window/window_timer.h"

namespace display {

struct SignState {
    bool isKnown = false;  // its service has answered since it was selected
    std::string trouble;   // why it doesn't answer at the moment, for the operator to read
    std::string faults;    // what is wrong with it, a line each

    SignSetup setup;
    SignPlayStatus play;
    int32_t lastFrame = 5000;   // of the sequence on show
    bool playsDefault = false;  // what it plays when it was told nothing else
    std::string defaultText;    // what that is, for the operator to read
    std::vector<LX_DISPLAY_QUEUE> queue;

    int32_t SelectedFrame() const { return play.mode == LX_PLAY_SEL_FRAME ? play.count : 0; }
    bool CanStep() const { return play.mode == LX_PLAY_SINGLE_STEP || play.mode == LX_PLAY_SEL_FRAME; }
};

std::string QueueText(const LX_DISPLAY_QUEUE& entry);  // "Intro", "Open Win2", "Move Win5"

// What it did not do.
struct SignFailure {
    std::string sign;    // "Local\\Main"
    std::string cell;    // its caption, or the command
    std::string reason;  // for the operator to read

    bool operator==(const SignFailure&) const = default;
};

enum class SendKind { Play, Queue, SetDefault };

class OperatedSign {
public:
    // Called among the events of the windows.
    struct Hears {
        std::function<void(bool isFirst)> changed;  // first when the sign has been selected and its service answers
        std::function<void(SignFailure)> failed;    // to do what it was told, maybe when another one is selected
    };
    explicit OperatedSign(Hears hears);

    // The monitor follows. Empty names select nothing.
    void Select(const std::string& service, const std::string& sign);
    void SetVisible(bool isVisible);  // nobody is asked while nobody looks

    bool IsSelected() const { return !m_service.empty() && !m_sign.empty(); }
    const std::string& Service() const { return m_service; }
    const std::string& Sign() const { return m_sign; }
    std::string Name() const { return m_service + "\\" + m_sign; }
    const SignState& State() const { return m_state; }

    using Order = std::function<bool(CLxCmnSS& signs, const std::string& sign)>;
    using Done = std::function<void(bool hasSucceeded)>;

    // `what` is the cell or the command, for the operator who reads that it failed.
    void Tell(const std::string& what, Order order, Done done = {});
    void Send(const std::string& what, SendKind kind, const std::string& path, PlayOrder order, Done done = {});
    void SelectFrame(const std::string& what, int32_t frame);  // of the sequence, as near as there is one

    // For whoever asks the service directly: where to tell that it failed.
    std::function<void(const std::string& reason)> Failing(const std::string& what) const;

private:
    struct Reading;
    static bool Read(CLxCmnSS& signs, const std::string& sign, std::optional<int32_t> known, Reading& reading);

    void Poll();
    void Ask();
    void Hear(Reading reading);
    void Miss(const std::string& why);

    const Hears m_hears;
    std::string m_service;
    std::string m_sign;
    SignState m_state;
    std::optional<int32_t> m_changes;  // the sign's counter when it was last read; none to read it anew
    bool m_isAsked = false;            // how it stands, since it was selected or told something
    std::shared_ptr<int> m_framesAsked = std::make_shared<int>();  // of this sign, without an answer so far
    bool m_isVisible = true;

    QObject m_asker;
    platform::Topic m_selected{&m_asker};  // the sign
    platform::WindowTimer m_poll;
};

}  // namespace display
