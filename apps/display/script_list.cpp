/*
 * Shows a script as rows: the start text first, then its lines, then one row for the end. Loaded
 * builds the rows anew, and later events change single rows in place, so line n of the script has
 * to stay at row n + 1.
 */
#include "apps/display/script_list.h"

#include "platform/window/controls.h"

namespace display {

using platform::ToQt;

namespace {

std::string StartText(const CLxScripting& script) {
    switch (script.GetStartStatus()) {
        case CLxScripting::StartState::Started:
            return script.Path() + " script successfully started.";
        case CLxScripting::StartState::Failed:
            return script.Path() + " script failed to start.";
        case CLxScripting::StartState::None:
            break;
    }
    return "No script started.";
}

std::string LineText(const ScriptLine& line) {
    // Indexed by ScriptLine::State, so the order must match NotRun, Done, Failed.
    constexpr const char* kOutcomes[] = {"            ", "OK:      ", "Failed:  "};
    return line.text.empty() ? "" : std::string(kOutcomes[line.state]) + "     " + line.text;
}

}  // namespace

ScriptList::ScriptList() {
    platform::SetNumber(*this, kNumber);
    setUniformItemSizes(true);
    addItem(ToQt("No script started."));
    addItem(QString());  // the last line is for the end
}

void ScriptList::Fill(const CLxScripting& script) {
    clear();
    addItem(ToQt(StartText(script)));
    for (const ScriptLine& line : script.Lines()) addItem(ToQt(LineText(line)));
    addItem(QString());
    const int room = fontMetrics().averageCharWidth();                                 // for lines that fail
    item(count() - 1)->setSizeHint({sizeHintForColumn(0) + room, sizeHintForRow(0)});  // the list takes it for all
}

// Paused and AsksFields change nothing here, as the line that caused them has been reported by
// LineDone before.
void ScriptList::ShowEvent(const CLxScripting& script, ScriptEvent event, int line) {
    if (event == ScriptEvent::Loaded) {
        Fill(script);
        setCurrentRow(0);
    } else if (event == ScriptEvent::LineDone) {
        const ScriptLine& done = script.Lines()[static_cast<size_t>(line)];
        QListWidgetItem* shown = item(line + 1);
        // The text is read again because the runner may have put parameters into it since Loaded.
        shown->setText(ToQt(LineText(done)));
        shown->setToolTip(ToQt(done.failure));
        setCurrentRow(line + 1);
    } else if (event == ScriptEvent::Ended) {
        // The status is None when a script is stopped while its file is still being read; nothing
        // had started, so the row stays empty.
        item(count() - 1)
            ->setText(ToQt(script.GetStartStatus() == CLxScripting::StartState::None ? "" : "Script has ended."));
        setCurrentRow(count() - 1);
    }
}

}  // namespace display
