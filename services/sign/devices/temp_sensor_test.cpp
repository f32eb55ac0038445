/*
 * Runs the temperature sensor against a test computer and checks the frequency it offers while its
 * card works, is reset and comes back, and where none is set up or there. The fixture stores the
 * settings before it starts the sensor, then looks every 5 seconds.
 */
#include "services/sign/devices/temp_sensor.h"

#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "services/sign/card/card_control.h"
#include "services/sign/card/card_start.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using testing::ElementsAre;

class TempSensor : public testing::Test {
protected:
    void StartOn(std::string_view device, int32_t offset = 0) {
        auto key = SuiteKey("Temp Sensor\\Sensor1");
        key.SetText("Device", device);
        // An offset of -18 is stored as 4294967278 and has to come back as -18.
        key.SetNumber("OffsetFreq", static_cast<uint32_t>(offset));
        m_sensor.Start(1, m_computer.Service());
        platform::Sleep(100);
    }

    // What it offers after each of its readings.
    std::vector<uint32_t> Readings(int count) {
        std::vector<uint32_t> readings;
        for (; count > 0; --count) {
            platform::Sleep(5000);
            readings.push_back(m_sensor.GetTemperatureFreq());
        }
        return readings;
    }

    SignComputer m_computer{{.isDriven = true}};
    // Declared after the computer, so destroyed before it, as the sensor's thread uses its log.
    CTempSensor m_sensor;
};

TEST_F(TempSensor, GoesWithTheTemperature) {
    m_computer.SetSign("Main", {.hasCard = true});
    CSign& sign = m_computer.StartSign("Main");
    const platform::Device card = DownloadController(sign, {});
    m_computer.CardOf("Main")->SetTemperature(5);
    StartOn(sign.Config().device, -18);
    // 5 C is 278 K: 278 * 9 - 18 = 2484. The average nears it from 2600.
    EXPECT_THAT(Readings(6), ElementsAre(2549, 2516, 2496, 2488, 2485, 2484));

    ASSERT_EQ(DriverIoctl(card, kCardReset, {}), 0u);
    // The offset is not added to the 0 of a failure.
    EXPECT_THAT(Readings(2), ElementsAre(0, 0));
    DownloadController(sign, {});
    m_computer.CardOf("Main")->SetTemperature(5);
    // The old average is gone, so the first good reading counts in full.
    EXPECT_THAT(Readings(2), ElementsAre(2484, 2484));
    m_sensor.Stop();
}

TEST_F(TempSensor, HasAMildDayWhereNoneIsSetUp) {
    m_sensor.Start(1, m_computer.Service());
    EXPECT_EQ(m_sensor.GetTemperatureFreq(), 2600u);
    EXPECT_EQ(m_computer.Service().startErrors, 0u);
    StartOn("\\\\.\\Mavec_3");
    EXPECT_THAT(Readings(2), ElementsAre(0, 0)) << "its card is missing";
    // Two readings failed, but that counts as one error.
    EXPECT_EQ(m_computer.Service().startErrors, 1u);
}

}  // namespace

}  // namespace signservice
