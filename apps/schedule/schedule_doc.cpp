/*
 * Loads a schedule file into the event list, saves the list again and keeps the preferences for
 * showing it in the profile. The views work on this same list through Events(), and UpdateAllViews
 * tells them when the document itself has changed it. Open fills the list only after the whole
 * file was read, and Save takes over a new path only after the file was written, so a failure
 * leaves the document with the events and path it had.
 */
#include "apps/schedule/schedule_doc.h"

#include <QCheckBox>
#include <QLocale>

#include "apps/schedule/surroundings.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/program.h"
#include "platform/window/prompts.h"
#include "platform/window/wait_cursor.h"

namespace schedule {

using namespace platform;

constexpr std::string_view kSection = "Preferences", kPath = "Path", kRunTime = "CalcRunTime";

static bool IsOn(std::string_view entry) {
    // "TRUE" is also the fallback, so a preference that was never stored is on.
    return Profile().GetText(kSection, entry, "TRUE") == "TRUE";
}
static void Keep(std::string_view entry, bool isOn) {
    Profile().SetText(kSection, entry, isOn ? "TRUE" : "FALSE");
}

static bool HasHoursTo24() {
    // In Qt's formats a capital H is the hour from 0 to 23, whether or not AM or PM follows.
    return QLocale().timeFormat(QLocale::ShortFormat).contains(u'H');
}

CLxSchedDoc::CLxSchedDoc(std::function<void(const std::string&)> report)
    : m_hasRunTimes(IsOn(kRunTime)), m_report(std::move(report)) {
    m_events.SetDisplay({HasHoursTo24(), IsOn(kPath)});
    Handle(kPreferences, [this] { EditPreferences(); });
}

static std::string Failure(std::string_view what, const std::string& path, Error error) {
    return std::string(what) + "\n" + path + "\n" + ErrorText(error);
}

bool CLxSchedDoc::Open(const std::string& path) {
    if (!MayExist(path)) {
        TellFailure(path, kErrorFileNotFound);
        return false;
    }
    const WaitCursor wait;
    std::vector<ScheduleRow> rows;
    if (const Error error = LoadSchedule(path, rows)) {
        Warn(Failure("Error reading file.", path, error), "Load Error");
        return false;
    }
    // Counted before the rows are moved away. The list may hold fewer than the file had, which is
    // why the report gives both numbers.
    const size_t count = rows.size();
    m_events.Load(std::move(rows));
    const std::string loaded = Format("Loaded %d of %zu total records", m_events.Count(), count);
    m_report(loaded);
    if (count >= EventList::kMost) Ask({loaded});
    return true;
}

bool CLxSchedDoc::Save(const std::string& path) {
    const bool isElsewhere = !EqualNoCase(path, Path());
    const WaitCursor wait;
    // Files are written in number order. The document's own list is sorted for this, so the views
    // show the new order even if saving then fails.
    if (!m_events.IsInNumberOrder()) {
        m_events.SortBy(kScheduleIndex);
        UpdateAllViews();
    }
    // Moving to another path is tried on a copy, since the document must keep its events as they
    // are if the file can't be written. A schedule without a path yet has nothing to move from.
    EventList events = m_events;
    if (isElsewhere && !Path().empty()) events.MoveTo(Path(), path);
    const std::vector<ScheduleRow> rows = events.Stored();
    if (const Error error = SaveSchedule(path, rows)) {
        Warn(Failure("Error saving file.", path, error), "Save Error");
        return false;
    }
    if (isElsewhere) {
        m_events = std::move(events);
        SetPath(path);
        UpdateAllViews();
    }
    m_report(Format("Saved %zu of %zu total records.", rows.size(), rows.size()));
    return true;
}

std::string CLxSchedDoc::FileOf(int index) const {
    return CLxFiles::GetFullPath(m_events[index][kScheduleEvent], Path());
}

std::string CLxSchedDoc::SequenceOf(int index) const {
    if (!m_events.Has(index)) return {};
    const std::string& kind = m_events[index][kScheduleEventType];
    const bool isSequence = EqualNoCase(ExtensionOf(m_events[index][kScheduleEvent]), ".SQX");
    // Both must fit: the extension in either case, the kind exactly as written here.
    return isSequence && (kind == "SQX" || kind == "ROT") ? FileOf(index) : "";
}

void CLxSchedDoc::SetRunTimes(bool hasRunTimes) {
    m_hasRunTimes = hasRunTimes;
    Keep(kRunTime, hasRunTimes);
}

void CLxSchedDoc::EditPreferences() {
    Display display = m_events.GetDisplay();
    bool hasRunTimes = m_hasRunTimes;
    CLxCmnDialog dialog(141, "Preferences", AskingWindow());
    dialog.SetContents(
        Column({Make<QCheckBox>(1007, "&Show File Paths"), Make<QCheckBox>(1030, "&Calculate Run Time")}));
    // The boxes work on local copies, so a cancelled dialog changes neither the display nor the
    // profile.
    dialog.Bind(1007, display.showsPaths);
    dialog.Bind(1030, hasRunTimes);
    if (dialog.exec() != QDialog::Accepted) return;
    m_events.SetDisplay(display);
    Keep(kPath, display.showsPaths);
    SetRunTimes(hasRunTimes);
    UpdateAllViews();
}

}  // namespace schedule
