// The live contents of data frames: texts and pictures that come from outside, the time, the date, temperatures.
//
//     DataFields fields(live, dataPath, sign);       // for all frames of a sign
//     fields.Begin(frame);                           // a data frame comes on
//     fields.DrawFields(picture, background, true);  // onto its picture; later on only what changed
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "common/bulb_layout.h"
#include "libs/playback/frame_player.h"
#include "platform/base/file_time.h"
#include "platform/time/clock.h"

class CLxDataFrame;

// Where the contents come from. Inputs, sensors and positions count from 0.
class LiveData {
public:
    virtual ~LiveData() = default;

    // Whether an input's data may have changed since this was asked last.
    virtual bool TestAndClearChange(uint32_t input) = 0;

    // False when the range is not wholly within the input's data.
    virtual bool GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) = 0;

    // Whether fields of a frame that comes on now show their sample texts where GetData refuses. Else they stay empty.
    virtual bool ShowsSamples() { return false; }

    virtual uint32_t GetTemperatureFreq(uint32_t sensor) = 0;  // nine for a kelvin; 0 when none is known

    // Told some time before pictures are drawn, by those who know when that will be: what has to be fetched from
    // elsewhere is there then. True as long as it is on its way.
    virtual void Refresh() {}
    virtual bool IsRefreshing() { return false; }

    virtual int64_t Now() const { return platform::FileTimeNow(); }
};

// Used by one thread at a time, and not under a lock that others wait for.
class DataFields final : public FieldPainter {
public:
    // Pictures come from files, which may take long: after `patience` milliseconds they are drawn later.
    DataFields(LiveData& live, std::string_view dataPath, const SignSize& sign, int patience = 200);
    ~DataFields() override;

    // Takes over the fields and fonts of a frame, as they stand in its file.
    void Begin(const CLxDataFrame& frame);

    // Without a background (empty) what a field covered before stays below a transparent one.
    bool DrawFields(std::span<std::byte> picture, std::span<const std::byte> background, bool all) override;

    uint32_t FieldsDrawn() const;  // by all calls so far

private:
    struct State;
    std::unique_ptr<State> m_state;
};
