// What the data fields of a sign show: the service's inputs and sensors.
#pragma once

#include "libs/playback/data_fields.h"

namespace signservice {

class CSign;

class SignLiveData final : public LiveData {
public:
    // Previews show what is prepared while an input is in preview mode. Frames that are stored take it always.
    enum class Texts { Shown, Captured };

    explicit SignLiveData(const CSign& sign, Texts texts = Texts::Shown) : m_sign(sign), m_texts(texts) {}

    bool TestAndClearChange(uint32_t input) override;
    bool GetData(uint32_t input, uint32_t offset, uint32_t length, std::string& data) override;
    uint32_t GetTemperatureFreq(uint32_t sensor) override;

private:
    const CSign& m_sign;
    const Texts m_texts;
};

}  // namespace signservice
