/*
 * Makes replicas of a database, synchronizes them, and compacts or repairs closed files. Each
 * public function runs its dialog first, takes the paths from it, does the work behind a progress
 * window and then tells the result in a message; a dialog that is not accepted ends it at once.
 * Replicating, synchronizing and compacting go through WorkOn, which opens the database on a
 * separate connection and hands back an Outcome. Repairing passes the bare path on instead and
 * tries again while the file is in use. The dialogs share their path fields and checks with the
 * open dialog.
 */
#include "apps/runlog/maintenance.h"

#include <QLabel>
#include <QLineEdit>

#include "apps/runlog/open_dialog.h"
#include "libs/runlog/replicas.h"
#include "libs/runlog/runlog.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/disk_kind.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"
#include "platform/window/progress.h"

namespace runlog {

using namespace platform;

namespace {

enum { kDatabase = 1001, kPath, kBrowse, kInto, kBrowseInto };

// The other database of an open one.
class CLxRTLReplicaDlg : public CLxCmnDialog {
public:
    // `mustExist` is false for a replica that is to be created and true for one to synchronize
    // with. It decides both what CheckPath tests and whether browsing asks for a file to open or
    // to save.
    CLxRTLReplicaDlg(std::string_view title, std::string_view label, const std::string& database, bool mustExist,
                     QWidget* parent)
        : CLxCmnDialog(131, title, parent) {
        SetContents(
            Form({{"Current Open Database:", Make<QLabel>(kDatabase, database)}, {label, PathField(kPath, kBrowse)}}));
        Bind(kPath, path);
        Check([this, mustExist] {
            return CheckPath(*this, kPath, "You must specify a complete path for the replica!", mustExist);
        });
        BrowseFor(*this, kPath, kBrowse, title, mustExist);
    }

    std::string path;
};

class CLxRTLPathDlg : public CLxCmnDialog {
public:
    explicit CLxRTLPathDlg(QWidget* parent) : CLxCmnDialog(132, "Repair Database", parent) {
        SetContents(Form({{"Database to Repair:", PathField(kPath, kBrowse)}}), {{1, "&Repair"}, kCancel});
        Bind(kPath, path);
        Check([this] { return CheckPath(*this, kPath, "You must specify a complete path!"); });
        BrowseFor(*this, kPath, kBrowse, "Repair Database");
    }

    std::string path;
};

class CLxRTLCompactDlg : public CLxCmnDialog {
public:
    explicit CLxRTLCompactDlg(QWidget* parent) : CLxCmnDialog(133, "Compact Database", parent) {
        SetContents(
            Form({{"Compact &From:", PathField(kPath, kBrowse)}, {"Compact &Into:", PathField(kInto, kBrowseInto)}}),
            {{1, "&Compact"}, kCancel});
        Bind(kPath, from);
        Bind(kInto, into);
        Check([this] { return CheckPaths(); });
        BrowseFor(*this, kPath, kBrowse, "Compact From", true, [this] { CheckDifference(); });
        BrowseFor(*this, kInto, kBrowseInto, "Compact Into", false, [this] {
            m_mayOverwrite = Destination();  // that question has been asked
            CheckDifference();
        });
    }

    std::string from, into;

private:
    // Both read the controls, not `from` and `into`, so that the checks judge the text as it
    // stands at that moment, also right after browsing.
    std::string Source() const { return FromQt(Control<QLineEdit>(kPath)->text()); }
    std::string Destination() const { return FromQt(Control<QLineEdit>(kInto)->text()); }

    // After browsing only the message counts and the result is dropped; CheckPaths uses the result
    // to keep the dialog from being accepted.
    bool CheckDifference() {
        return !IsSameFile(Source(), Destination()) ||
               Refuse(kInto, "Source and destination databases cannot be the same file!");
    }

