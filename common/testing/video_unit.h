// A video unit without its hardware, at the other end of a serial line. It repeats each command, remembers what it was
// told and tells it when asked:
//
//     "VB 50\r"    "VB 50\r\nOK\r\n"
//     "GC\r"       "GC\r\nVB 50\r\n…\r\nOK\r\n"
//
// It is the box that divides a picture among outputs, too.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/testing/virtual_line.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

class VirtualVideoUnit {
public:
    explicit VirtualVideoUnit(std::string_view port);  // "COM5"
    ~VirtualVideoUnit();

    // By the name of their command: "VB" is "50". Outputs have a place each: "CI 0" is "0 128".
    std::string Setting(std::string_view name) const;
    void Set(std::string_view name, std::string_view value);

    // From then on, to every command of that name; all it sends, the repeated command included.
    void AnswerWith(std::string_view name, std::string_view reply);
    void AnswerAsUsual();  // to all

    std::vector<std::string> TakeCommands();  // since this was asked last, without questions

private:
    void Run();
    std::string Obey(const std::string& command);

    platform::VirtualLine m_line;
    mutable platform::Lock m_lock;
    std::map<std::string, std::string, std::less<>> m_settings;
    std::map<std::string, std::string, std::less<>> m_replies;
    std::vector<std::string> m_commands;
    platform::Event m_stop;
    platform::Thread m_thread;
};
