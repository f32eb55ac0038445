// Capture files for tests.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <gtest/gtest.h>

#include "libs/commands/commands.h"
#include "libs/datafile/capture_file.h"
#include "platform/files/file.h"
#include "platform/store/archive.h"

namespace captureservice {

// `place` is the offset of a byte in between, or the length at which a transmission ends.
inline CLxFileCRtdSync Rule(int type, int first, int last, int place = 0) {
    CLxFileCRtdSync rule;
    rule.SetType(type);
    rule.SetRangeFirst(first);
    rule.SetRangeLast(last);
    if (type == CLxFileCRtdSync::kOffset) rule.SetOffset(place);
    if (type == CLxFileCRtdSync::kEnd) rule.SetEndLength(place);
    return rule;
}

inline CLxFileCRtdTrans Transmission(const std::vector<CLxFileCRtdSync>& rules,
                                     const std::vector<std::string_view>& commands = {}) {
    CLxFileCRtdTrans transmission;
    for (const CLxFileCRtdSync& rule : rules) transmission.AddSync(-1, rule);
    for (std::string_view line : commands) {
        const auto stored = commands::Stored(commands::Parse(commands::Dialect::Capture, line));
        EXPECT_TRUE(stored) << line;
        transmission.AddCmd(-1, stored.value_or(CLxFileCRtdCmd()));
    }
    return transmission;
}

// From STX to ETX.
inline CLxFileCRtdTrans Framed(const std::vector<std::string_view>& commands = {}) {
    return Transmission({Rule(CLxFileCRtdSync::kStart, 2, 2), Rule(CLxFileCRtdSync::kEnd, 3, 3)}, commands);
}

inline CLxFileCRtdPort Port(int type, int number) {
    CLxFileCRtdPort port;
    port.SetType(type);
    port.SetPort(number);
    port.SetBaud(9600);
    return port;
}

struct TestCapture {
    CLxFileCRtdPort input = {};
    std::vector<CLxFileCRtdPort> outputs = {};
    std::vector<CLxFileCRtdTrans> transmissions = {};
    int longest = 200;

    CLxFileCRtd File() const {
        CLxFileCRtd file;
        *file.GetInputPtr() = input;
        for (const CLxFileCRtdPort& output : outputs) file.AddOutput(-1, output);
        for (const CLxFileCRtdTrans& transmission : transmissions) file.AddTrans(-1, transmission);
        file.SetMaxTransLength(longest);
        return file;
    }
    std::string Save(std::string path) const {
        platform::ArchiveWriter archive;
        File().Serialize(archive);
        EXPECT_EQ(platform::WriteWhole(path, archive.Data()), 0u);
        return path;
    }
};

}  // namespace captureservice
