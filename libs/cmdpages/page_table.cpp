/*
 * Turns a command id into the wizard pages that ask for its parts. Table maps ids to lists of
 * makers, small functions that build a page when called, and With produces these from a page class
 * and its constructor arguments. PagesOf puts a sign page first where AsksForSign wants one, then
 * calls the makers of the command's row from front to back, so moving a maker within a row changes
 * the command that is written. Nothing is kept between calls: the table is built anew, since some
 * rows depend on the dialect and the interface name.
 */
#include "libs/cmdpages/page_table.h"

#include <functional>
#include <map>

#include "libs/cmdpages/choice_pages.h"
#include "libs/cmdpages/data_pages.h"
#include "libs/cmdpages/interface_pages.h"
#include "libs/cmdpages/sign_pages.h"
#include "libs/cmdpages/value_pages.h"
#include "libs/cmdpages/video_pages.h"
#include "platform/base/text.h"

using commands::Dialect;
using commands::Id;

namespace {

using MakePage = std::function<std::unique_ptr<CLxCmnPPCmdWizard>()>;

// The page class has to be named by the caller, while the types in Setup are deduced. They are
// taken by value, so a literal travels as a plain pointer until the page is made.
template <class Page, class... Setup>
MakePage With(Setup... setup) {
    // Captures copies, because the maker outlives the arguments of this call. They are const
    // inside the lambda and are not moved out, so one maker can build several pages.
    return [=] { return std::make_unique<Page>(setup...); };
}

std::vector<Field::Option> GammaValues() {
    std::vector<std::string> values;
    // Counting in whole tenths ends exactly on "3.5", where adding 0.1 again and again could miss
    // it. 22 gives 22 / 10 = 2 and 22 % 10 = 2, hence "2.2"; there are 26 values.
    for (int tenths = 10; tenths <= 35; ++tenths)
        values.push_back(platform::Format("%1d.%1d", tenths / 10, tenths % 10));
    return OptionsOf(values);
}

// The person sees letters, the command says numbers from 1: 'C' - 'A' + 1 makes "Face C" say "3",
// and the last face says "8".
std::vector<Field::Option> SignFaces() {
    std::vector<Field::Option> faces;
    for (char face = 'A'; face <= 'H'; ++face)
        faces.push_back({std::string("Face ") + face, std::to_string(face - 'A' + 1)});
    return faces;
}

// What follows the page for the sign.
std::map<Id, std::vector<MakePage>> Table(Dialect dialect, const std::string& interfaceName) {
    using Options = std::vector<Field::Option>;
    using Texts = std::vector<std::string>;
    using Range = Field::Range;

    // Shared by three commands: the path comes first, then the mode. The table gets copies of the
    // makers, not finished pages.
    const std::vector<MakePage> play = {With<CLxCmnPPCmdPath>(LX_FILE_SEQUENCE_OR_VIDEO), With<CLxCmnPPCmdMode>()};
    const std::vector<Field::Acceleration> byFifty = {{0, 1}, {2, 50}};

    Texts inputs = {"COMP1", "COMP2", "COMP3", "COMP4", "S-VIDEO1", "S-VIDEO2", "COMPONENT1", "VGA1"};
    // Goes to the end, so the inputs before it keep their places in the list.
    if (dialect != Dialect::Capture) inputs.push_back("SDI1");
    // The names given on this computer are not those of the one that runs a capture file.
    const bool offersNames = dialect != Dialect::Capture;

    // Rows are found by id, so their order has no meaning, and of two rows with one id the map
    // would keep just one. The order within a row does matter, as for the three pages of
    // SelectStats.
    return {
        {Id::PlaySequence, play},
        {Id::SetDefaultSequence, play},
        {Id::QueueSequence, play},
        {Id::PlaySchedule, {With<CLxCmnPPCmdPath>(LX_FILE_SCHEDULE)}},
        {Id::OpenWindow, {With<CLxCmnPPCmdWinCtrl>()}},
        {Id::QueueOpenWindow, {With<CLxCmnPPCmdWinCtrl>()}},
        {Id::SelectFrame, {With<CLxCmnPPCmdSelFrame>()}},
        {Id::SingleStep, {With<CLxCmnPPCmdSStep>()}},
        {Id::SetDimming, {With<CLxCmnPPCmdDimCtrl>()}},
        {Id::SendCalibrationFile, {With<CLxCmnPPCmdCombo>("Select Sign Face", SignFaces())}},
        {Id::SendSignConfig,
         {With<CLxCmnPPCmdCombo>("Select Output Port", Options{{"DODE 3", "1"}, {"Serial", "2"}, {"Both", "3"}})}},
        {Id::SetRealTimeData, {With<CLxCmnPPCmdRTD>("Select parameters to set RTD:", true)}},
        {Id::SendRTDPortData, {With<CLxCmnPPCmdRTD>("Select parameters to send data out RTD port:", false)}},
        {Id::Wait, {With<CLxCmnPPCmdWait>()}},

        {Id::RxSetBrightness, {With<CLxCmnPPCmdRxColor>("Brightness", 255)}},
        {Id::RxSetContrast, {With<CLxCmnPPCmdRxColor>("Contrast", 127)}},
        {Id::RxSetHue, {With<CLxCmnPPCmdRxColor>("Hue", 255)}},
        {Id::RxSetSaturation, {With<CLxCmnPPCmdRxColor>("Saturation", 127)}},
        {Id::RxSetFormat,
         {With<CLxCmnPPCmdSelList>("Select Ravex Video Format", Texts{"AUTO", "NTSC", "PAL", "SECAM"})}},
        {Id::RxSetInput, {With<CLxCmnPPCmdSelList>("Select Ravex Input", inputs)}},
        {Id::RxSetSource,
         {With<CLxCmnPPCmdSelList>("Select Ravex Source", Texts{"ORVID", "VIDEO", "WINDOWED", "OVERLAYED"})}},
        {Id::RxSetViewableArea, {With<CLxCmnPPCmdVArea>()}},
        {Id::RxSetWindow, {With<CLxCmnPPCmdWindow>()}},
        {Id::RxSetWindowArea, {With<CLxCmnPPCmdVArea>("Window Area Settings:")}},
        {Id::RxSetKeyLevels, {With<CLxCmnPPCmdKeyLevels>()}},
        {Id::RxSetGammaCorrection, {With<CLxCmnPPCmdBool>("Select Gamma Correction Setting", true)}},
        {Id::RxSetNamedPosition,
         {With<CLxCmnPPCmdString>("Enter Name of Position Settings:", offersNames ? NamedPosition : FreeText)}},
        {Id::RxSetNamedColor,
         {With<CLxCmnPPCmdString>("Enter Name of Color Settings:", offersNames ? NamedColor : FreeText)}},
        {Id::RxSendConfigFile, {With<CLxCmnPPCmdPath>(LX_FILE_NONE)}},
        {Id::RxSetGammaValue, {With<CLxCmnPPCmdCombo>("Select Gamma Value", GammaValues(), true)}},
        {Id::RxSetBlackLevel, {With<CLxCmnPPCmdInteger>("Set Black Level", Range{0, 255})}},
        {Id::RxSetFrameMode,
         {With<CLxCmnPPCmdCombo>(
             "Select Frame Mode",
             Options{{"30 FPS SYNC", "1"}, {"60 FPS SYNC", "2"}, {"30 FPS COMPAT", "5"}, {"60 FPS COMPAT", "6"}})}},
        {Id::RxSetDeintMode,
         {With<CLxCmnPPCmdCombo>("Select De-Interlace Mode",
                                 Options{{"Static Mesh", "1"}, {"2 Field Temporal", "2"}, {"3 Field Tempora", "3"}})}},
        {Id::RxSetBlueOnlyMode, {With<CLxCmnPPCmdBool>("Select Blue Only Mode", true)}},
        {Id::RxSetFrameDelay, {With<CLxCmnPPCmdInteger>("Set Frame Delay", Range{0, 9999}, byFifty)}},
        {Id::RxSetLineWidth, {With<CLxCmnPPCmdInteger>("Set Line Width", Range{0, 2047}, byFifty)}},
        {Id::RxSetColorCorrection, {With<CLxCmnPPCmdIntegerTwo>("Set Gu value", "Set Gv value", Range{0, 400})}},

        {Id::IncludeScript, {With<CLxCmnPPCmdPath>(LX_FILE_SCRIPT)}},
        {Id::SelectStats,
         {With<CLxCmnPPCmdFormat>(interfaceName), With<CLxCmnPPCmdSelRtd>(),
          With<CLxCmnPPCmdSelParams>(interfaceName)}},

        {Id::SendRealTimeData, {With<CLxCmnPPCmdSendRtd>()}},
        {Id::OutputStandardRtd, {With<CLxCmnPPCmdSRtd>()}},
        {Id::OutputEnhancedRtd, {With<CLxCmnPPCmdERtd>()}},
    };
}

}  // namespace

