/*
 * Holds the dialogs of the template editor: one for a whole field, one for a single cell of the
 * table, and a warning about field names that occur twice. The first two limit what can be
 * entered, but let texts that are already longer keep their length.
 */
#include "apps/templates/field_dialogs.h"

#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <algorithm>
#include <cstring>

#include "libs/commondlg/enter_text_dialog.h"
#include "platform/base/text.h"
#include "platform/window/spin_box.h"

namespace templates {

using namespace platform;

// The controls are bound to `field` itself, so an accepted dialog leaves its values there. Gives
// false if the person did not accept.
bool EditField(Field& field, int number, QWidget* parent) {
    constexpr int kFieldName = 1000, kFieldNumber = 1001, kFieldLength = 1002, kFieldJustification = 1005,
                  kFieldSample = 1008;
    constexpr size_t kLongestName = 40;
    auto* justification = Make<QComboBox>(kFieldJustification);
    for (const char* text : {"None", "Left", "Center", "Right"}) justification->addItem(ToQt(text));

    CLxCmnDialog dialog(139, "RTD Field Information", parent);
    dialog.SetContents(Form({
        {"Field Number:", Make<QLabel>(kFieldNumber, std::to_string(number))},
        {"Field &Name:", Make<QLineEdit>(kFieldName)},
        {"Field &Length:", Make<SpinBox>(kFieldLength)},
        {"Field &Justification:", justification},
        {"&Sample Text:", Make<QLineEdit>(kFieldSample)},
    }));
    // Names that came in by other ways may be longer.
    dialog.Bind(kFieldName, field.name, std::max(field.name.size(), kLongestName));
    dialog.Bind(kFieldLength, field.length, 1, kLongest);
    // The letters stand in the order of the rows above: the third row, Center, is stored as "C". A
    // change to one list needs the same change in the other.
    dialog.BindRows(kFieldJustification, field.just, {"N", "L", "C", "R"});
    dialog.Bind(kFieldSample, field.sampleText, std::max(field.sampleText.size(), kLongestText));
    if (dialog.exec() != QDialog::Accepted) return false;
    // An empty name is kept as a single space, which AskForCell turns back into an empty entry.
    if (field.name.empty()) field.name = " ";
    return true;
}

// `column` chooses the prompt, the longest entry and the check; a column not named here is taken
// as the sample text. A check has to be set before `ask`, which opens the dialog.
std::string AskForCell(int column, const std::string& text, QWidget* parent) {
    CLxCmnDlgGetString dialog(parent);
    const auto ask = [&](const char* prompt, int most) {
        dialog.m_strText = text == " " ? "" : text;
        // A text that is already longer than the limit raises it: a description of 55 characters
        // may keep 55, not 40.
        dialog.m_nMaxChars = std::max(most, static_cast<int>(dialog.m_strText.size()));
        return dialog.DoGetString(prompt);
    };
    const auto check = [&](auto isRight) {
        // The check reads the text from the control when it is called, not when it is set up.
        dialog.Check([&dialog, isRight] {
            return isRight(FromQt(dialog.Control<QLineEdit>(CLxCmnDlgGetString::kText)->text()));
        });
    };
    const auto refuse = [&dialog](const char* message, const char* caption) {
        return dialog.Refuse(CLxCmnDlgGetString::kText, message, caption);
    };
    switch (column) {
        case kName:
            return ask("New Description", 40);
        case kLength:
            // Five characters allow up to 99999, but also 0 or a minus sign, so the number itself
            // is tested: "0" gets the first message.
            check([refuse](const std::string& entered) {
                const int length = LeadingInt(entered);
                if (length <= 0) return refuse("Length must be greater than 0.", "Illegal Length");
                return length <= kLongest || refuse("Length must be less than 100,000", "Illegal Length");
            });
            return ask("New Length", 5);
        case kJustification:
            check([refuse](const std::string& entered) {
                // The test for an empty entry is needed: its first character is the closing zero,
                // which strchr would find at the end of "CLRN". Small letters pass, as they are
                // raised for the comparison.
                return (!entered.empty() && std::strchr("CLRN", UpperChar(entered[0]))) ||
                       refuse("Justification must be 'N' 'L' 'C' or 'R'.", "Illegal Justification");
            });
            return ask("New Justification -- 'N' 'L' 'C' or 'R'", 1);
        default:
            return ask("New Sample Text", 100);
    }
}

void TellDuplicates(const CLxFileInputTemplate& file, const std::string& title, QWidget* parent) {
    QStringList lines;
    for (int i = 0; i < file.GetNumFields(); ++i) {
        // Fields count from 0 here but from 1 for the person: field 2 with the name of field 0
        // reads "Field 3" and "(Field 1)". A negative result means that there is no other.
        const int other = file.FindDuplicateFieldName(i);
        if (other < 0) continue;
        lines << ToQt(Format("Field %d:     %s     (Field %d)", i + 1, file.GetFieldName(i).c_str(), other + 1));
    }
    // Without duplicates no dialog appears, so callers need not look first.
    if (lines.isEmpty()) return;
    const std::string warning =
        "WARNING: The following fields in the file \"" + title + "\" have duplicate field names:";
    auto* heading = new QLabel(ToQt(warning));
    heading->setWordWrap(true);
    auto* list = Make<QListWidget>(1006);
    list->addItems(lines);
    CLxCmnDialog dialog(142, "Duplicate Field Message", parent);
    dialog.SetContents(Column({heading, {list, 1}}), {kOk});
    QApplication::beep();
    dialog.exec();
}

}  // namespace templates
