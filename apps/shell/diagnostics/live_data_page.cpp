/*
 * Reads, shows and changes the live text of one of sixteen inputs through the service on this
 * computer. Choosing an input looks up its size and starts a read, and the answer fills m_buffer,
 * from which both the lines on the page and an exported file are made. Typed text, blanks for
 * clearing and imported files aren't put into m_buffer: they go to the service through Send, which
 * then reads the input again.
 */
#include "apps/shell/diagnostics/live_data_page.h"

#include <QComboBox>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <algorithm>

#include "apps/shell/text_report.h"
#include "libs/asking/ask_service.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/prompts.h"
#include "platform/window/spin_box.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kInputs = 16;
constexpr size_t kLineLength = 25;
constexpr int kPatience = 5000;  // milliseconds
constexpr char kThisComputer[] = ".";

void Warn(const char* text, const char* caption = "") {
    Ask({text, caption, PromptIcon::Warning});
}

}  // namespace

LiveDataPage::LiveDataPage()
    : Page(154), m_keys(*this, [this](const QKeyEvent& key) {
          const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
          if (isEnter) SetData();
          return isEnter;
      }) {
    auto* inputs = Make<QComboBox>(kInput);
    for (int input = 1; input <= kInputs; ++input) inputs->addItem(ToQt(Format("Input %d", input)));
    inputs->setCurrentIndex(-1);
    auto* lines = Make<QListWidget>(kLines);
    lines->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    lines->setUniformItemSizes(true);
    auto* offset = Make<SpinBox>(kOffset);
    offset->setMaximum(65536);
    offset->setValue(1);
    SetContents(Column({
        Row({{Form({{"&Input:", inputs},
                    {"&Offset:", Row({offset, Stretch()})},
                    {"&RTD Data:", Make<QLineEdit>(kData)}}),
              1},
             Column({Make<QPushButton>(kSetData, "&Set Data"), Make<QPushButton>(kRefresh, "Re&fresh"), Stretch()})}),
        Row({{lines, 1},
             Column({Make<QPushButton>(kClearData, "&Clear Data"), Make<QPushButton>(kExportData, "&Export Data"),
                     Make<QPushButton>(kImportData, "I&mport Data"), Stretch()})}),
    }));
    connect(inputs, &QComboBox::currentIndexChanged, this, [this] { ChooseInput(); });
    OnClick(kRefresh, [this] { Refresh(); });
    OnClick(kSetData, [this] { SetData(); });
    OnClick(kClearData, [this] { ClearData(); });
    OnClick(kExportData, [this] { ExportData(); });
    OnClick(kImportData, [this] { ImportData(); });
}

// The registry counts inputs from 1 and the service from 0, so "Input 3" is index 2 here and
// number 3 for GetInputParams. An input whose settings can't be had gets size 0, which Refresh,
// SetData and ImportData take as not set up.
void LiveDataPage::ChooseInput() {
    InputSettings settings;
    m_input = Control<QComboBox>(kInput)->currentIndex();
    m_size = CLxRegistry::GetInputParams(m_input + 1, settings) ? settings.size : 0;
    Control<SpinBox>(kOffset)->SetStepRange(1, static_cast<int>(m_size));
    Refresh();
}

void LiveDataPage::Refresh() {
    // The read is tied to this topic rather than to the page, and the topic changes before each
    // new read, so that a late answer for the input chosen before doesn't end up in the buffer of
    // this one.
    m_choice.Change();
    m_buffer.clear();
    ShowLines();
    if (m_size == 0) return;
    AskService(
        m_choice, kThisComputer,
        [input = m_input, size = m_size](CLxCmnSS& service, std::string& text) {
            signclient::OutBytes data(size);
            const bool isRead = service.GetRealTimeData(input, data, 0, 0);
            // Whatever comes back, the text ends up exactly as long as the input: a short answer
            // is filled up with blanks. Zero bytes become blanks too, in the list as well as in an
            // exported file.
            text = data.All();
            text.resize(size, ' ');
            std::ranges::replace(text, '\0', ' ');
            return isRead;
        },
        [this](const std::string& text) {
            m_buffer = text;
            ShowLines();
        },
        [](const std::string&) { Warn("Error Getting RTD data!"); }, kPatience);
}

