/*
 * Shows one row for each sign with its photocell reading and asks the service on this computer
 * again every second. Refresh starts a request unless one is still open, and both an answer and a
 * failure end in ShowReadings, which fills an empty list or brings the readings of the rows
 * already there up to date.
 */
#include "apps/shell/diagnostics/photocell_page.h"

#include <algorithm>

#include "libs/asking/ask_service.h"
#include "platform/base/text.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kPeriod = 1000;    // milliseconds
constexpr int kPatience = 5000;  // until a service counts as silent
constexpr char kThisComputer[] = ".";

int ReadingOf(const PhotocellRow& row) {
    return row.reading.value_or(-1);
}
std::string ReadingText(const PhotocellRow& row) {
    return row.reading ? std::to_string(*row.reading) : "";
}

}  // namespace

PhotocellPage::PhotocellPage()
    : Page(155),
      m_signs(
          new List<PhotocellRow>(kSigns, {{"Driver", &PhotocellRow::sign}, {"Photocell", ReadingOf, ReadingText}})) {
    SetContents(Column({{m_signs, 1}}));
    Refresh();
    m_timer.Start(kPeriod);
}

void PhotocellPage::Refresh() {
    if (AwaitsService(this, kThisComputer)) return;
    AskService(
        this, kThisComputer,
        [](CLxCmnSS& service, std::vector<PhotocellRow>& rows) {
            std::vector<std::string> names;
            // Without the list of signs the whole request fails. A sign whose photocell can't be
            // read still gets its row, with no reading.
            if (!service.GetSignList(names)) return false;
            for (const std::string& name : names) {
                int32_t reading = 0;
                const bool isRead = service.GetPhotocellStatus(name, reading);
                rows.push_back({name, isRead ? std::optional(reading) : std::nullopt});
            }
            return true;
        },
        [this](const std::vector<PhotocellRow>& rows) { ShowReadings(rows); },
        [this](const std::string&) { ShowReadings({}); }, kPatience);
}

// The signs are those of the first answer. One that tells nothing any more has no reading: an old one would pass for
// what is now.
void PhotocellPage::ShowReadings(const std::vector<PhotocellRow>& read) {
    // A failure passes no rows, so a list that is still empty stays empty and the next answer can
    // fill it. Once there are rows, a failure clears every reading.
    if (m_signs->RowCount() == 0) return m_signs->SetRows(read);
    const std::vector<PhotocellRow> shown = m_signs->Rows();
    for (size_t i = 0; i < shown.size(); ++i) {
        const auto now =
            std::ranges::find_if(read, [&](const PhotocellRow& row) { return EqualNoCase(row.sign, shown[i].sign); });
        // The shown spelling of the name is kept, so a difference in case alone doesn't count as a
        // change.
        const PhotocellRow row{shown[i].sign, now == read.end() ? std::nullopt : now->reading};
        if (row != shown[i]) m_signs->Change(static_cast<int>(i), row);
    }
}

}  // namespace shell
