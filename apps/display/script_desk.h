// Scripts as the operator meets them: their lines, their questions, and the data that they send through an interface
// page.
#pragma once

#include <QDialog>
#include <QPointer>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "apps/display/interface_bar.h"
#include "apps/display/interface_link.h"
#include "apps/display/script_list.h"
#include "apps/display/script_runner.h"
#include "apps/display/sign_panel.h"
#include "libs/datafile/display_page.h"
#include "platform/window/commands.h"

namespace display {

class ScriptDesk : public platform::CommandTarget {
public:
    // What the window does for scripts.
    struct Host {
        std::function<void()> fieldsDone;  // the focus is free again
        std::function<void(QDialog&)> showAside;
        std::function<void(SignFailure)> failed;  // away from the lines, which tell it otherwise
    };
    ScriptDesk(QWidget& window, platform::Commands& commands, SignPanel& panel, Host host);

    // For the window to lay out.
    ScriptList* Lines() const { return m_lines; }
    InterfaceBar* Bar() const { return m_bar; }

    void ShowPage(const CLxFileDCPage* page);  // null away from pages
    bool IsRunning() const { return m_script.IsRunning(); }
    void RequestLists() { m_link.RequestLists(); }

    // In a preview if the operator has asked for that. With `goesLive`, data that a preview has shown goes to the
    // signs.
    void RunScript(const std::string& path, std::optional<bool> goesLive = {});

private:
    bool IsInterface() const { return !m_link.Interface().name.empty(); }
    bool IsOnPageOfScript() const { return IsInterface() && m_link.Interface().IsSourceOf(m_script.Interface()); }
    bool Previews() const { return m_previewsScripts && IsInterface(); }
    bool HasPreview() const { return !m_previewedScript.empty() && m_link.Interface().IsSourceOf(m_previewed); }

    void PlayScript();
    void Hear(ScriptEvent event, int line);
    void TellFailure(ScriptEvent event, int line);
    void AskToGoOn();
    void OnFieldRequest();
    void AcceptFields();
    void ShowPreview();

    QWidget& m_window;
    platform::Commands& m_commands;
    SignPanel& m_panel;
    const Host m_host;
    ScriptList* m_lines;
    InterfaceBar* m_bar;

    bool m_previewsScripts = false;          // of interface pages
    std::string m_previewedScript;           // its data can go to the signs
    DataInterface m_previewed;               // that has sent them
    std::vector<std::string> m_fieldValues;  // that the script has asked for

    QPointer<QDialog> m_question;  // whether the script goes on

    CLxScripting m_script;
    InterfaceLink m_link;
};

}  // namespace display
