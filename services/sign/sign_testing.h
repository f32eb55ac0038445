// A computer with signs, for tests and benchmarks:
//
//     SignComputer computer({.isDriven = true});
//     computer.SetSign("Main", {.columns = 96, .hasCard = true});
//     SaveSequence("C:\\Intro.SQX", computer.ConfigOf("Main"), 3);
//     CSign& sign = computer.StartSign("Main");
//     computer.Resume();
//     sign.PlaySequence("C:\\Intro.SQX", LX_PLAY_CONTINUOUS, 0, Store::No);
//     platform::Sleep(1000);
//     computer.CardOf("Main")->Picture()
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include <gtest/gtest.h>

#include "driver/card/virtual_cards.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/registry.h"
#include "libs/datafile/sequence_file.h"
#include "platform/files/file.h"
#include "platform/store/settings.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

inline platform::SettingsKey MachineKey(std::string_view path) {
    return *platform::SettingsKey::Create(platform::Hive::Machine, path);
}

// Below the suite's own key: "Signs\Main".
inline platform::SettingsKey SuiteKey(std::string_view path) {
    return MachineKey(std::string(platform::kProductKey) + "\\" + std::string(path));
}

// A saved sequence of graphic frames. `draw` gets each of them, from 1, dark and without effects or hold time.
inline void SaveSequence(std::string_view path, const SignConfig& sign, int frames,
                         const std::function<void(int number, CLxGphFrame& frame)>& draw = {}) {
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate(path, static_cast<uint16_t>(sign.rows), static_cast<uint16_t>(sign.columns), sign.color,
                                sign.pixelTech));
    for (int number = 1; number <= frames; ++number) {
        ASSERT_EQ(file.AddFrame(FourCC("grp "), -1), number);
        if (draw) draw(number, dynamic_cast<CLxGphFrame&>(*file.Frame(number)));
    }
    ASSERT_TRUE(file.Update()) << file.GetPtrToErrorString();
}

struct TestSign {
    uint32_t rows = 16;
    uint32_t columns = 80;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    tag_LX_PIXEL_TECH pixelTech = LX_LED;
    bool hasCard = false;  // a virtual one of its own
};

class SignComputer {
public:
    struct Options {
        bool isDriven = false;  // time goes by itself, see platform/time/clock.h
    };

    SignComputer() : SignComputer(Options()) {}
    explicit SignComputer(Options options) {
        if (options.isDriven) m_clock.emplace();
    }

    // Before the first sign is started.
    void SetSign(std::string_view name, const TestSign& sign = {}) {
        SignSettings settings;
        CLxRegistry::GetSignConfig(name, settings);  // what a test has set before stays
        settings.rows = sign.rows;
        settings.columns = sign.columns;
        settings.color = sign.color;
        settings.pixelTech = sign.pixelTech;
        if (sign.hasCard) {
            const std::string card = "Mavec_" + std::to_string(m_cardCount);
            CLxRegistry::SetDriverConfig(card, {.board = ++m_cardCount});
            settings.device = "\\\\.\\" + card;
            settings.dodeType = 3;
        }
        CLxRegistry::SetSignConfig(name, settings);
        if (!sign.hasCard) return;
        platform::MakeFolder("C:\\ORVID");
        EXPECT_EQ(platform::WriteWhole("C:\\ORVID\\C256P1a.mav", kVirtualCardProgram), 0u);
    }

    SignConfig ConfigOf(std::string_view sign) const { return ReadSignConfig(sign); }

    // Its threads wait for Resume.
    CSign& StartSign(std::string_view name) {
        if (m_cardCount && !m_cards) m_cards.emplace();
        m_service.signs.push_back(std::make_unique<CSign>(m_service));
        CSign& sign = *m_service.signs.back();
        EXPECT_TRUE(sign.Start(name, static_cast<uint32_t>(m_service.signs.size())));
        return sign;
    }
    void Resume() {
        m_service.log.Start(m_service.purgeMonths);
        for (const auto& sign : m_service.signs) sign->Resume();
    }

    ServiceContext& Service() { return m_service; }
    VirtualCard* CardOf(std::string_view sign) { return m_cards ? m_cards->Find(ConfigOf(sign).device) : nullptr; }

private:
    platform::TestRoot m_root;
    std::optional<platform::DrivenClock> m_clock;
    int32_t m_cardCount = 0;
    std::optional<VirtualCards> m_cards;
    ServiceContext m_service;
};

}  // namespace signservice
