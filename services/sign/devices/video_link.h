// Controls the video unit of a sign: a processor on a serial line that shows the sign's own content, live video, or
// both. It is slow, so what it was told is remembered here and read from here.
//
// Sending gives 0 or a failure: 1 not written, 2 no echo, 3 an unknown answer, 4 the sign has no unit, 16 out of range,
// 17 syntax, 18 size, 19 invalid, 20 too few parameters; 50 and 87 refuse a value before it is sent.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "platform/base/error.h"
#include "platform/link/parameters.h"

namespace signservice {

class SignBase;
class StoredState;

class CRavexLink {
public:
    using Value = int32_t;

    CRavexLink(SignBase& sign, StoredState& stored);
    ~CRavexLink();  // the sign's stop event must be set

    void Start();  // the thread waits for Resume
    void Resume();
    bool Wait(int milliseconds);
    bool IsOpen() const;    // the sign has a unit, and its line could be opened
    bool IsSilent() const;  // the unit did not answer when it was asked last

    platform::Error SendFormat(Value format);
    platform::Error SendInput(Value input);
    platform::Error SendSource(Value source);
    platform::Error SendViewableArea(Value a, Value b, Value c, Value d);
    platform::Error SendWindowArea(Value a, Value b, Value c, Value d);
    platform::Error SendWindow(Value a, Value b, Value c, Value d);
    platform::Error SendBrightness(Value value);
    platform::Error SendContrast(Value value);
    platform::Error SendHue(Value value);
    platform::Error SendSaturation(Value value);
    platform::Error SendKeyLevels(Value a, Value b, Value c, Value d);
    platform::Error SendGammaCorrection(Value value);
    platform::Error SendGammaValue(Value tenths);
    platform::Error SendBlackLevel(Value value);
    platform::Error SendTimeConstMode(char mode);
    platform::Error SendFrameMode(Value mode);
    platform::Error SendDeintMode(Value mode);
    platform::Error SendBlueOnlyMode(char mode);
    platform::Error SendFrameDelay(Value value);
    platform::Error SendLineWidth(Value value);
    platform::Error SendColorCorrection(Value a, Value b);
    platform::Error SendVerticalFilter(Value value);
    platform::Error SendHorizontalFilter(Value value);

    platform::Error SendSignConfig();
    platform::Error SendCommand(std::string_view command, platform::OutBytes& reply, std::string_view expected);
    platform::Error QueryConfig(platform::OutBytes& text);
    platform::Error GetStatus(platform::OutBytes& text);

    // What the link's own thread sees to, as soon as the unit takes it.
    void PostDimming(uint8_t level);  // 0 to 127, the brightest
    void PostSource(Value source);    // unless somebody selects another one meanwhile

    // By the sign's own picture, until whoever asked for it uncovers it again, or somebody selects a source while a
    // program covers it. Waits for it, but not for long.
    void CoverVideo(std::string_view program = {});
    void UncoverVideo(std::string_view program = {});

    // What the unit was last told, or told itself; -1 where it is not known. The source is the one that people have
    // selected, also while it is covered.
    uint32_t GetChangeCount() const;
    void ReadFmtInpSrc(Value& format, Value& input, Value& source) const;
    void ReadViewableArea(Value& a, Value& b, Value& c, Value& d) const;
    void ReadWindowArea(Value& a, Value& b, Value& c, Value& d) const;
    void ReadWindow(Value& a, Value& b, Value& c, Value& d) const;
    void ReadBCHS(Value& brightness, Value& contrast, Value& hue, Value& saturation) const;
    void ReadKeyLevels(Value& a, Value& b, Value& c, Value& d) const;
    void ReadGammaData(Value& isCorrected, Value& tenths, Value& blackLevel) const;
    void ReadTimeConstMode(char& mode) const;
    void ReadVideoModes(Value& frameMode, Value& deintMode) const;
    void ReadBlueOnlyMode(char& mode) const;
    void ReadFrameDelay(Value& value) const;
    void ReadLineWidth(Value& value) const;
    void ReadColorCorrection(Value& a, Value& b) const;
    void ReadVerticalFilter(Value& value) const;
    void ReadHorizontalFilter(Value& value) const;

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace signservice
