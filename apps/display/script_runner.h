// Runs a script line by line:
//
//     CLxScripting script([this](ScriptEvent event, int line) { ShowScript(event, line); });
//     script.StartScript("C:\\Orvid\\Data\\Opening.SCX");
//
// It lives in the thread of the windows and never keeps it waiting: what a line does to a sign is done aside. A script
// whose sign hangs can be stopped and replaced like any other.
#pragma once

#include <QObject>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "apps/display/interface_request.h"
#include "apps/display/script_lines.h"
#include "libs/commands/run.h"
#include "libs/facades/sign_service.h"
#include "platform/window/posted_calls.h"
#include "platform/window/window_timer.h"

namespace display {

enum class ScriptEvent {
    Loaded,      // or not: see GetStartStatus
    LineDone,    // the line of that number, from 0
    Paused,      // the script waits for Resume or Stop
    AsksFields,  // the same; SetFieldValues before it goes on
    Ended,
};

struct ScriptLine {
    enum State { NotRun, Done, Failed };

    std::string text;
    State state = NotRun;
    std::string failure = {};  // why, for the operator to read
};

class CLxScripting {
public:
    using Tell = std::function<void(ScriptEvent event, int line)>;
    explicit CLxScripting(Tell tell) : m_tell(std::move(tell)), m_next([this] { RunNext(); }) {}

    // Takes the place of a script that runs. A preview does to the previews of signs what the script says. With
    // `goesLive`, data that the last preview has shown goes to the signs, which leave the preview or not.
    void StartScript(const std::string& path, bool isPreview = false, std::optional<bool> goesLive = {});
    bool EndPreview();  // and its script, unless signs show its data; what equipment sends reaches them again
    void Resume();      // with the next line, whatever the script waits for
    void Stop();

    enum class StartState { None, Started, Failed };
    StartState GetStartStatus() const { return m_start; }
    bool IsRunning() const { return m_line >= 0; }
    const std::string& Path() const { return m_path; }
    const std::vector<ScriptLine>& Lines() const { return m_lines; }

    // Of the line that asks for fields.
    const std::string& GetRequestName() const { return m_requestName; }
    const std::vector<std::string>& GetFieldValues() const { return m_fieldValues; }
    void SetFieldValues(std::vector<std::string> values) { m_fieldValues = std::move(values); }

    // For the scripts from now on.
    void SetInterface(DataInterface interface) { m_interface = std::move(interface); }
    const DataInterface& Interface() const { return m_interface; }

private:
    // What goes on from line to line. It is used aside, by one line at a time.
    struct Worker {
        CLxCmnSS services;
        commands::SignServices signs{services};
        std::optional<int32_t> dataChanges = {};  // the counter of the interface's port before the last request
    };
    using Work = std::function<bool(Worker& worker)>;

    void Load(std::optional<std::vector<std::string>> lines);
    void PrepareData();
    void RunNext();
    void AddParameters(commands::Id id);
    void Run(int line, const commands::Command& command);
    void AskForFields(int line, const commands::Command& command);
    using Input = std::pair<std::string, int32_t>;  // the machine of its service, and its port
    static Input InputOf(const std::string& service, int32_t port);
    void Try(const Input& input);
    void EndTrying(const std::optional<Input>& but);
    void EndPreviews();  // of what is tried no longer, until their services have heard it
    // Work with live data that only previews show during a preview, and signs else.
    Work InItsMode(const Input& input, Work work);
    void SendRequest(int line, const commands::Command& command);
    void CopyPreviewedData(int line);
    void AskForNewData();

    void Ask(int line, ScriptEvent question);
    void Do(int line, const std::string& service, Work work);
    void Finish(int line, const std::string& failure, int pause);
    void End();

    const Tell m_tell;
    std::string m_path;
    std::vector<ScriptLine> m_lines;
    StartState m_start = StartState::None;
    int m_line = -1;        // that is next; below 0 when no script runs
    bool m_isBusy = false;  // with a line that has not come back
    bool m_isPreview = false;
    std::optional<bool> m_goesLive;

    std::vector<std::string> m_parameters;              // "%1" is the first of them
    std::vector<std::vector<std::string>> m_previewed;  // the values of each request of the last preview
    size_t m_copied = 0;                                // of those
    std::string m_requestName;
    std::vector<std::string> m_fieldValues;
    DataInterface m_interface;
    // Inputs whose new data only previews show, each with a connection: a service ends the previews of who has none.
    std::map<Input, platform::Binding> m_tried;
    std::set<Input> m_ended;
    std::optional<int32_t> m_dataChanges;  // the same counter, when the script started if it has requested nothing
    bool m_awaitsData = false;

    int32_t m_frame = 0;  // that scripts have selected
    std::shared_ptr<Worker> m_worker;
    QObject m_asker;
    platform::Topic m_run{&m_asker};  // of this script, until it is stopped or replaced
    platform::WindowTimer m_next;
    platform::WindowTimer m_again{[this] { EndPreviews(); }};
};

}  // namespace display
