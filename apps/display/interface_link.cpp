/*
 * Keeps an interface page supplied with lists and with the preview state of its port. Connect
 * starts three things: a request for lists that repeats every ten seconds, a watcher on the
 * interface's folder, and a poll that renews the watcher and asks for the preview mode. Files that
 * change in the folder count as the answer and end the repetition.
 */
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

constexpr int kPause = 300;             // milliseconds
constexpr int kBeforeNextTry = 10'000;  // of a request that nobody has answered

}  // namespace

std::string BuildListRequest(const std::string& interface) {
    // The name is cut or padded to 32 characters and 8 blanks follow, so the body has 40
    // characters for a name of any length.
    return BuildRtdMessage(kRtdRequestLists, platform::Format("%-32.32s%8s", interface.c_str(), ""), 0);
}

InterfaceLink::InterfaceLink(Hears hears) : m_hears(std::move(hears)), m_poll([this] { Poll(); }) {}

void InterfaceLink::Connect(const DataInterface& interface) {
    m_data.Change();
    m_interface = interface;
    m_showsPreview.reset();
    m_watcher.reset();
    m_poll.Stop();
    m_again.Stop();
    // Timers and watcher of the former interface are gone by now, so an empty name leaves the link
    // idle.
    if (interface.name.empty()) return;
    Watch(false);
    m_poll.Start(kPause);
    RequestLists();
}

void InterfaceLink::RequestLists() {
    m_hears.listsChanged();
    SendRequest();
}

// The answers come to this computer, whichever service has the page's port.
void InterfaceLink::SendRequest() {
    const auto repeat = [this] { m_again.StartOnce(kBeforeNextTry); };
    AskService(
        m_data, "Local",
        [interface = m_interface](CLxCmnSS& signs) {
            return signs.SendRealTimeDataPortString(interface.port, BuildListRequest(interface.name));
        },
        repeat, [repeat](const std::string&) { repeat(); });
}

// The first answer makes the folder. Lists that lie there before the request are none.
void InterfaceLink::Watch(bool isAnswered) {
    // A watcher that has stopped, as after its folder was moved away, is replaced at the next
    // poll.
    if (m_watcher && m_watcher->IsWatching()) return;
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    folder = platform::Join(folder, "Stats Interface\\" + m_interface.name);
    if (!platform::Exists(folder)) return;
    m_watcher =
        std::make_unique<CLxFileDirWatchThread>(folder, [this, isAnswered, post = platform::Post(m_data)]() mutable {
            post([this, isAnswered] {
                if (isAnswered) m_again.Stop();
                m_hears.listsChanged();
            });
            // With Watch(false) the first report only announces lists, and the second one ends the
            // repetition. A folder that Poll finds later is itself an answer, so there the first
            // report suffices.
            isAnswered = true;
        });
}

void InterfaceLink::Poll() {
    Watch(true);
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
