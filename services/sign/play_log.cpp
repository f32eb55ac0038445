/*
 * Accepts entries and tasks without keeping or running them; waiting returns true at once.
 */
#include "services/sign/play_log.h"

class PlayLog::Thread {};

PlayLog::PlayLog() = default;
PlayLog::~PlayLog() = default;
void PlayLog::Start(ServiceContext&) {}
bool PlayLog::Wait(int) {
    return true;
}
void PlayLog::AddLogEntry(std::string_view, std::string_view, uint32_t) {}
void PlayLog::Do(std::function<void()>) {}
