/*
 * Turns a command for a sign into a call on m_services, chosen by the command's id, with its
 * arguments read as text or numbers. Run notes the frame that a sequence command names, then hands
 * the command and this object to commands::Run. Do holds the table of operations and leaves the
 * choice of a frame to SelectFrame. The two share m_frame: Run and SelectFrame both write it, and
 * SelectFrame passes what it finds there to SelectedFrame.
 */
#include "libs/commands/run.h"
#include "libs/facades/sign_service.h"

namespace commands {

bool SignServices::Run(const Command& command) {
    const bool isSequence =
        command.id == Id::PlaySequence || command.id == Id::SetDefaultSequence || command.id == Id::QueueSequence;
    // The frame is the argument at index 2, so there must be at least three; a shorter sequence
    // command leaves m_frame as it was.
    if (isSequence && command.arguments.size() > 2) m_frame = command.Number(2);  // also where the mode is at fault
    return commands::Run(command, *this);
}

bool SignServices::Do(const Command& command) {
    const auto text = [&](size_t argument) { return command.Text(argument); };
    const auto number = [&](size_t argument) { return command.Number(argument); };

// An operation on the command's sign, with the other arguments that it takes.
#define DO(name, operation, ...) \
    case Id::name:               \
        return m_services.operation(command.server, command.sign __VA_OPT__(, ) __VA_ARGS__)

    // Without further arguments __VA_OPT__ drops the comma: StopSequence becomes
    // m_services.StopSequence(command.server, command.sign). Arguments are read in the chosen case
    // alone, so a command needs just those of its own operation.
    switch (command.id) {
        DO(PlaySequence, PlaySequence, text(0), number(1), number(2));
        DO(SetDefaultSequence, SetDefaultSequence, text(0), number(1), number(2));
        DO(QueueSequence, QueueSequence, text(0), number(1), number(2));
        DO(StopSequence, StopSequence);
        DO(BlankSign, BlankSign);
        DO(PlaySchedule, PlaySchedule, text(0));
        DO(EndSchedule, EndSchedule);
        DO(OpenWindow, SetWindowState, number(0), number(1), number(2), number(3));
        DO(QueueOpenWindow, QueueWindowState, number(0), number(1), number(2), number(3));
        // A flag, not a count: 0 gives 1, and any other number, such as 5, gives -1.
        DO(SingleStep, SingleStep, number(0) ? -1 : 1);
        DO(NextQueueItem, NextItem);
        DO(ClearQueue, ClearQueue);
        DO(SetDimming, SetDimming, static_cast<tag_LX_SIGN_DIM_MODE>(number(0)), number(1));
        DO(SendCalibrationFile, SendCalibrationFile, number(0));
        DO(SendSignConfig, SendSignConfig, number(0));

        DO(RxSetBrightness, RxSetBrightness, number(0));
        DO(RxSetContrast, RxSetContrast, number(0));
        DO(RxSetHue, RxSetHue, number(0));
        DO(RxSetSaturation, RxSetSaturation, number(0));
        DO(RxSetFormat, RxSetFormat, number(0));
        DO(RxSetInput, RxSetInput, number(0));
        DO(RxSetSource, RxSetSource, number(0));
        DO(RxSetViewableArea, RxSetViewableArea, number(0), number(1), number(2), number(3));
        DO(RxSetWindow, RxSetWindow, number(0), number(1), number(2), number(3));
        DO(RxSetWindowArea, RxSetWindowArea, number(0), number(1), number(2), number(3));
        DO(RxSetKeyLevels, RxSetKeyLevels, number(0), number(1), number(2), number(3));
        DO(RxSetGammaCorrection, RxSetGammaCorrection, number(0));
        DO(RxSetGammaValue, RxSendGammaValue, number(0));
        DO(RxSetBlackLevel, RxSendBlackLevel, number(0));
        DO(RxSetFrameMode, RxSendFrameMode, number(0));
        DO(RxSetDeintMode, RxSendDeintMode, number(0));
        DO(RxSetBlueOnlyMode, RxSendBlueOnlyMode, static_cast<char>(number(0)));
        DO(RxSetFrameDelay, RxSendFrameDelay, number(0));
        DO(RxSetLineWidth, RxSendLineWidth, number(0));
        DO(RxSetColorCorrection, RxSendColorCorrection, number(0), number(1));

        case Id::SelectFrame:
            return SelectFrame(command);
        case Id::SetRealTimeData:
            // The command counts from 1 and the service from 0, so 1 is passed on as 0. The call
            // takes no sign, so DO does not fit.
            return m_services.SetRealTimeDataString(command.server, number(0) - 1, text(1), number(2), 0);
        case Id::SendRTDPortData:
            return m_services.SendRealTimeDataPortString(command.server, number(0) - 1, text(1));
        default:
            return false;
    }
#undef DO
}

bool SignServices::SelectFrame(const Command& command) {
    SignFrameStatus status;
    // The status is asked for only while both m_frame and the command's first number are 0. A
    // failed request, or another mode, leaves m_frame at 0.
    if (m_frame == 0 && command.Number(0) == 0 && m_services.GetFrameStatus(command.server, command.sign, status) &&
        status.mode == LX_PLAY_SEL_FRAME)
        m_frame = status.count;
    // Kept before the service answers, so the next call starts from this frame even if the service
    // returns false.
    m_frame = SelectedFrame(command, m_frame);
    return m_services.SelectFrame(command.server, command.sign, m_frame);
}

bool SignServices::SendToVideoUnit(const Command& command, const std::vector<std::string>& lines) {
    bool result = true;
    for (const std::string& line : lines) {
        platform::OutBytes reply(128);
        // A failure does not stop the loop: the remaining lines are still sent, and one false
        // makes the whole result false. With no lines the result is true.
        result &= m_services.RxSendCommand(command.server, command.sign, line, reply, "OK");
    }
    return result;
}

}  // namespace commands
