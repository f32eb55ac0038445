// The live data of this computer's sign service, for previews. While it does not run, data fields show their sample
// texts.
//
// A preview never waits for the service: it draws what is known, and the service is asked in the background as often as
// the preview looks. Make it before the preview begins, so that the first frame has its data.
#pragma once

#include <QObject>
#include <array>
#include <cstdint>
#include <map>
#include <string>

#include "libs/playback/data_fields.h"

class ServiceData final : public LiveData {
public:
    ServiceData() { AskForNews(); }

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
    struct News {
        std::map<uint32_t, Input> inputs;  // that have changed
        std::map<uint32_t, uint32_t> temperatures;
    };

    void AskForNews();

    bool m_isConnected = false;
    std::array<Input, kDataInputs> m_inputs;
    std::map<uint32_t, uint32_t> m_temperatures;  // by sensor, of those that were asked for
    QObject m_asker;
};
