// Controls the video unit of a sign: a processor on a serial line that shows the sign's own content, live video, or
// both. It is slow, so what it was told is remembered here and read from here.
//
// Sending gives 0 or a failure: 1 not written, 2 no echo, 3 an unknown answer, 4 the sign has no unit, 16 out of range,
// 17 syntax, 18 size, 19 invalid, 20 too few parameters; 50 and 87 refuse a value before it is sent.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "platform/link/parameters.h"

class CSign;

class CRavexLink {
public:
    using Value = int32_t;

    explicit CRavexLink(CSign& sign);
    ~CRavexLink();  // the sign's stop event must be set

    void Start();  // the thread waits for Resume
    void Resume();
    bool Wait(int milliseconds);
    bool IsOpen() const;  // the sign has a unit, and its line could be opened

    int32_t SendFormat(Value format);
    int32_t SendInput(Value input);
    int32_t SendSource(Value source);
    int32_t SendViewableArea(Value a, Value b, Value c, Value d);
    int32_t SendWindowArea(Value a, Value b, Value c, Value d);
    int32_t SendWindow(Value a, Value b, Value c, Value d);
    int32_t SendBrightness(Value value);
    int32_t SendContrast(Value value);
    int32_t SendHue(Value value);
    int32_t SendSaturation(Value value);
    int32_t SendKeyLevels(Value a, Value b, Value c, Value d);
    int32_t SendGammaCorrection(Value value);
    int32_t SendGammaValue(Value tenths);
    int32_t SendBlackLevel(Value value);
    int32_t SendTimeConstMode(char mode);
    int32_t SendFrameMode(Value mode);
    int32_t SendDeintMode(Value mode);
    int32_t SendBlueOnlyMode(char mode);
    int32_t SendFrameDelay(Value value);
    int32_t SendLineWidth(Value value);
    int32_t SendColorCorrection(Value a, Value b);
    int32_t SendVerticalFilter(Value value);
    int32_t SendHorizontalFilter(Value value);

    int32_t SendSignConfig();
    int32_t SendCommand(std::string_view command, platform::OutBytes& reply, std::string_view expected);
    int32_t QueryConfig(platform::OutBytes& text);
    int32_t GetStatus(platform::OutBytes& text);
    void PostDimming(uint8_t level);  // from the frame generator; sent soon by the link's own thread

    // What the unit was last told, or told itself; -1 where it is not known.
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
