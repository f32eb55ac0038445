/*
 * Edits one output of a sign: its size, and the lists of rows, columns and sections into which it
 * is cut. Entering the page completes the draft's pieces before anything is shown, as they decide
 * what the fields hold. From there pieces become texts in ShowData, and only changed texts become
 * pieces again in SaveData. Both buttons change the draft first and then show it anew, and Accept
 * writes the output. The page works on the caller's SignDraft itself, which must outlive it.
 */
#include "apps/shell/config/output_page.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "apps/shell/config/config_page.h"
#include "apps/shell/config/output_pieces.h"
#include "common/bulb_formats.h"
#include "libs/commondlg/signs/sign_controls.h"
#include "libs/datafile/registry.h"
#include "libs/datafile/setting_values.h"
#include "platform/window/dialog.h"

namespace shell {

using namespace platform;

namespace {

// For signs whose sections come in several sizes.
bool AskForSizes(PieceSizes& sizes, QWidget* parent) {
    // `size` refers to the caller's value, so the table serves for showing the sizes and for
    // writing them back.
    struct Size {
        int number;
        uint32_t& size;
        std::initializer_list<const char*> offered;
        const PieceRule& rule;
    };
    const Size kSizes[] = {{OutputPage::kSectionSize, sizes.section, {"256", "304", "1024", "1200"}, kSections},
                           {OutputPage::kRowSize, sizes.rows, {"16", "48", "64"}, kRowPieces},
                           {OutputPage::kColumnSize, sizes.columns, {"64", "256"}, kColumnPieces}};
    Dialog dialog(124, "Size Defaults", parent);
    const auto make = [](const Size& size) {
        auto* choice = Make<QComboBox>(size.number);
        TakeTyped(*choice);
        for (const char* offered : size.offered) choice->addItem(ToQt(offered));
        return choice;
    };
    dialog.SetContents(Column({Form({{"&Section Size:", make(kSizes[0])},
                                     {"&Row Size:", make(kSizes[1])},
                                     {"&Column Size:", make(kSizes[2])}}),
                               Stretch()}));
    // One text for each row of kSizes, in the same order. The dialog is bound to these strings,
    // and they are read again after it has closed.
    std::array<std::string, 3> texts;
    for (size_t i = 0; const Size& size : kSizes) {
        std::string& text = texts[i++];
        text = std::to_string(size.size);
        dialog.Bind(size.number, text);
        // `size` is an element of kSizes and not a copy made by the loop, so the check can still
        // use it while the dialog runs. The limit of one number lets ListFault test digits, range
        // and step of a single field.
        dialog.Check([&dialog, &size] {
            const std::string fault =
                ListFault(FromQt(dialog.Control<QComboBox>(size.number)->currentText()), 1, size.rule);
            return fault.empty() || dialog.Refuse(size.number, fault);
        });
    }
    if (dialog.exec() != QDialog::Accepted) return false;
    // The caller's sizes change only here, after the dialog was accepted, so cancelling leaves
    // them as they were.
    for (size_t i = 0; const Size& size : kSizes) size.size = static_cast<uint32_t>(LeadingInt(texts[i++]));
    return true;
}

}  // namespace

OutputPage::OutputPage(SignDraft& sign, int output)
    : Page(121), m_sign(sign), m_index(output), m_output(sign.outputs[output]) {
    SetContents(Column({
        Form({
            {"Sign Name:", Make<QLabel>(kName, sign.name)},
            {"Output &Rows:", MakeRowsBox(kRows)},
            {"Output &Columns:", MakeColumnsBox(kColumns)},
            {"Row &List:", Make<QLineEdit>(kRowList)},
            {"Column L&ist:", Make<QLineEdit>(kColumnList)},
            {"DD Output &Section List:", Make<QLineEdit>(kSectionList)},
        }),
        Row({Stretch(), Make<QPushButton>(kAutoSet, "&Auto Set Values"), Make<QPushButton>(kClear, "Cl&ear Values")}),
        Stretch(),
    }));
    // The box keeps the value within 0 and the limit of the rule, and the check adds the step: 40
    // rows pass, 41 are refused, and 7 passes as the exception. The rule is held by reference, so
    // it must be a constant that outlives the page.
    const auto bindSize = [this](int number, uint32_t& size, const PieceRule& rule) {
        Bind(number, size, 0, static_cast<int>(rule.most));
        Check([=, this, &rule] {
            const std::string fault = PieceFault(static_cast<uint32_t>(Control<SpinBox>(number)->value()), rule);
            return fault.empty() || Refuse(number, fault);
        });
    };
    // The counts passed below, 32, 64 and 16, are the lengths of the arrays into which SaveData
    // parses the texts. They must be changed together.
    const auto bindList = [this](int number, std::string& list, size_t count, const PieceRule& rule) {
        Bind(number, list);
        Check([=, this, &rule] {
            const std::string fault = ListFault(FromQt(Control<QLineEdit>(number)->text()), count, rule);
            return fault.empty() || Refuse(number, fault);
        });
    };
    bindSize(kRows, m_output.rows, kRowPieces);
    bindSize(kColumns, m_output.columns, kColumnPieces);
    bindList(kRowList, m_lists.rows, 32, kRowPieces);
    bindList(kColumnList, m_lists.columns, 64, kColumnPieces);
    bindList(kSectionList, m_lists.sections, 16, kSections);
    OnClick(kAutoSet, [this] { AutoSetValues(); });
    OnClick(kClear, [this] { ClearValues(); });
}

void OutputPage::Enter() {
    CompletePieces(m_sign, m_index);
    // CompletePieces has already fitted the outputs; this call is for its result, which tells the
    // sizes that may be edited.
    const FreeSize free = FitOutputs(m_sign)[m_index];
    const PieceCounts counts = CountPieces(m_sign.settings);
    Page::Enter();
    const std::pair<int, bool> kEnabled[] = {{kRows, free.rows},
                                             {kColumns, free.columns},
                                             {kRowList, counts.rows > 0},
                                             {kColumnList, counts.columns > 0},
                                             {kSectionList, counts.sections > 0}};
    for (const auto& [number, isEnabled] : kEnabled) Control<QWidget>(number)->setEnabled(isEnabled);
}

// Where the card takes no list for a direction, the length of the whole sign is shown instead, the
// same value that PiecesToStore puts there. Absent sections are shown as sixteen zeros.
OutputPage::Lists OutputPage::ListsOf(const SignOutputSettings& pieces) const {
    const PieceCounts counts = CountPieces(m_sign.settings);
    const auto whole = [](uint32_t length) { return Format("%u", length); };
    return {counts.rows ? FormatNumbers(pieces.rowList) : whole(m_sign.settings.rows),
            counts.columns ? FormatNumbers(pieces.columnList) : whole(m_sign.settings.columns),
            FormatNumbers(pieces.sections.value_or(std::array<uint32_t, 16>()))};
}

void OutputPage::ShowData() {
    m_lists = ListsOf(m_output.pieces);
    Page::ShowData();
}

// Lists that the person has left alone stay as they are, also where they were shown in another form.
bool OutputPage::SaveData() {
    if (!Page::SaveData()) return false;
    // The texts are made again just as ShowData made them, so a difference means that somebody
    // typed. Without the comparison, a length shown in place of a list would be saved as a list,
    // and absent sections would turn into zeros that are present.
    const Lists shown = ListsOf(m_output.pieces);
    if (m_lists.rows != shown.rows) m_output.pieces.rowList = ParseNumbers<32>(m_lists.rows);
    if (m_lists.columns != shown.columns) m_output.pieces.columnList = ParseNumbers<64>(m_lists.columns);
    if (m_lists.sections != shown.sections) m_output.pieces.sections = ParseNumbers<16>(m_lists.sections);
    return true;
}

void OutputPage::AutoSetValues() {
    // Typed sizes must be in the draft before it is cut, and refused input stops the cutting.
    if (!SaveData()) return;
    PieceSizes sizes = UsualPieces(m_sign.settings);
    const bool hasChoice = m_sign.settings.dodeType == 3 && KindOf(m_sign.settings.color) == BulbKind::RGB;
    if (hasChoice && !AskForSizes(sizes, this)) return;
    const bool isUsual = sizes == UsualPieces(m_sign.settings);
    CutOutput(m_output, sizes);
    // Pieces that equal their proposal are cut anew by ProposePieces when the sign changes. Sizes
    // that the person chose differently are not marked so, which keeps them.
    if (isUsual) m_output.proposed = m_output.pieces;
    ShowData();
}

void OutputPage::ClearValues() {
    // The sections are zero but present. If they were absent, CompletePieces would fill them in
    // again.
    m_output.pieces = {.rowList = {}, .columnList = {}, .sections = std::array<uint32_t, 16>()};
    ShowData();
}

void OutputPage::Accept() {
    // StoreOutput also gives true where there was nothing to write.
    ReportWriting(StoreOutput(m_sign, m_index), "Signs");
}

}  // namespace shell
