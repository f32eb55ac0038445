// The live data of this computer's sign service, for previews. While it does not run, data fields show their sample
// texts.
//
// A preview draws what is known, and the service is asked in the background. Whoever makes the same pictures in a
// thread of its own, ahead of their time, takes the data as they are now.
#pragma once

#include <QObject>
#include <array>
#include <cstdint>
#include <map>
#include <string>

#include "libs/playback/data_fields.h"

// What is known at one moment, for threads that make the pictures of a preview ahead of their time.
class StillServiceData final : public LiveData {
public:
    int64_t now = LiveData::Now();  // for clocks; whoever makes the pictures moves it on

    bool ShowsSamples() override { return m_showsSamples; }
    bool TestAndClearChange(uint32_t) override { return false; }
    bool GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) override;
    uint32_t GetTemperatureFreq(uint32_t sensor) override { return m_temperatures[sensor]; }
    int64_t Now() const override { return now; }

private:
    friend class ServiceData;
    bool m_showsSamples = true;
    std::array<std::string, kDataInputs> m_inputs;
    std::map<uint32_t, uint32_t> m_temperatures;
};

class ServiceData final : public LiveData {
public:
    ServiceData() { AskForNews(); }

    StillServiceData AsItIs() const;

    void Refresh() override { AskForNews(); }
    bool IsRefreshing() override;  // never for a service that has not answered before

    bool ShowsSamples() override;
    bool TestAndClearChange(uint32_t input) override;
    bool GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) override;
    uint32_t GetTemperatureFreq(uint32_t sensor) override;

private:
    static constexpr int32_t kUnread = -1;

    struct Input {
        int32_t changes = kUnread;  // the service's counter when the data was read
        std::string data = {};      // all of it; empty for an input that is not in use
        bool isNew = false;
    };
    // That every sign may have.
    static inline const std::map<uint32_t, uint32_t> kSensors{{0, 0}, {1, 0}, {2, 0}, {3, 0}};

    struct News {
        std::map<uint32_t, Input> inputs;  // that have changed
        std::map<uint32_t, uint32_t> temperatures;
    };

    void AskForNews();

    bool m_isConnected = false;
    std::array<Input, kDataInputs> m_inputs;
    std::map<uint32_t, uint32_t> m_temperatures = kSensors;  // by their number, with those that were asked for
    QObject m_asker;
};
