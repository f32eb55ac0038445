#include "libs/import/import_sound.h"

#include "platform/files/file.h"
#include "platform/files/path.h"

using platform::SoundResult;

SoundResult SaveFilmSound(std::string_view film, std::string_view wave, const std::function<bool(int percent)>& goOn) {
    platform::File from, to;
    if (from.Open(film, platform::Access::Read, platform::Share::ReadWrite)) return SoundResult::CannotRead;
    std::string unfinished;
    if (platform::MakeTempFile("wav", unfinished, platform::FolderOf(wave))) return SoundResult::CannotWrite;
    SoundResult result = SoundResult::CannotWrite;
    if (!to.Open(unfinished, platform::Access::ReadWrite, platform::Share::None)) {
        result = platform::SaveVideoSound(from.Descriptor(), to.Descriptor(), goOn);
        if (result == SoundResult::Saved && to.Flush()) result = SoundResult::CannotWrite;
        to.Close();
    }
    if (result == SoundResult::Saved && platform::Replace(unfinished, wave)) result = SoundResult::CannotWrite;
    if (result != SoundResult::Saved) platform::Delete(unfinished);
    return result;
}

std::string SoundProblem(SoundResult result, bool wantsTransmitFrame) {
    const auto reason = [=]() -> std::string_view {
        switch (result) {
            case SoundResult::Cancelled:
                return "The user aborted the operation";
            case SoundResult::NoSound:
                return "No audio data was found";
            case SoundResult::FormatUnknown:
                return "The audio is in an unsupported format";
            case SoundResult::CannotRead:
                return "An error occurred while reading the file";
            case SoundResult::CannotWrite:
                return "An error occurred while writing the file";
            default:
                return "Unknown";
        }
    };
    return "Unable to save the audio from this AVI.\n\nReason: " + std::string(reason()) + "." +
           (wantsTransmitFrame ? "\n\nSince the audio cannot be saved, a TXD frame will not be added." : "");
}
