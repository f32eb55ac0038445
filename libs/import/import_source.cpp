#include "libs/import/import_source.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/files/file.h"

using platform::Bitmap;

namespace {

std::string CannotLoad(std::string_view path, std::string_view reason) {
    reason = reason.substr(0, reason.find_last_not_of("\r\n") + 1);
    return "ERROR : Could not load " + std::string(path) + "\n" + std::string(reason) +
           "\nPlease select a different file.";
}

std::string_view ReasonOf(std::string_view path, std::string_view file) {
    if (platform::IsPostScript(file)) return "An EPS file can only be read when it contains a preview picture.";
    if (platform::EqualNoCase(path.substr(std::max<size_t>(path.size(), 4) - 4), ".cmp"))
        return "Files of the type CMP cannot be read.";
    return "The file is either an invalid format or the data in the file has been corrupted.";
}

}  // namespace

std::unique_ptr<ImportSource> ImportSource::Open(std::string_view path, std::string& problem) {
    platform::File file;
    if (const platform::Error error = file.Open(path, platform::Access::Read, platform::Share::ReadWrite)) {
        problem = CannotLoad(path, platform::ErrorText(error));
        return nullptr;
    }
    if (auto film = platform::VideoFile::Open(file.Descriptor())) {
        std::unique_ptr<ImportSource> source(new ImportSource(std::move(film)));
        if (source->m_film) return source;
    }
    std::string bytes;
    if (const platform::Error error = ReadWhole(file, bytes, platform::kMaxPictureBytes)) {
        problem = CannotLoad(path, platform::ErrorText(error));
        return nullptr;
    }
    if (auto picture = platform::ReadPicture(bytes)) return std::make_unique<ImportSource>(std::move(*picture));
    problem = CannotLoad(path, ReasonOf(path, bytes));
    return nullptr;
}

ImportSource::ImportSource(Bitmap picture)
    : m_picture(std::make_shared<const Bitmap>(std::move(picture))), m_size{m_picture->Width(), m_picture->Height()} {}

ImportSource::ImportSource(std::unique_ptr<platform::VideoFile> film) {
    const platform::VideoInfo& info = film->Info();
    if (info.rate == 0 || info.length == 0) return;
    m_holdTime = static_cast<uint16_t>(std::min<uint64_t>(uint64_t{120} * info.scale / info.rate, UINT16_MAX));
    m_size = {info.width, info.height};
    m_first = info.start;
    m_last = info.start + info.length - 1;
    m_film = std::move(film);
}

std::shared_ptr<const Bitmap> ImportSource::Picture(uint32_t number) {
    if (!m_film) return m_picture;
    const auto decoded = Decode(number);
    return decoded ? std::make_shared<const Bitmap>(decoded->ToBitmap()) : nullptr;
}

std::shared_ptr<const platform::VideoPicture> ImportSource::Decode(uint32_t number) {
    const std::lock_guard lock(m_mutex);
    auto decoded = m_film ? m_film->Decode(number) : nullptr;
    return HasVanished() ? nullptr : decoded;
}
