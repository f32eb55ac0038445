/*
 * Plays no sound: starting, playing and stopping all report false, and there is no thread to end.
 */
#include "services/sign/sound_player.h"

struct CSoundPlayer::State {};

CSoundPlayer::CSoundPlayer() = default;
CSoundPlayer::~CSoundPlayer() = default;
bool CSoundPlayer::Start(ServiceContext&) {
    return false;
}
void CSoundPlayer::StopThread() {}
bool CSoundPlayer::PlayFile(std::string_view, int64_t, uint16_t, uint32_t) {
    return false;
}
bool CSoundPlayer::Stop(int64_t, uint32_t) {
    return false;
}
