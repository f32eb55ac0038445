/*
 * Turns a script file into the flat list of lines that the runner works through. ReadScript reads
 * the file and Add walks its lines, calling itself for included scripts and adapting the lines
 * that select data to the kind of run.
 */
#include "apps/display/script_lines.h"

#include <algorithm>

#include "libs/commands/commands.h"
#include "libs/datafile/script_file.h"

namespace display {

using commands::Id;

namespace {

constexpr int kDeepest = 8;        // scripts within scripts; what is deeper stays as it is, and fails
constexpr size_t kMost = 100'000;  // lines

bool ReadLines(const std::string& path, CLxFileScript& script) {
    if (!script.Open(path, false)) return false;
    const bool isRead = script.ReadScriptFile() >= 0;
    script.Close();  // it may include itself, and whoever edits it goes on
    return isRead;
}

// Appends to the same list at any depth. False means too many lines and ends the whole reading.
bool Add(const CLxFileScript& script, int depth, DataRun run, std::vector<std::string>& lines) {
    for (int i = 0; i < script.GetLineCount(); ++i) {
        std::string line;
        script.GetLine(i, line);
        const commands::Command command = commands::Parse(commands::Dialect::Script, line);
        CLxFileScript included;
        // An include that can't be read, or that stands at depth 8, falls through and is kept as
        // an ordinary line.
        if (command.id == Id::IncludeScript && depth < kDeepest && ReadLines(command.Text(0), included)) {
            if (!Add(included, depth + 1, run, lines)) return false;
            continue;
        }
        if (command.id == Id::SelectStats && run == DataRun::CopiesPreviewed) line = RowOf(Id::CopyPreviewedStats).name;
        lines.push_back(line);
        // The request repeats the arguments of the selecting line with only the first token
        // exchanged, so the runner first asks and then sends.
        if (command.id == Id::SelectStats && run == DataRun::AsksOperator) {
            CLxFileScript request;
            request.ParseLine(line);
            request.SetToken(0, RowOf(Id::RequestStats).name);
            lines.push_back(JoinTokens(request.Tokens()).value_or(RowOf(Id::RequestStats).name));
        }
        // Depth alone is no bound: a script that includes itself ten times would grow tenfold at
        // each level.
        if (lines.size() > kMost) return false;
    }
    return true;
}

}  // namespace

std::optional<std::vector<std::string>> ReadScript(const std::string& path, DataRun run) {
    CLxFileScript script;
    std::vector<std::string> lines;
    if (!ReadLines(path, script) || !Add(script, 0, run, lines) || lines.empty()) return std::nullopt;
    const std::string copy = RowOf(Id::CopyPreviewedStats).name;  // also of texts that the script has without a request
    if (run == DataRun::CopiesPreviewed && !std::ranges::count(lines, copy)) lines.insert(lines.begin(), copy);
    return lines;
}

}  // namespace display
