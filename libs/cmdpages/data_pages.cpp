#include "libs/cmdpages/data_pages.h"

#include "libs/commondlg/signs/known_services.h"
#include "platform/base/text.h"

namespace {

// The services of this network. One that is gone from it stays in commands that are edited.
Field ServiceField(const char* label, bool choosesFirst) {
    const std::vector<std::string> services = ConfiguredServices();
    return {
        .kind = Field::Choice,
        .label = label,
        .number = choosesFirst && !services.empty() ? 0 : -1,
        .options = OptionsOf(services),
        .takesOthers = true,
    };
}

Field PortField(const char* label, const char* format, int chosen) {
    return {
        .kind = Field::Choice,
        .label = label,
        .text = "0",
        .number = chosen,
        .options = CountedOptions(format, 1, 16),
    };
}

}  // namespace

CLxCmnPPCmdRTD::CLxCmnPPCmdRTD(std::string caption, bool withOffset)
    : CLxCmnPPCmdWizard("Select Options", std::move(caption)) {
    Add(ServiceField("Service:", true));
    Add(PortField("RTD Input:", "Input %d", 0));
    Add({.label = "Data:"});
    Add({.kind = Field::Digits, .label = "Offset:", .isShown = withOffset, .mayMiss = true});
}

// --- The options of numbers that run

Field CLxCmnPPDlgCmdAdv::List(const char* label, std::vector<std::string> texts, const char* preset) {
    Field field = {.kind = Field::Choice, .label = label, .options = OptionsOf(std::move(texts)), .takesOthers = true};
    field.Hear(preset);
    return field;
}

CLxCmnPPCmdWizard::Texts CLxCmnPPDlgCmdAdv::GetTokens() const {
    if (!m_isOn.isOn) return {};
    Texts texts = {"1", m_changeTime.Said(), m_interval.Said()};
    if (m_interval.number == 1) {
        texts.insert(texts.end(), {m_seconds.Said(), m_updates.Said()});
    } else {
        texts.insert(texts.end(), {m_packets.Said(), m_updates.Said(), m_stop.Said()});
    }
    return texts;
}

size_t CLxCmnPPDlgCmdAdv::SetTokens(std::span<const std::string> texts) {
    if (!texts.empty()) m_isOn.Hear(texts[0]);
    if (!m_isOn.isOn || texts.size() < 3) return texts.size();
    m_changeTime.Hear(texts[1]);
    m_interval.Hear(texts[2]);
    const std::vector<Field*> rest =
        m_interval.number == 1 ? std::vector{&m_seconds, &m_updates} : std::vector{&m_packets, &m_updates, &m_stop};
    for (size_t i = 0; i < rest.size() && texts.size() >= 3 + rest.size(); ++i) rest[i]->Hear(texts[3 + i]);
    return texts.size();
}

bool CLxCmnPPDlgCmdAdv::Changed() {
    for (Field* field : {&m_changeTime, &m_interval, &m_updates}) field->isEnabled = m_isOn.isOn;
    m_packets.isEnabled = m_stop.isEnabled = m_isOn.isOn && m_interval.number == 0;
    m_seconds.isEnabled = m_isOn.isOn && m_interval.number == 1;
    return false;
}

CLxCmnPPCmdWizard::Texts PageWithOptions::GetTokens() const {
    Texts texts = CLxCmnPPCmdWizard::GetTokens();
    for (std::string& text : m_options.GetTokens()) texts.push_back(std::move(text));
    return texts;
}

size_t PageWithOptions::SetTokens(std::span<const std::string> texts) {
    m_options.SetTokens(texts.subspan(CLxCmnPPCmdWizard::SetTokens(texts)));
    return texts.size();
}

// --- The commands of the capture service

CLxCmnPPCmdSendRtd::CLxCmnPPCmdSendRtd() : PageWithOptions("Set \"SendRealTimeData\" Parameters") {
    const std::string from = "Get Data From:", to = "Send Data To:";
    Add({.kind = Field::Digits, .label = "&Offset:", .group = from});
    Add({.kind = Field::Digits, .label = "&Length:", .group = from});
    Add(ServiceField("&Service:", false)).group = to;
    Add(PortField("&RTD Input:", "Input %d", -1)).group = to;
    Add({.kind = Field::Digits, .label = "RTD Buffer O&ffset:", .group = to});
    Add({.kind = Field::Opener, .label = "&Advanced"});
}

CLxCmnPPCmdSRtd::CLxCmnPPCmdSRtd() : PageWithOptions("Set \"OutputStandardRTD\" Parameters") {
    Add({.kind = Field::Digits, .label = "&Offset:"});
    Add({.kind = Field::Digits, .label = "&Length:"});
    Add(PortField("Ou&tput:", "Output %d", -1));
    m_frame = &Add({.label = "Frame Number:"});
    Add({.kind = Field::Opener, .label = "&Advanced"});
}

CLxCmnPPCmdWizard::Fault CLxCmnPPCmdSRtd::Check() const {
    const int frame = platform::LeadingInt(m_frame->text);
    return frame < 0 || frame > 999 ? Fault{"Frame number must be from 0 to 999.", m_frame} : Fault();
}

// --- Messages for signs