// Goes by the address in the command's row. In a frame just Address::Sign itself leads to a sign
// page, and SetDimming never does.
bool AsksForSign(Dialect dialect, Id id) {
    const commands::Address address = commands::RowOf(id).address;
    if (dialect == Dialect::Frame) return address == commands::Address::Sign && id != Id::SetDimming;
    // Relies on the order of the enumerators: Sign and whatever follows it ask for a sign, and
    // Server lies below. A new enumerator has to be placed with this in mind.
    return address >= commands::Address::Sign;
}

// Gives new pages at each call, which belong to the caller. The interface name matters for
// SelectStats alone.
CommandPages PagesOf(Dialect dialect, Id id, const std::string& interfaceName) {
    CommandPages pages;
    if (AsksForSign(dialect, id)) {
        // The label differs just for the two commands that open windows, and just in a script.
        const bool isHost = dialect == Dialect::Script && (id == Id::OpenWindow || id == Id::QueueOpenWindow);
        const bool askService = dialect != Dialect::Frame;
        pages.push_back(std::make_unique<CLxCmnPPCmdSign>(askService, isHost ? "Host Sign:" : "Sign:"));
    }
    const auto table = Table(dialect, interfaceName);
    // A command without a row is a normal case: it ends up with the sign page alone, or with an
    // empty list.
    if (const auto row = table.find(id); row != table.end()) {
        for (const MakePage& make : row->second) pages.push_back(make());
    }
    return pages;
}
