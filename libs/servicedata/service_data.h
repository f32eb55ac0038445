// The live data of this computer's sign service, for previews. While it does not run, data fields show their sample
// texts.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "libs/facades/sign_service.h"
#include "libs/playback/data_fields.h"

class ServiceData final : public LiveData {
public:
    bool ShowsSamples() override;
    bool TestAndClearChange(uint32_t input) override;
    bool GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) override;
    uint32_t GetTemperatureFreq(uint32_t sensor) override;

    CLxCmnSS& Service() { return m_service; }

private:
    CLxCmnSS m_service;
    bool m_isConnected = false;  // when the frame came on
    std::array<int32_t, kDataInputs> m_changes{};
};