    // The order matters: the two paths are compared before the question about overwriting, or a
    // person could agree to overwrite the very source.
    bool CheckPaths() {
        const std::string destination = Destination();
        if (Trim(destination).empty()) return Refuse(kInto, "You must select a complete destination path!");
        if (!CheckPath(*this, kPath, "You must select a complete source path!") || !CheckDifference()) return false;
        FileInfo existing;
        const Error error = GetInfo(destination, existing);
        // A missing destination is the plain case, with nothing to overwrite. Any other error
        // means that the state of the destination is unknown, so it is refused.
        if (error == kErrorFileNotFound) return true;
        if (error) return Refuse(kInto, destination + "\n" + ErrorSentence(error));
        const std::string question =
            Format("The destination file already exists.\nDo you want to overwrite %s?", destination.c_str());
        if (destination != m_mayOverwrite && !SaysYes(question, "", PromptIcon::Question, PromptAnswer::No))
            return false;
        // Consent to overwrite doesn't help with a read-only file, so it is refused here, before
        // the work begins.
        return !existing.isReadOnly ||
               Refuse(kInto, Format("Could not overwrite file : %s\nMake sure that the file is not read-only.",
                                    destination.c_str()));
    }

    // The destination last picked by browsing, for which CheckPaths doesn't ask again. It is
    // compared as exact text: after picking a.mdb and then typing b.mdb in its place, an existing
    // b.mdb brings up the question.
    std::string m_mayOverwrite;
};

constexpr int kPatience = 10'000;  // milliseconds, while signs or other people use the file

// `error` alone tells success, as 0. WorkOn sets `message` without looking at the error, so a text
// in it is no sign of failure.
struct Outcome {
    Error error = 0;
    std::string message = {};
};

// Works on a connection of its own, which asks the person's Cancel now and then.
template <class Work>
Outcome WorkOn(const std::string& path, std::string_view title, std::string_view text, QWidget* parent, Work work) {
    // The closure has copies of its own: `=` copies the string behind the reference `path`, while
    // `text` has to be made a string, as a copied view would still point to the caller's
    // characters.
    const auto run = [=, text = std::string(text)](Progress& progress) -> Outcome {
        progress.Report(0, 0, text);
        Database database;
        // Set before Open, so that the limit already holds while the file is being opened.
        database.SetBusyLimit(kPatience);
        Error error = database.Open(path, DbOpen::ReadWrite);
        // The watch refers to `progress`, which outlives `database`, a local of this call.
        database.SetWatch([&] { return !progress.IsCancelled(); });
        if (!error) error = work(database);
        // Fetched while the connection still exists. Its own words are preferred, and the general
        // sentence for the code fills in where it has none.
        std::string message = database.Message();
        return {error, message.empty() ? ErrorSentence(error) : message};
    };
    // No result at all is turned into kErrorOperationAborted, which the three callers pass over
    // without a message.
    return RunWithProgress(parent, title, run).value_or(Outcome{kErrorOperationAborted});
}

void Tell(const std::string& text, PromptIcon icon) {
    Ask({text, "", icon});
}

// "Customer: 3 records are missing, 17 are left."
std::string LossText(const RepairReport::Table& table) {
    // The test is whether a count is known, not whether it is above 0. Without one the text reads
    // "Customer: records may be missing, 17 are left."
    const std::string missing = table.missing ? std::to_string(*table.missing) + " records are" : "records may be";
    return Format("%s: %s missing, %lld are left.", table.name.c_str(), missing.c_str(),
                  static_cast<long long>(table.rows));
}

// An empty `incomplete` list means full success and decides both wording and icon. Otherwise the
// first sentence ends in a line break and each table's line begins with one, which leaves a blank
// line between them. The damaged file is named in either case if there is one.
void TellRepair(const std::string& path, const RepairReport& report) {
    std::string text = path + "  was repaired ";
    text += report.incomplete.empty() ? "successfully." : "as far as it could be read.\n";
    for (const RepairReport::Table& table : report.incomplete) text += '\n' + LossText(table);
    if (!report.damagedFile.empty()) text += "\n\nThe damaged file is kept as  " + report.damagedFile;
    Tell(text, report.incomplete.empty() ? PromptIcon::Information : PromptIcon::Warning);
}

}  // namespace

void MakeReplicaOf(const std::string& database, QWidget* parent) {
    CLxRTLReplicaDlg dialog("Create Replica", "Create Replica:", database, false, parent);
    if (dialog.exec() != QDialog::Accepted) return;
    const std::string path = dialog.path;
    const Outcome made = WorkOn(database, "Create Replica", "Creating Replica...", parent,
                                [path](Database& open) { return MakeReplica(open, path); });
    if (made.error == kErrorOperationAborted) return;
    if (!made.error) return Tell(database + "  successfully\nreplicated into  " + path, PromptIcon::Information);
    // With `mustExist` false, CheckPath doesn't look whether the file exists, so a name that is
    // taken gets its explanation here.
    const bool exists = made.error == kErrorAlreadyExists;
    Tell(
        path + "\n" + (exists ? "There is a file of this name already. A replica is always a new file." : made.message),
        PromptIcon::Warning);
}

void SynchronizeWithReplica(const std::string& database, QWidget* parent) {
    CLxRTLReplicaDlg dialog("Synchronize Replicas", "Synchronize With:", database, true, parent);
    if (dialog.exec() != QDialog::Accepted) return;
    const std::string path = dialog.path;
    const Outcome made = WorkOn(database, "Synchronize Replicas", "Synchronizing Replicas...", parent,
                                [path](Database& open) { return Synchronize(open, path); });
    // Success is silent here, unlike in the other three functions.
    if (!made.error || made.error == kErrorOperationAborted) return;
    const std::string reason = made.error == kErrorInvalidData ? "This is no replica of the open database."
                               : made.error == kErrorAlreadyExists
                                   ? "This is the open database itself, or a plain copy of its file."
                                   : made.message;
    Tell(path + "\n" + reason, PromptIcon::Warning);
}

void CompactDatabase(QWidget* parent) {
    CLxRTLCompactDlg dialog(parent);
    if (dialog.exec() != QDialog::Accepted) return;
    const std::string from = dialog.from, into = dialog.into;
    // CheckPaths has settled by now that the files differ and that an existing destination may be
    // replaced, so nothing more is asked.
    const Outcome made = WorkOn(from, "Compact Database", "Compacting Database...", parent,
                                [into](Database& open) { return open.CopyTo(into, true); });
    if (!made.error) {
        Tell(from + "  was compacted successfully into\n" + into, PromptIcon::Information);
    } else if (made.error != kErrorOperationAborted) {
        Tell(Format("Could not compact database %s\n%s", from.c_str(), made.message.c_str()), PromptIcon::Warning);
    }
}

void RepairDatabase(QWidget* parent) {
    CLxRTLPathDlg dialog(parent);
    if (dialog.exec() != QDialog::Accepted) return;
    struct Result {
        // Failure is the default, so that `value_or(Result())` below can't pass for a successful
        // repair with an empty report.
        Error error = kErrorOperationAborted;
        RepairReport report = {};
    };
    const auto repair = [path = dialog.path](Progress& progress) {
        // It can't be stopped, and must not come after what people do next. A share may not answer, though.
        const auto native = NativePath(path);
        if (native && DiskKindOf(*native) == DiskKind::Own) progress.KeepWaiting();
        progress.Report(0, 0, "Repairing Database...");
        // The sign service has its log open for a moment whenever signs have played.
        Result result;
        result.error = RepairRunTimeLog(path, result.report);
        // Only a sharing violation is worth another try; success, any other error or a Cancel ends
        // the loop. That makes at most 31 attempts, with 30 pauses of Sleep(100) between them.
        for (int i = 0; i < 30 && result.error == kErrorSharingViolation && !progress.IsCancelled(); ++i) {
            Sleep(100);
            result.error = RepairRunTimeLog(path, result.report);
        }
        return result;
    };
    const auto [error, report] = RunWithProgress(parent, "Repair Database", repair).value_or(Result());
    if (!error) return TellRepair(dialog.path, report);
    // Every error gets this message, kErrorOperationAborted included, which the other functions
    // keep quiet about.
    Tell(Format("Could not repair database %s\n%s", dialog.path.c_str(), ErrorText(error).c_str()),
         PromptIcon::Warning);
}

}  // namespace runlog
