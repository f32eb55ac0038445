/*
 * A thread of its own reads the line, cuts what arrives into commands and sends back what Obey
 * makes of each. Tests read and change settings and replies from other threads, so one lock guards
 * these and the log of commands. A scripted reply goes before anything Obey would do itself.
 */
#include "common/testing/video_unit.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"

using platform::Guard;

VirtualVideoUnit::VirtualVideoUnit(std::string_view port) : m_line(port), m_thread("video unit", [this] { Run(); }) {}

VirtualVideoUnit::~VirtualVideoUnit() {
    // Set before the join, or Run would stay in its loop.
    m_stop.Set();
    m_thread.Join();
}

std::string VirtualVideoUnit::Setting(std::string_view name) const {
    Guard guard(m_lock);
    const auto found = m_settings.find(name);
    return found == m_settings.end() ? std::string() : found->second;
}

void VirtualVideoUnit::Set(std::string_view name, std::string_view value) {
    Guard guard(m_lock);
    m_settings[std::string(name)] = value;
}

void VirtualVideoUnit::AnswerWith(std::string_view name, std::string_view reply) {
    Guard guard(m_lock);
    m_replies[std::string(name)] = reply;
}

void VirtualVideoUnit::AnswerAsUsual() {
    Guard guard(m_lock);
    m_replies.clear();
}

std::vector<std::string> VirtualVideoUnit::TakeCommands() {
    Guard guard(m_lock);
    return std::exchange(m_commands, {});
}

void VirtualVideoUnit::Run() {
    std::string waiting;
    while (!m_stop.IsSet()) {
        waiting += m_line.ReceiveSome(m_stop);
        // An unfinished command stays in waiting for the next round. "VB 50\r\nGC\r" gives "VB
        // 50", then "\nGC", whose first character is skipped.
        for (size_t end; (end = waiting.find('\r')) != waiting.npos; waiting.erase(0, end + 1)) {
            const size_t first = waiting.starts_with('\n');  // of the line before
            m_line.Send(Obey(waiting.substr(first, end - first)));
        }
    }
}

std::string VirtualVideoUnit::Obey(const std::string& command) {
    constexpr std::string_view kSettings =
        " VF SI SS VA WA SW VB VC VH VS SK VG XG XB VT VY VD BO XD LW XX FV FH DD CT CS CO CD1 CD2 CD3 CD4 CR CC CM "
        "CD CI AG XS XY XZ ";
    const std::string name = command.substr(0, command.find(' '));
    Guard guard(m_lock);
    // A scripted command is neither stored nor logged, so TakeCommands does not tell of it.
    if (const auto reply = m_replies.find(name); reply != m_replies.end()) return reply->second;

    std::string answer = command + "\r\n";
    if (name == "GC") {
        for (const auto& [item, value] : m_settings) answer += item + ' ' + value + "\r\n";
    } else if (!name.empty() && name != "GS") {
        m_commands.push_back(command);
        // Spaces on both sides make this a search for whole words: "C" is not found inside "CI".
        if (kSettings.find(' ' + name + ' ') == kSettings.npos) return answer + "SYNTAX ERROR\r\n";
        // "CI 0 0 128" is stored under "CI 0" as "0 128". Without a second space this is npos, and
        // the min below keeps substr from throwing.
        const size_t end = name == "CI" ? command.find(' ', name.size() + 1) : name.size();
        m_settings[command.substr(0, end)] =
            platform::Trim(std::string_view(command).substr(std::min(end, command.size())));
        if (name == "SK" || name == "VG" || name == "VT") return answer;  // obeyed without a word
    }
    return answer + "OK\r\n";
}
