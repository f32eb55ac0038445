#include "apps/display/interface_link.h"

#include <utility>

#include "libs/asking/ask_service.h"
#include "libs/datafile/registry.h"
#include "libs/equipment/rtd_protocol.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

namespace display {

namespace {

constexpr uint32_t kRequestLists = 802;
constexpr int kPause = 300;            // milliseconds
constexpr int kBeforeNextTry = 2'000;  // of a request that couldn't be sent

}  // namespace

std::string BuildListRequest(const std::string& interface) {
    return BuildRtdMessage(kRequestLists, platform::Format("%-32.32s%8s", interface.c_str(), ""), 0);
}

InterfaceLink::InterfaceLink(Hears hears) : m_hears(std::move(hears)), m_poll([this] { Poll(); }) {}

void InterfaceLink::Connect(const DataInterface& interface) {
    m_data.Change();
    m_interface = interface;
    m_showsPreview.reset();
    m_watcher.reset();
    m_poll.Stop();
    m_again.Stop();
    if (interface.name.empty()) return;
    m_poll.Start(kPause);
    RequestLists();
}

void InterfaceLink::RequestLists() {
    m_hears.listsChanged();
    SendRequest();
}

// The answers come to this computer, whichever service has the page's port.
void InterfaceLink::SendRequest() {
    AskService(
        m_data, "Local",
        [interface = m_interface](CLxCmnSS& signs) {
            return signs.SendRealTimeDataPortString(interface.port, BuildListRequest(interface.name));
        },
        [this] { m_again.Stop(); }, [this](const std::string&) { m_again.StartOnce(kBeforeNextTry); });
}

// The first answer makes the folder.
void InterfaceLink::Watch() {
    if (m_watcher) return;
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    folder = platform::Join(folder, "Stats Interface\\" + m_interface.name);
    if (!platform::Exists(folder)) return;
    m_watcher = std::make_unique<CLxFileDirWatchThread>(
        folder, [this, post = platform::Post(&m_asker)] { post([this] { m_hears.listsChanged(); }); });
}

void InterfaceLink::Poll() {
    Watch();
    if (AwaitsService(&m_asker, m_interface.service)) return;
    const auto hear = [this](std::optional<bool> shows) {
        if (std::exchange(m_showsPreview, shows) != shows) m_hears.previewChanged();
    };
    AskService(
        m_data, m_interface.service,
        [port = m_interface.port](CLxCmnSS& signs, bool& shows) { return signs.GetRTDPreviewMode(port, shows); }, hear,
        [hear](const std::string&) { hear(std::nullopt); });
}

}  // namespace display