void LiveDataPage::ShowLines() {
    QStringList lines;
    // With 60 characters this gives lines labelled 0001, 0026 and 0051, counted from 1 like the
    // offset box. The last has only 10 characters and is padded to 25.
    for (size_t at = 0; at < m_buffer.size(); at += kLineLength) {
        std::string text = m_buffer.substr(at, kLineLength);
        text.resize(kLineLength, ' ');
        lines.append(ToQt(Format("  %04zu:  ", at + 1) + text));
    }
    auto* list = Control<QListWidget>(kLines);
    list->clear();
    list->addItems(lines);
}

bool LiveDataPage::HasInput() {
    if (m_input < 0) Warn("Invalid input # selection!");
    return m_input >= 0;
}

// The buffer is empty for an input of size 0, while an answer is awaited and after a failed read,
// so exporting and clearing are refused then.
bool LiveDataPage::HasBuffer() {
    if (m_buffer.empty()) Warn("No buffer available!");
    return !m_buffer.empty();
}

// What is read behind it is what the service has then.
void LiveDataPage::Send(const std::string& data, int offset, const char* failure) {
    // The input and the data are captured by value, since the choice may have changed by the time
    // the call runs. The failure text is kept as a bare pointer, so callers must pass a literal.
    TellService(
        this, kThisComputer,
        [input = m_input, data, offset](CLxCmnSS& service) { return service.SetRealTimeData(input, data, offset, 0); },
        [failure](const std::string&) { Warn(failure); });
    Refresh();
}

void LiveDataPage::SetData() {
    const std::string data = FromQt(Control<QLineEdit>(kData)->text());
    const int offset = Control<SpinBox>(kOffset)->value();
    if (!HasInput()) return;
    if (data.empty()) return Warn("There is no RTD data specified to set!");
    if (m_size == 0) return Warn("This input is not set up. Save it on \"RTD Inputs\" first.");
    // Offset 1 is the first character, and with a size of 80 the last one allowed is 80. Values
    // below 1 are caught before the cast, which would turn a negative one into a huge number.
    if (offset < 1 || static_cast<size_t>(offset) > m_size) return Warn("Invalid offset value!");
    Send(data, offset - 1, "Error Setting RTD data!");
}

void LiveDataPage::ClearData() {
    if (!HasInput() || !HasBuffer()) return;
    if (Ask({"Are you sure you wish to clear this RTD Input!", "", PromptIcon::Question, PromptButtons::OkCancel}) ==
        PromptAnswer::Ok)
        Send(std::string(m_size, ' '), 0, "Error Clearing RTD data!");
}

std::string LiveDataPage::DefaultPath() const {
    return InDataFolder(Format("Input%d.rtd", m_input + 1));
}

void LiveDataPage::ExportData() {
    if (!HasBuffer()) return;
    const auto path = AskForFile({.kind = FileQuestion::Save,
                                  .path = DefaultPath(),
                                  .extension = "RTD",
                                  .filters = {{"RTD Files", "*.rtd"}, {"All Files", "*.*"}}},
                                 this);
    if (!path) return;
    // The buffer is copied into the task, so a refresh while the file is being written can't
    // change what is saved.
    InBackground(
        this, [path = *path, buffer = m_buffer] { return WriteWhole(path, buffer); },
        [](Error error) {
            if (error) Warn("Not able to create file", "File Error");
        });
}

void LiveDataPage::ImportData() {
    if (m_size == 0) return Warn("No buffer available!");
    const auto path = AskForFile(
        {.path = DefaultPath(), .extension = "RTD", .filters = {{"RTD Files", "*.rtd"}, {"All Files", "*.*"}}}, this);
    if (!path) return;
    const auto read = [path = *path, size = m_size]() -> std::optional<std::string> {
        std::string text(size, '\0');
        File file;
        size_t count = 0;
        if (file.Open(path, Access::Read, Share::Read) || file.Read(text.data(), size, count)) return {};
        // The first resize drops the part that the file didn't fill, which would otherwise stay
        // zero bytes; the second pads with blanks. With a size of 80, a file of 30 bytes gives
        // those 30 and 50 blanks, and of a longer file only the first 80 are read. An import thus
        // overwrites the whole input.
        text.resize(count);
        text.resize(size, ' ');
        return text;
    };
    InBackground(m_choice, read, [this](const std::optional<std::string>& text) {
        if (!text) return Warn("Not able to open file", "File Error");
        Send(*text, 0, "Error Setting RTD data!");
    });
}

}  // namespace shell
