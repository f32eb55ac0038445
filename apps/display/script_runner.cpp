/*
 * Runs scripts on the window thread, with a timer between lines and the slow work aside.
 * StartScript has the file read in the background and Load sets the first line; RunNext then fills
 * in parameters and parses, Run chooses how to carry the command out, and Finish records the
 * outcome and starts the timer for the next line. Replies are tied to m_run, which changes when a
 * script is stopped or replaced, so a late one can't touch its successor. m_tried and m_ended
 * outlive single scripts and track which inputs are in preview.
 */
#include "apps/display/script_runner.h"

#include <utility>

#include "libs/asking/ask_service.h"
#include "libs/datafile/script_file.h"

namespace display {

using commands::Id;

namespace {

// Finish starts the timer only for pauses from 0 up, so this leaves the script standing until
// Resume.
constexpr int kUntilResumed = -1;
constexpr int kDataPause = 100;       // milliseconds between two looks for new data
constexpr int kBeforeNextTry = 1000;  // to tell a service that was silent

// "%1" stands for the first parameter where it is a whole token.
void PutIn(const std::vector<std::string>& parameters, CLxFileScript& line) {
    // With parameters "A" and "B" the token "%2" becomes "B", while "x%2" stays. A value that
    // itself reads "%2" is not replaced again, since the comparison uses the token as it was.
    for (int i = 0; i < line.GetTokenCount(); ++i) {
        std::string token;
        line.GetToken(i, token);
        for (size_t n = 0; n < parameters.size(); ++n)
            if (token == "%" + std::to_string(n + 1)) line.SetToken(i, parameters[n]);
    }
}

}  // namespace

void CLxScripting::StartScript(const std::string& path, bool isPreview, std::optional<bool> goesLive) {
    m_run.Change();
    m_next.Stop();
    m_path = path;
    m_start = StartState::None;
    m_line = -1;
    m_isBusy = m_awaitsData = false;
    m_isPreview = isPreview;
    m_goesLive = goesLive;
    m_parameters.clear();
    // Kept through other runs, because a later run with goesLive takes its parameters from here.
    if (isPreview) m_previewed.clear();
    m_copied = 0;
    // A new worker for each script: a line that still hangs holds the old one through its shared
    // pointer, so the two never share services.
    m_worker = std::make_shared<Worker>();
    m_worker->signs.SetFrame(m_frame);
    PrepareData();
    const DataRun run = goesLive ? DataRun::CopiesPreviewed : DataRun::AsksOperator;
    platform::InBackground(
        m_run, [=] { return ReadScript(path, run); }, [this](auto lines) { Load(std::move(lines)); });
}

void CLxScripting::Load(std::optional<std::vector<std::string>> lines) {
    // After a failure m_line stays at -1, so IsRunning is false and no line is tried.
    m_start = lines ? StartState::Started : StartState::Failed;
    m_lines.clear();
    if (lines) {
        for (std::string& line : *lines) m_lines.push_back({std::move(line)});
        m_line = 0;
        m_next.StartOnce(0);
    }
    m_tell(ScriptEvent::Loaded, 0);
}

void CLxScripting::PrepareData() {
    m_dataChanges.reset();
    if (m_interface.service.empty()) return;
    const Input input = InputOf(m_interface.service, m_interface.port);
    const bool isPreviewed = m_isPreview || m_goesLive;
    if (m_isPreview) Try(input);
    // Even if this program began no preview there, the service is told to end it, so that the data
    // of a plain run reaches the signs.
    if (!isPreviewed) m_ended.insert(input);  // whoever has begun there
    // A preview or a run with goesLive keeps its own input in preview; a plain run keeps none.
    EndTrying(isPreviewed ? std::optional(input) : std::nullopt);
    AskService(
        m_run, m_interface.service,
        [port = m_interface.port, isPreview = m_isPreview](CLxCmnSS& signs, int32_t& changes) {
            if (isPreview) std::ignore = signs.SetRTDPreviewMode(port, true);
            return signs.GetRTDChangeFlag(port, changes);
        },
        [this](int32_t changes) { m_dataChanges = changes; });
}

bool CLxScripting::EndPreview() {
    // Nothing is tried any more once a copy has brought the data to the signs, and a script that
    // shows them there goes on.
    if (m_tried.empty()) return false;
    if (m_isPreview) Stop();  // also one that is still being read
    EndTrying({});
    return true;
}

void CLxScripting::Resume() {
    // While a line is out, its Finish starts the timer; a second start from here would run the
    // next line beside it.
    if (!IsRunning() || m_isBusy) return;
    m_awaitsData = false;
    m_next.StartOnce(0);
}

void CLxScripting::Stop() {
    // Comes first, since a reply that still got through would start the timer again with m_line at
    // -1.
    m_run.Change();
    End();
}

void CLxScripting::End() {
    m_next.Stop();
    m_line = -1;
    m_isBusy = m_awaitsData = false;
    m_tell(ScriptEvent::Ended, 0);
}

void CLxScripting::RunNext() {
    if (m_awaitsData) return AskForNewData();
    while (m_line < static_cast<int>(m_lines.size())) {
        // m_line already names the next line while this one runs. On the last line it equals the
        // size, so IsRunning holds until the next round calls End.
        const int number = m_line++;
        ScriptLine& line = m_lines[static_cast<size_t>(number)];
        CLxFileScript script;
        script.ParseLine(line.text);
        // Blank lines are passed over without a LineDone event.
        if (!script.GetTokenCount()) continue;
        // Before the tokens are replaced, so a request line can already use the values that it
        // brings in.
        AddParameters(commands::Find(commands::Dialect::Script, script.Tokens()[0]));
        if (!m_parameters.empty()) {
            PutIn(m_parameters, script);
            line.text = JoinTokens(script.Tokens()).value_or(line.text);
        }
        commands::Command command = commands::Parse(commands::Dialect::Script, script.Tokens());
        if (m_isPreview && command.IsValid() && RowOf(command.id).actsOnPreview) {
            command = commands::ForPreview(std::move(command));
            line.text = commands::Line(command).value_or(line.text);
        }
        return Run(number, command);
    }
    End();
}

// What the operator has said to a request counts from there on, and again when its data goes live.
void CLxScripting::AddParameters(Id id) {
    const auto add = [this](const std::vector<std::string>& values) {
        m_parameters.insert(m_parameters.end(), values.begin(), values.end());
    };
    // Values add up over requests: if the first brings two, they are "%1" and "%2", and those of
    // the second start at "%3".
    if (id == Id::RequestStats) {
        if (m_isPreview) m_previewed.push_back(m_fieldValues);
        add(m_fieldValues);
    }
    if (id == Id::CopyPreviewedStats && m_copied < m_previewed.size()) add(m_previewed[m_copied++]);
}

void CLxScripting::Run(int line, const commands::Command& command) {
    if (!command.IsValid()) {
        m_worker->signs.Run(command);  // tells no service, but frames are counted from there on
        return Finish(line, command.fault, 0);
    }
    switch (command.id) {
        case Id::Wait:
            return Finish(line, "", command.Number(0));
        case Id::Pause:
            return Ask(line, ScriptEvent::Paused);
        case Id::SelectStats:
            return AskForFields(line, command);
        case Id::RequestStats:
            return SendRequest(line, command);
        case Id::CopyPreviewedStats:
            return CopyPreviewedData(line);
        case Id::WaitForRTD:
            // The line counts as done at once; it is the next RunNext that looks for new data
            // instead of going on.
            m_awaitsData = !m_interface.service.empty();  // else nothing can come
            return Finish(line, "", kDataPause);
        case Id::SetRealTimeData:
        case Id::SendRTDPortData:
            // Scripts count ports from 1, inputs from 0: port 3 in the line is 2 here.
            return Do(line, command.server,
                      InItsMode(InputOf(command.server, command.Number(0) - 1),
                                [command](Worker& worker) { return worker.signs.Run(command); }));
        default:
            return Do(line, command.server, [command](Worker& worker) { return worker.signs.Run(command); });
    }
}

void CLxScripting::Do(int line, const std::string& service, Work work) {
    m_isBusy = true;
    AskService(
        m_run, service,
        [worker = m_worker, work = std::move(work)](CLxCmnSS&, std::string& failure) {
            // Returns true for a failed command too, so its reason arrives as a result; the last
            // callback is for a service that could not be asked.
            if (work(*worker)) return true;
            failure = worker->services.GetLastError();
            // Finish takes an empty text for success, so a failure needs some words.
            if (failure.empty()) failure = "The command failed.";
            return true;
        },
        [=, this](const std::string& failure) { Finish(line, failure, 0); },
        [=, this](const std::string& failure) { Finish(line, failure, 0); });
}

// Milliseconds until the next line.
void CLxScripting::Finish(int line, const std::string& failure, int pause) {
    m_isBusy = false;
    m_frame = m_worker->signs.Frame();
    if (m_worker->dataChanges) m_dataChanges = m_worker->dataChanges;
    ScriptLine& done = m_lines[static_cast<size_t>(line)];
    done.state = failure.empty() ? ScriptLine::Done : ScriptLine::Failed;
    done.failure = failure;
    if (done.text == RowOf(Id::CopyPreviewedStats).name) {
        // Dropped without going into m_ended: telling the service to end the preview is not wanted
        // for data just copied.
        if (failure.empty()) m_tried.clear();                             // it is on the signs
        // RunNext then finds no line left and ends the script.
        if (!m_tried.empty()) m_line = static_cast<int>(m_lines.size());  // nothing plays with other data
    }
    // Before the listener hears of it, because it may call Stop, and a timer started afterwards
    // would run on.
    if (pause >= 0) m_next.StartOnce(pause);
    m_tell(ScriptEvent::LineDone, line);
}

// The line is done, and the operator has a say in what follows.
void CLxScripting::Ask(int line, ScriptEvent question) {
    // The listener may stop or replace the script on LineDone; the question is then no longer put.
    const platform::Listener run(m_run);
    Finish(line, "", kUntilResumed);
    if (run.Listens()) m_tell(question, line);
}

// --- The data of an interface

void CLxScripting::AskForFields(int line, const commands::Command& command) {
    m_requestName = command.Text(0);
    m_fieldValues.clear();
    // What follows the command's own arguments are values given in advance: with one such argument
    // and four in the line, the last three.
    for (size_t i = RowOf(command.id).arguments.size(); i < command.arguments.size(); ++i)
        m_fieldValues.push_back(command.Text(i));
    Ask(line, ScriptEvent::AsksFields);
}

CLxScripting::Input CLxScripting::InputOf(const std::string& service, int32_t port) {
    // In lower case, so that two spellings of one machine make the same key.
    return {platform::Lower(CLxCmnSS::MachineOf(service)), port};
}

void CLxScripting::Try(const Input& input) {
    const auto [tried, isNew] = m_tried.try_emplace(input);
    if (isNew) tried->second.Bind(input.first, signclient::kSignService);
    // Else a retry still pending from an earlier preview would switch this one off.
    m_ended.erase(input);
}

void CLxScripting::EndTrying(const std::optional<Input>& but) {
    // Noted before they are erased from m_tried, as m_ended is all that remembers them afterwards.
    // With an empty `but` this takes in every input.
    for (const auto& [input, connection] : m_tried)
        if (input != but) m_ended.insert(input);
    std::erase_if(m_tried, [&](const auto& tried) { return tried.first != but; });
    EndPreviews();
}

void CLxScripting::EndPreviews() {
    // Asked through m_asker, not m_run, so that it goes on when the script is stopped or replaced.
    // An input leaves the set only when its service has answered; after a failure the timer goes
    // through what is left.
    for (const Input& input : m_ended)
        AskService(
            &m_asker, input.first,
            [port = input.second](CLxCmnSS& signs) { return signs.SetRTDPreviewMode(port, false); },
            [=, this] { m_ended.erase(input); }, [this](const std::string&) { m_again.StartOnce(kBeforeNextTry); });
}

// Since the script started its service may have begun anew, and another operator have begun or ended a preview.
CLxScripting::Work CLxScripting::InItsMode(const Input& input, Work work) {
    if (m_goesLive || m_interface.service.empty()) return work;
    if (m_isPreview) Try(input);
    // Takes m_isPreview by value, since the work runs aside while the member may already belong to
    // another script.
    return [=, isPreview = m_isPreview, work = std::move(work)](Worker& worker) {
        const bool isSet = worker.services.SetRTDPreviewMode(input.first, input.second, isPreview);
        // If preview mode can't be set, the work is left out and the line fails, as its data would
        // otherwise go to the signs.
        return (isSet || !isPreview) && work(worker);  // a service without signs has no previews
    };
}

void CLxScripting::SendRequest(int line, const commands::Command& command) {
    const auto message = BuildStatsRequest(m_interface, command, m_fieldValues);
    if (!message) return Finish(line, "A number is too large for the request.", 0);
    const Input input = InputOf(m_interface.service, m_interface.port);
    Do(line, m_interface.service, InItsMode(input, [message = *message, interface = m_interface](Worker& worker) {
           int32_t changes = 0;
           // Read before the request is sent, so that a quick answer still counts as new: 7 before
           // and 8 after ends the wait.
           if (worker.services.GetRTDChangeFlag(interface.service, interface.port, changes))
               worker.dataChanges = changes;
           return worker.services.SendRealTimeDataPortString(interface.service, interface.port, message);
       }));
}

void CLxScripting::CopyPreviewedData(int line) {
    if (m_goesLive == true && m_copied > 1) return Finish(line, "", 0);  // the first one has ended the preview
    Do(line, m_interface.service, [interface = m_interface, leaves = m_goesLive.value_or(false)](Worker& worker) {
        // Counters from 0 up differ from -1, so a wait after the copy ends at the first look.
        worker.dataChanges = -1;  // nobody has to wait for what is there, also where it is on the signs already
        return worker.services.CopyRTDCaptureToDisplay(interface.service, interface.port, leaves);
    });
}

void CLxScripting::AskForNewData() {
    // Started first, so the looks go on when a question is still out or fails; only one is out at
    // a time.
    m_next.StartOnce(kDataPause);
    if (AwaitsService(&m_asker, m_interface.service)) return;
    AskService(
        m_run, m_interface.service,
        [port = m_interface.port](CLxCmnSS& signs, int32_t& changes) { return signs.GetRTDChangeFlag(port, changes); },
        [this](int32_t changes) {
            // If the count was 12 and is now 3, it is compared with 0 and the script goes on; a
            // count of 0 keeps it waiting.
            if (changes < m_dataChanges) m_dataChanges = 0;  // the service began anew, and has heard nothing
            if (m_awaitsData && changes != m_dataChanges) Resume();
        });
}

}  // namespace display
