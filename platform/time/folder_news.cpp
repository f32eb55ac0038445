/*
 * Reads an inotify descriptor until it has no more to give, and passes on its records of varying
 * length one by one.
 */
#include "platform/time/folder_news.h"

#include <sys/inotify.h>
#include <unistd.h>

namespace platform {

void ReadFolderNews(int descriptor, const std::function<void(const FolderNews&)>& each) {
    alignas(inotify_event) char buffer[16 * 1024];
    for (ssize_t size; (size = read(descriptor, buffer, sizeof buffer)) > 0;)
        for (const char* at = buffer; at < buffer + size;) {
            const auto& event = *reinterpret_cast<const inotify_event*>(at);
            each({event.wd, event.mask, event.len ? event.name : std::string_view()});
            // `len` includes the zeros that pad the name.
            at += sizeof event + event.len;
        }
}

}  // namespace platform
