// Text files of commands, and the one way in which the suite splits a command into its parts.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/file.h"

class CLxFileScript {
public:
    // Nobody else can open the file meanwhile. A missing one is made if `create` says so.
    bool Open(std::string_view path, bool create);
    void Close() { m_file.Close(); }

    // The lines of the open file. They stay in memory when it is closed.
    int ReadScriptFile();  // gives their number, or -1
    [[nodiscard]] bool WriteScriptFile();

    // Lines count from 0. A line is added before the one at `position`, or at the end with -1; a position beyond the
    // end adds empty lines up to it. Gives the number of the line.
    int AddLine(std::string_view text, int position);
    bool DeleteLine(int index);
    bool SetLine(int index, std::string_view text);
    bool GetLine(int index, std::string& text) const;
    int GetLineCount() const { return static_cast<int>(m_lines.size()); }
    const std::vector<std::string>& Lines() const { return m_lines; }
    void SetLines(std::vector<std::string> lines) { m_lines = std::move(lines); }

    // Tokens are parted by blanks, tabs and line ends. One that begins with a double quote ends at the next one, and
    // may hold blanks or nothing at all: PlaySequence Local "Main Sign" has three.
    bool ParseLine(int index);
    void ParseLine(std::string_view text);
    bool GetToken(int index, std::string& text) const;
    bool SetToken(int index, std::string_view text);
    int AddToken(std::string_view text);
    void ClearTokens() { m_tokens.clear(); }
    int GetTokenCount() const { return static_cast<int>(m_tokens.size()); }
    const std::vector<std::string>& Tokens() const { return m_tokens; }

private:
    platform::File m_file;
    std::vector<std::string> m_lines;
    std::vector<std::string> m_tokens;
};

// The token as a line holds it: between quotes if it has blanks or nothing in it, or if they are asked for. Nothing
// where no line gives it back: for one with a line end, and for one with a double quote that would need quotes around
// it.
std::optional<std::string> QuoteToken(std::string_view token, bool asksForQuotes = false);

// The line that splits into these tokens; nothing where there is none.
std::optional<std::string> JoinTokens(std::span<const std::string> tokens);
