#include "services/sign/data/txd_output.h"

#include <optional>

#include "platform/testing/virtual_line.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::kTicksPerMillisecond;
using platform::Ticks;

class TxdOutput : public testing::Test {
protected:
    ~TxdOutput() override { m_output.Stop(); }

    void Start(uint32_t type, const char* source) {
        auto key = SuiteKey("TXD\\Output2");
        key.SetNumber("Source_Type", type);
        key.SetText("Source", source);
        ASSERT_TRUE(m_output.Start(2, m_service, m_service.inputs));
        platform::Sleep(1);
    }

    SignComputer m_computer{{.isDriven = true}};
    ServiceContext& m_service = m_computer.Service();
    CTxdOutput& m_output = m_service.outputs[1];
    std::optional<platform::VirtualLine> m_line{"COM2"};
};

TEST_F(TxdOutput, SendsInOrderWhenDue) {
    Start(1, "COM2");
    const int64_t start = Ticks();
    m_output.Enqueue("now", 0);
    EXPECT_EQ(m_line->Receive(3), "now");
    EXPECT_EQ(Ticks(), start);
    m_output.Enqueue("later", start + 500 * kTicksPerMillisecond);
    m_output.Enqueue(" overdue", start);
    EXPECT_EQ(m_line->Receive(13), "later overdue");
    EXPECT_EQ(Ticks(), start + 500 * kTicksPerMillisecond);
}

TEST_F(TxdOutput, SendsToALineThatIsPluggedInAgain) {
    Start(1, "COM2");
    m_line.reset();
    m_output.Enqueue("lost", 0);
    platform::Sleep(1000);
    m_line.emplace("COM2");
    m_output.Enqueue("again", 0);
    EXPECT_EQ(m_line->Receive(5), "again");
}

TEST_F(TxdOutput, SendsThroughAnInput) {
    CLxRegistry::SetInputParams(3, {.sourceType = InputSettings::Serial, .source = "COM2", .size = 64});
    ASSERT_TRUE(StartInput(m_service, 3));
    Start(3, "RTD3");
    m_output.Enqueue("data", 0);
    EXPECT_EQ(m_line->Receive(4), "data");
    m_service.inputs[2].Stop();
    m_output.Enqueue("lost", 0);
    platform::Sleep(1);
}

TEST_F(TxdOutput, CountsWhatDoesNotOpen) {
    const struct {
        uint32_t type;
        const char* source;
        uint32_t errors;
    } cases[] = {{0, "", 0}, {9, "COM2", 0}, {1, "COM", 1}, {3, "RTD17", 1}, {3, "RTD", 1}};
    for (const auto& one : cases) {
        m_service.startErrors = 0;
        Start(one.type, one.source);
        m_output.Enqueue("lost", 0);
        EXPECT_EQ(m_service.startErrors, one.errors) << one.type << one.source;
    }
}

}  // namespace

}  // namespace signservice
