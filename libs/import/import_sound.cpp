/*
 * Copies the sound of a film into a WAV file and puts failures into words. Two outcomes meet in
 * SaveFilmSound, that of the copying and that of writing the file, and become one result.
 */
#include "libs/import/import_sound.h"

#include "platform/files/file.h"

using platform::SoundResult;

SoundResult SaveFilmSound(std::string_view film, std::string_view wave, const std::function<bool(int percent)>& goOn) {
    platform::File from;
    if (from.Open(film, platform::Access::Read, platform::Share::ReadWrite)) return SoundResult::CannotRead;
    // Stands when the callback never runs, for example because the target folder does not exist.
    SoundResult result = SoundResult::CannotWrite;
    const platform::Error error = platform::WriteWhole(wave, [&](platform::File& to) -> platform::Error {
        result = platform::SaveVideoSound(from.Descriptor(), to.Descriptor(), goOn);
        // An error returned from here makes WriteWhole give up, so an unfinished file does not
        // replace an earlier one.
        return result == SoundResult::Saved ? 0 : platform::kErrorOperationAborted;
    });
    // The copying may succeed and the writing still fail afterwards; then Saved would be wrong.
    return error && result == SoundResult::Saved ? SoundResult::CannotWrite : result;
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
