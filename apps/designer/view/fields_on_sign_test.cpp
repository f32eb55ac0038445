// What a person lays out in the designer, a sign shows with live data.
#include <QComboBox>
#include <QTest>
#include <optional>
#include <string>

#include "apps/designer/fields/field_values.h"
#include "apps/designer/main_frame.h"
#include "apps/designer/properties/properties_part.h"
#include "apps/designer/properties/properties_sheet.h"
#include "apps/designer/view/fields_part.h"
#include "platform/base/text.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/data/rtd_messages.h"
#include "services/sign/sign_testing.h"

namespace designer {
namespace {

using namespace platform;

// Thirty fields of eight characters make 240 bytes of input.
constexpr int kTeams = 30, kLength = 8;
constexpr char kPath[] = "C:\\160x256.RGB16M.L.Sign\\Default.Lib\\Score.SQX";

// Lays out a scoreboard in the designer with sample texts, saves it, and lets a sign play the file
// with the same texts as live data. The two pictures must then be equal.
TEST(FieldsOnSign, AScoreboardLooksAsItWasLaidOut) {
    signservice::SignComputer computer({.isDriven = true});
    computer.SetSign("Main", {.rows = 160, .columns = 256, .color = LX_RGB16M, .hasCard = true});
    CLxRegistry::SetInputParams(1, {.size = kTeams * kLength});
    MakeFolder("C:\\160x256.RGB16M.L.Sign");
    MakeFolder("C:\\160x256.RGB16M.L.Sign\\Default.Lib");

    std::string data;
    QImage laidOut;
    {
        // The window lives only in this block, so the designer is gone before the sign plays the
        // saved file.
        CMainFrame window;
        window.resize(1000, 700);
        window.show();
        const auto run = [&](int command) { ASSERT_TRUE(window.GetCommands().Run(command)) << command; };
        ASSERT_TRUE(window.OpenOrCreate(kPath));
        auto& view = *Control<CLxeditView>(window, CLxeditView::kNumber);
        run(kAddDataFrame);
        auto& frame = dynamic_cast<CLxDataFrame&>(*view.Sequence().Frame(2));
        // An hour is long enough for the frame to be still on the sign when the pictures are
        // compared.
        frame.GphHdr()->holdTime = 3600 * kFrameTicksPerSecond;
        for (int i = 0; i < kTeams; ++i) {
            tag_LX_DATA_FLD& field = frame.DataHdr()->fields[i];
            SetKind(field, kInputText);
            // Makes three columns of ten rows, with remainders that push the fields out of line so
            // that the sheet has something to put right. Field 13 gets column 1 + 85 + 6 = 92 and
            // row 1 + 48 + 1 = 50.
            field.column = static_cast<uint16_t>(1 + i / 10 * 85 + i % 7);
            field.row = static_cast<uint16_t>(1 + i % 10 * 16 + i % 3);
            field.textColor = Color{static_cast<uint8_t>(9 * i), 255, static_cast<uint8_t>(255 - 8 * i)};
            SetValue(field, FieldValue::Length, kLength);
            // Items count from 1, so the fields begin at 1, 9, 17 and so on in the input.
            SetValue(field, FieldValue::Item, 1 + i * kLength);
            frame.SetFieldSampleText(i, Format(i % 2 ? "%5d" : "Team %d", i + 1));
            // The live data is put together from the samples as the frame gives them back. Each
            // has to fill its eight characters, or the later items would be read from the wrong
            // place.
            data += GetFieldSampleText(frame, i);
        }
        view.Sequence().Changed(2);

        // Each column is put in line and spaced out; then all get a font and stand at the right.
        CLxPSFrameParams& sheet = *view.Properties();
        ASSERT_TRUE(sheet.SetActive(1));
        const auto click = [&](int field, Qt::KeyboardModifiers keys = {}) {
            const Point at = PositionOf(frame.DataHdr()->fields[field]);
            // Two bulbs in from the corner, so that the click hits the field itself and not its
            // edge.
            const QPoint place = view.PlaceOf({at.x + 2, at.y + 2, 1, 1}).center();
            ASSERT_TRUE(view.viewport()->rect().contains(place));
            QTest::mouseClick(view.viewport(), Qt::LeftButton, keys, place);
        };
        for (int first = 0; first < kTeams; first += 10) {
            click(first);
            // Shift extends the selection from the field clicked before, so these two clicks take
            // a whole column of ten.
            click(first + 9, Qt::ShiftModifier);
            Click(sheet, 2802);
            Click(sheet, 2808);
        }
        click(0);
        click(kTeams - 1, Qt::ShiftModifier);
        EXPECT_EQ(view.Part<FieldsPart>()->Selection().GetSelectedFieldCount(), kTeams);
        auto* justification = Control<QComboBox>(sheet, 2524);
        justification->setCurrentIndex(3);
        // Qt sends activated only when a person chooses, not for setCurrentIndex, so the test
        // sends it itself.
        Q_EMIT justification->activated(3);
        Click(sheet, 2805);
        Click(sheet, 1);
        // Leaves only the data frame in the sequence, so that the sign has nothing else to play.
        // The picture is taken afterwards.
        view.Sequence().RemoveFrames(1, 1);
        laidOut = view.Picture();
        SavePicture(window, "scoreboard");
        run(kFileSave);
    }

    signservice::CRtdInput& input = computer.Service().inputs[0];
    ASSERT_TRUE(signservice::StartInput(computer.Service(), 1));
    input.SetDisplayData(0, data);
    signservice::CSign& sign = computer.StartSign("Main");
    computer.Resume();
    Sleep(30'000);
    ASSERT_TRUE(sign.PlaySequence(kPath, LX_PLAY_CONTINUOUS, 0, signservice::Store::No));
    Sleep(5'000);
    const auto shown = computer.CardOf("Main")->Picture();
    // The bulbs of the card are shown in a view of the same size and colours, which turns them
    // into a picture that can be compared with the designer's.
    BulbView onSign;
    onSign.SetSign(160, 256, LX_RGB16M);
    ASSERT_TRUE(onSign.Show(shown.bulbs));
    EXPECT_EQ(onSign.Picture(), laidOut);
    input.Stop();
}

}  // namespace
}  // namespace designer
