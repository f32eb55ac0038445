// The way to the data source of an interface page. It is asked for lists of what the operator can choose from; the sign
// service stores them as files. Data can be seen in a preview before signs show it.
#pragma once

#include <QObject>
#include <functional>
#include <memory>
#include <optional>

#include "apps/display/interface_request.h"
#include "libs/datafile/dir_watch_thread.h"
#include "platform/window/posted_calls.h"
#include "platform/window/window_timer.h"

namespace display {

std::string BuildListRequest(const std::string& interface);

class InterfaceLink {
public:
    struct Hears {
        std::function<void()> listsChanged;  // also at first
        std::function<void()> previewChanged;
    };
    explicit InterfaceLink(Hears hears);

    void Connect(const DataInterface& interface);  // one without a name connects to nothing
    void RequestLists();

    const DataInterface& Interface() const { return m_interface; }
    std::optional<bool> ShowsPreview() const { return m_showsPreview; }  // nothing while the service doesn't tell

private:
    void SendRequest();  // again and again until the source answers
    void Watch(bool isAnswered);
    void Poll();

    const Hears m_hears;
    DataInterface m_interface;
    std::optional<bool> m_showsPreview;
    QObject m_asker;
    platform::Topic m_data{&m_asker};  // of the interface
    platform::WindowTimer m_poll;
    platform::WindowTimer m_again{[this] { SendRequest(); }};
    std::unique_ptr<CLxFileDirWatchThread> m_watcher;  // once there is a folder
};

}  // namespace display
