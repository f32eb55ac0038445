/*
 * Connects running scripts with the operator. RunScript hands the runner the current interface and
 * a path, and the runner's events come back through Hear, which updates the list of lines, asks
 * whether a paused script goes on, or turns a request for values into fields in the bar. ShowPage
 * points the link at the page's interface. What can go to the signs after a preview hangs on
 * m_previewedScript and m_previewed together, so whatever changes them calls ShowPreview to
 * refresh the panel and the commands.
 */
#include "apps/display/script_desk.h"

#include <algorithm>

#include "apps/display/edit_script_dialog.h"
#include "apps/display/large_text.h"
#include "libs/commondlg/files/select_script_dialog.h"
#include "platform/window/prompts.h"

namespace display {

using platform::EnabledIf;
using platform::PromptAnswer;
using platform::PromptButtons;
using platform::PromptIcon;

namespace {

constexpr int kShownLines = 6;

}  // namespace

ScriptDesk::ScriptDesk(QWidget& window, platform::Commands& commands, SignPanel& panel, Host host)
    : m_window(window),
      m_commands(commands),
      m_panel(panel),
      m_host(std::move(host)),
      m_lines(new ScriptList),
      m_bar(new InterfaceBar(commands)),
      m_script([this](ScriptEvent event, int line) { Hear(event, line); }),
      m_link({[this] { m_bar->ShowLists(m_link.Interface().name); },
              [this] {
                  // Without the path HasPreview is false, which disables the static and live
                  // commands.
                  if (!m_link.ShowsPreview()) m_previewedScript.clear();
                  ShowPreview();
              }}) {
    Enlarge(*m_bar, 1.25);
    Enlarge(*m_lines, 1.2);
    // Seven line heights and 12 pixels, taken after Enlarge since that changes the font measured
    // here.
    m_lines->setFixedHeight((kShownLines + 1) * m_lines->fontMetrics().lineSpacing() + 12);

    const auto hasPreview = EnabledIf([this] { return HasPreview(); });
    Handle(
        kPlayScript, [this] { PlayScript(); },
        [this](platform::CommandState& state) {
            if (Previews()) state.text = "&Preview Script";
        });
    Handle(kEndScript, [this] { m_script.Stop(); });
    Handle(kEditScript, [this] { CLxDsplyDlgEditScript("", &m_window, m_link.Interface().name).exec(); });
    Handle(
        kAcceptFields, [this] { AcceptFields(); }, EnabledIf([this] {
            // Values are taken only on the page of the script that asked; on another page the
            // fields would belong to a different interface.
            const CLxDsplyFieldCtrl& fields = m_bar->Fields();
            return m_script.IsRunning() && IsOnPageOfScript() && fields.HasFields() && fields.AllRequiredFilled();
        }));
    Handle(
        kEnablePreview,
        [this] {
            m_previewsScripts = !m_previewsScripts;
            // EndPreview returns false when no input is held in preview any more, as after a copy
            // to the signs; the path then stays.
            if (!m_previewsScripts && m_script.EndPreview()) m_previewedScript.clear();
            ShowPreview();
        },
        platform::CheckedIf([this] { return m_previewsScripts; }));
    Handle(
        kDisplayStatic, [this] { RunScript(m_previewedScript, false); }, hasPreview);
    Handle(
        kDisplayLive, [this] { RunScript(m_previewedScript, true); }, hasPreview);
}

void ScriptDesk::ShowPage(const CLxFileDCPage* page) {
    // Stays empty away from interface pages, and IsInterface reads the empty name as no interface.
    DataInterface interface;
    if (page && page->IsInterface())
        interface = {page->GetServiceName(), page->GetInterfaceName(), page->GetRequestPort()};
    m_link.Connect(interface);
    m_bar->setVisible(page && page->IsInterface());
    m_bar->Fields().setVisible(IsOnPageOfScript());
    ShowPreview();
}

void ScriptDesk::PlayScript() {
    CLxCmnDlgScriptSel dialog(&m_window);
    if (dialog.exec() == QDialog::Accepted) RunScript(dialog.m_strScript);
}

void ScriptDesk::RunScript(const std::string& path, std::optional<bool> goesLive) {
    // An empty goesLive means a plain run or a preview; false and true both replay previewed data,
    // so neither is itself a preview.
    const bool isPreview = Previews() && !goesLive;
    if (!isPreview && !goesLive) m_previewedScript.clear();  // its preview ends
    if (IsInterface()) {
        DataInterface interface = m_link.Interface();
        interface.requestCommand =
            CLxFileInterface(interface.name).GetRequestCommand();  // its source may write it late
        // Must come before StartScript, which reads the interface to prepare its data.
        m_script.SetInterface(interface);
        if (isPreview) m_previewedScript = path, m_previewed = interface;
        m_bar->Fields().setVisible(true);
        ShowPreview();
    }
    m_script.StartScript(path, isPreview, goesLive);
}

void ScriptDesk::Hear(ScriptEvent event, int line) {
    m_lines->ShowEvent(m_script, event, line);
    if (m_lines->isHidden()) TellFailure(event, line);
    delete m_question;  // the script has gone on without an answer
    if (event == ScriptEvent::Paused) AskToGoOn();
    if (event == ScriptEvent::AsksFields) OnFieldRequest();
    if (event == ScriptEvent::Loaded || event == ScriptEvent::Ended) {
        m_bar->Fields().Clear();  // those of a script that has ended or given way
        m_commands.Update();
    }
}

// Called only while the list is hidden. Reports a script that did not start, or a line that
// failed, and passes over the rest.
void ScriptDesk::TellFailure(ScriptEvent event, int line) {
    if (event == ScriptEvent::Loaded && m_script.GetStartStatus() == CLxScripting::StartState::Failed)
        m_host.failed({"", m_script.Path(), "The script failed to start."});
    if (event != ScriptEvent::LineDone) return;
    const ScriptLine& done = m_script.Lines()[static_cast<size_t>(line)];
    if (done.state != ScriptLine::Failed) return;
    const commands::Command command = commands::Parse(commands::Dialect::Script, done.text);
    // A line for server "A" and sign "B" is reported under "A\B", one without a sign under "A".
    m_host.failed(
        {command.sign.empty() ? command.server : command.server + "\\" + command.sign, done.text, done.failure});
}

void ScriptDesk::AskToGoOn() {
    m_question = platform::MakeQuestion(&m_window,
                                        {"Script has been paused.\nPress OK to continue or CANCEL to end the script.",
                                         "", PromptIcon::Question, PromptButtons::OkCancel},
                                        [this](PromptAnswer answer) {
                                            // Forgotten before the answer acts: Stop tells Ended
                                            // at once, and Hear would delete this dialog while its
                                            // own answer is still being handled.
                                            m_question.clear();
                                            answer == PromptAnswer::Ok ? m_script.Resume() : m_script.Stop();
                                        });
    m_host.showAside(*m_question);
}

// Away from its page, and for a request that the interface doesn't know, there is nobody to ask.
void ScriptDesk::OnFieldRequest() {
    const CLxFileInterface interface(m_link.Interface().name);
    const int format = interface.GetFormatNumber(m_script.GetRequestName());
    // A negative format number means that the interface has no such request.
    if (!IsOnPageOfScript() || format < 0) return m_script.Stop();
    m_fieldValues = m_script.GetFieldValues();
    std::ranges::replace(m_fieldValues, "%Select", "");
    m_script.SetFieldValues(m_fieldValues);  // nobody is asked where only optional fields are empty
    std::vector<std::string> fields;
    // Counts from 1, so parameter 0 is not offered as a field.
    for (int i = 1; i < interface.GetNumParams(format); ++i) fields.push_back(interface.GetFormatParam(format, i));
    // Only grows: 3 values for 5 fields become 5 with two empty ones, while 5 values for 3 fields
    // stay 5.
    m_fieldValues.resize(std::max(m_fieldValues.size(), fields.size()));
    if (AllRequiredFieldsFilled(fields, m_fieldValues)) return m_script.Resume();
    m_bar->AskForFields(fields, m_fieldValues);
}

void ScriptDesk::AcceptFields() {
    // Collected before Clear empties the fields, and handed to the runner before Resume, as the
    // request line that follows reads them from there.
    m_bar->Fields().CollectValues(m_fieldValues);
    m_bar->Fields().Clear();
    m_host.fieldsDone();
    m_script.SetFieldValues(m_fieldValues);
    m_script.Resume();
}

void ScriptDesk::ShowPreview() {
    const bool canShow = Previews() && HasPreview();
    m_panel.ShowPreview(canShow ? m_link.ShowsPreview() : std::nullopt, m_previewedScript);
    m_commands.Update();
}

}  // namespace display