namespace {

enum Message {
    BlankSign,
    SignDimming,
    StartSequence,
    SelectFrame,
    SendRtdData,
    CaptureRtd,
    StartSchedule,
    EndSchedule,
    BlankRtd,
    StartLongSequence,
    StartLongSchedule,
    CaptureLongSeqRtd,
};

// "0 - Don't Update" is 0 in a command.
std::vector<Field::Option> NumberedOptions(const std::vector<std::string>& texts) {
    std::vector<Field::Option> options;
    for (const std::string& text : texts) options.push_back({text, std::to_string(options.size())});
    return options;
}

Field OneOf(const char* label, const std::vector<std::string>& texts, const char* missing) {
    return {
        .kind = Field::Choice,
        .label = label,
        .number = -1,
        .options = NumberedOptions(texts),
        .missing = missing,
    };
}

constexpr char kLibrary[] = "Library name length must be %d characters or less";
constexpr char kSequence[] = "Sequence name length must be %d characters or less";
constexpr char kSchedule[] = "Schedule name length must be %d characters or less";

// The short messages have names of 8 characters.
Field FileName(const char* label, const char* tooLong, Message message) {
    const int longest = message >= StartLongSequence ? 32 : 8;
    return {
        .label = label,
        .longest = static_cast<size_t>(longest),
        .tooLong = platform::Format(tooLong, longest),
    };
}

const Field kSignNumber = {.label = "Sign Number:", .place = Field::NextPart};

std::vector<Field> BufferFields() {
    return {
        OneOf("Buffer Dest:", {"0 - Display Buffer", "1 - Capture Buffer", "2 - Both Buffers"},
              "Select buffer destination."),
        OneOf("Update Mode:", {"0 - Don't Update", "1 - Update"}, "Select update mode."),
    };
}

std::vector<Field> FieldsOf(Message message) {
    std::vector<Field> fields;
    // In the right half of the page.
    const auto right = [](Field field) {
        field.place = Field::NextColumn;
        return field;
    };
    switch (message) {
        case BlankSign:
        case EndSchedule:
            return {kSignNumber};
        case SignDimming:
            return {kSignNumber, OneOf("Dimming:",
                                       {"0 - Manual Dim", "1 - Manual Bright", "2 - Photocell Direct",
                                        "3 - Photocell Remote", "4 - Scheduled Dimming"},
                                       "Select dimming mode.")};
        case StartSequence:
        case StartLongSequence:
            return {
                kSignNumber,
                OneOf("Display Mode:", {"0 - Continuous", "1 - Single Step", "2 - Selected Frame"},
                      "Select display mode."),
                {.label = "# of Times:"},
                right({.label = "Drive Letter:"}),
                FileName("Seq Library:", kLibrary, message),
                FileName("Seq Name:", kSequence, message),
            };
        case SelectFrame:
            return {kSignNumber, {.label = "Frame Number:"}};
        case SendRtdData: {
            const std::string from = "Get Data From:", to = "Send Data To:";
            fields = {{.label = "Offset:", .group = from}, {.label = "Length:", .group = from}};
            for (Field& field : BufferFields()) fields.push_back(field);
            fields.push_back({.label = "RTD Offset:"});
            for (size_t i = 2; i < fields.size(); ++i) fields[i].group = to;
            fields[2].place = Field::NextColumn;
            fields.push_back({.kind = Field::Opener, .label = "Advanced"});
            return fields;
        }
        case CaptureRtd:
        case CaptureLongSeqRtd:
            return {
                kSignNumber,
                {.label = "Source Drive:"},
                FileName("Source Library:", kLibrary, message),
                FileName("Source Seq:", kSequence, message),
                {.label = "Source Frame:"},
                right(OneOf("Delete Existing Seq:", {"0 - Don't Delete", "1 - Delete"},
                            "Select \"Delete existing\" option.")),
                {.label = "Dest Drive:"},
                FileName("Dest Library:", kLibrary, message),
                FileName("Dest Seq:", kSequence, message),
                {.label = "Dest Frame:"},
            };
        case StartSchedule:
        case StartLongSchedule:
            return {
                kSignNumber,
                {.label = "Drive Letter:"},
                FileName("Sched Library:", kLibrary, message),
                FileName("Sched Name:", kSchedule, message),
            };
        case BlankRtd:
            fields = BufferFields();
            fields[0].place = Field::NextPart;
            for (int pair = 0; pair < 8; ++pair) {
                fields.push_back({.label = "Offset / Length:", .place = pair == 3 ? Field::NextColumn : Field::Below});
                fields.push_back({.place = Field::Beside});
            }
            return fields;
    }
    return {};
}

}  // namespace

CLxCmnPPCmdERtd::CLxCmnPPCmdERtd()
    : PageWithOptions("Set \"OutputEnhancedRTD\" Parameters"),
      m_command(Add({
          .kind = Field::Choice,
          .label = "&Command:",
          .number = -1,
          .options =
              NumberedOptions({"000 - Blank Sign", "001 - Sign Dimming", "002 - Start Sequence", "003 - Select Frame",
                               "004 - Send RTD Data", "005 - Capture RTD", "006 - Start Schedule", "007 - End Schedule",
                               "008 - Blank RTD", "009 - Start Long Sequence", "010 - Start Long Schedule",
                               "011 - Capture Long Seq RTD"}),
          .missing = "Select Command.",
      })) {
    Add(PortField("&Output:", "Output %d", -1)).missing = "Select Port.";
}

CLxCmnPPCmdWizard::Texts CLxCmnPPCmdERtd::GetTokens() const {
    return m_command.number == SendRtdData ? PageWithOptions::GetTokens() : CLxCmnPPCmdWizard::GetTokens();
}

size_t CLxCmnPPCmdERtd::SetTokens(std::span<const std::string> texts) {
    if (texts.size() < 2) return texts.size();
    CLxCmnPPCmdWizard::SetTokens(texts.first(2));
    Changed();
    return PageWithOptions::SetTokens(texts);
}

bool CLxCmnPPCmdERtd::Changed() {
    if (m_command.number == m_shown) return false;
    m_shown = m_command.number;
    Fields().resize(2);
    for (Field& field : FieldsOf(static_cast<Message>(m_shown))) Add(std::move(field));
    return true;
}
