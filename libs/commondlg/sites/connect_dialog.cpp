/*
 * Lists the configured services with the state of their phone-book entries, and dials or hangs up
 * the entry of the selected row. Read asks for the connected entries and Show rebuilds the rows
 * from them; m_changes starts Read again when it reports something. m_isDialling keeps Connect and
 * Disconnect off from Dial until its background work has ended.
 */
#include "libs/commondlg/sites/connect_dialog.h"

#include <QPushButton>
#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/signs/known_services.h"
#include "libs/commondlg/sites/download_dialog.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "platform/service/dial_up.h"
#include "platform/window/posted_calls.h"

namespace {

constexpr int kList = 1001, kConnect = 1002, kDisconnect = 1003, kDownload = 1004;

}  // namespace

CLxCmnDlgConnect::CLxCmnDlgConnect(QWidget* parent)
    : CLxCmnDlgDllBase(114, "Remote Services", parent),
      m_rows(new platform::List<Row>(
          kList,
          {{"Service", &Row::service}, {"Phone Book Entry", &Row::phoneEntry}, {"Connected State", &Row::State}})) {
    m_rows->setSelectionMode(QAbstractItemView::SingleSelection);
    SetContents(platform::Column({
        m_rows,
        platform::Row({platform::Make<QPushButton>(kConnect, "&Connect"),
                       platform::Make<QPushButton>(kDisconnect, "&Disconnect"), platform::Stretch(),
                       platform::Make<QPushButton>(kDownload, "Down&load")}),
    }));
    OnClick(kConnect, [this] { Dial(true); });
    OnClick(kDisconnect, [this] { Dial(false); });
    OnClick(kDownload, [this] { CLxCmnDlgDownLoad(this).exec(); });
    // The button's state decides here too: it is enabled only with a selected row that is not
    // connected, and Dial relies on there being a selected row.
    connect(m_rows, &QAbstractItemView::doubleClicked, this, [this] {
        if (Control<QWidget>(kConnect)->isEnabled()) Dial(true);
    });
    connect(m_rows->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { EnableButtons(); });
    resize(560, 320);
    RememberPlace(platform::Restore::PlaceAndSize);

    // Shows the configured services at once, as disconnected, until Read has its answer.
    Show({});
    Read();
    // The notice is posted to the dialog, because widgets may be changed only in the thread of the
    // windows.
    m_changes.Initialize([this, post = platform::Post(this)] { post([this] { Read(); }); });
}

void CLxCmnDlgConnect::Read() {
    AskService(
        this,
        [](CLxCmnRS& remote, std::vector<std::string>& entries) { return remote.GetConnectedPhoneEntries(entries); },
        [this](const std::vector<std::string>& entries) { Show(entries); },
        [this](const std::string&) {
            Show({});
            Warn("Error connecting to Orvid Remote Service");
        });
}

void CLxCmnDlgConnect::Show(const std::vector<std::string>& connectedEntries) {
    std::vector<Row> rows;
    for (const std::string& entry : ConfiguredPhoneEntries()) {
        // The connection belongs to the entry, so services behind one entry share their state.
        const bool isConnected = std::ranges::find(connectedEntries, entry) != connectedEntries.end();
        for (const std::string& service : ConfiguredServices(entry)) rows.push_back({service, entry, isConnected});
    }
    m_rows->SetRows(std::move(rows), [](const Row& row) { return std::pair(row.service, row.phoneEntry); });
    EnableButtons();
}

void CLxCmnDlgConnect::EnableButtons() {
    const Row* row = m_isDialling ? nullptr : m_rows->Selected();
    Control<QWidget>(kConnect)->setEnabled(row && !row->isConnected);
    Control<QWidget>(kDisconnect)->setEnabled(row && row->isConnected);
}

// The remote service tells of the new state by itself.
void CLxCmnDlgConnect::Dial(bool connects) {
    m_isDialling = true;
    // Takes a copy of the entry, as the rows may be replaced while the work runs.
    auto dial = [connects, entry = m_rows->Selected()->phoneEntry] {
        return connects ? platform::Dial(entry) : platform::HangUp(entry);
    };
    platform::InBackground(this, dial, [this](const std::string& failure) {
        m_isDialling = false;
        EnableButtons();
        if (!failure.empty()) Warn(failure);
    });
    // Runs with m_isDialling already set, and so turns both buttons off.
    EnableButtons();
}
