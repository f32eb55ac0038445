// The form of the test program: how its messages travel and look, and a list of what went out and came back.
#pragma once

#include <QFormLayout>
#include <QListWidget>
#include <QWidget>
#include <memory>

#include "apps/rtdtest/test_doc.h"
#include "apps/rtdtest/test_sender.h"
#include "platform/window/data_exchange.h"
#include "platform/window/posted_calls.h"
#include "platform/window/window_timer.h"

namespace rtdtest {

class CLxRtdTestView : public QWidget, public platform::View, private platform::DataExchange {
public:
    enum {
        kSource = 1000,
        kSourceType,
        kProtocol,
        kList = 1008,
        kStartTimer = 1015,
        kStopTimer,
        kAsksForReply,
        kFormatsTimer = 1020,
        kSendsColor,
        kFlashes,
        kSendsFont,
        kRed = 1030,
        kGreen = 1032,
        kBlue = 1034,
        kWhite = 1036,
        kFont = 1038,
        kTimeOfDay = 1041,
        kNode = 1046,
        kAddress = 1048,
        kBaudRate = 1079,
        kParity,
        kSign,
        kInput,
        kDataBits = 1233,
    };

    explicit CLxRtdTestView(CLxRtdTestDoc& document);

private:
    void MakeForm();
    void BindValues();
    void HandleCommands();

    bool TakeValues();   // what the form says now; false after a message about what won't do
    void TypeChanged();  // shows the fields of the chosen way, and its sources
    void UseSource();    // starts the sender anew when it is another way
    void AskForSigns();

    void Send(uint32_t type, bool isQuiet = false);
    void Show(RtdSender::Line line, const std::string& text);

    void StartTimer(int button);
    void StopTimers();
    void Tick();

    TestSettings& m_settings;
    CommandValues m_values;
    std::string m_address;  // of an IP socket; empty for everybody

    QFormLayout* m_way = nullptr;
    QListWidget* m_list = nullptr;
    bool m_monitors = true;

    int m_timer = 0;  // the button that started the one that runs
    int m_tenths = 0;
    platform::WindowTimer m_ticks;
    bool m_isTicking = false;

    platform::Topic m_service{this};
    std::unique_ptr<RtdSender> m_sender;
    std::string m_sentTo;  // the way of the present sender
};

}  // namespace rtdtest
