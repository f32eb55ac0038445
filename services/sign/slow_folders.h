// Files in the folders of other computers, which may not answer for minutes. Whoever has to go on reads them here.
#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <utility>

namespace signservice {

// Does work on a file and gives true, or gives false after three seconds, and at once while other work is held up in
// the same folder. Then the work ends by itself some day, or with the process, and so it owns all that it touches.
bool DoInFolder(std::string_view path, std::function<void()> work);

// What `read` gives, and an empty result where that takes too long.
template <class Read>
auto ReadInTime(std::string_view path, Read read) {
    const auto result = std::make_shared<decltype(read())>();
    const bool isRead = DoInFolder(path, [result, read = std::move(read)] { *result = read(); });
    return isRead ? std::move(*result) : decltype(read())();
}

}  // namespace signservice
