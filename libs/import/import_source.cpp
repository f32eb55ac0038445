/*
 * Opens a file as a film or else as a still picture, and hands out its pictures by number. Stills
 * are held in memory as one shared bitmap. Films are decoded by a worker, for which callers wait
 * in short spans, so a disk that does not answer cannot hold a caller who has lost interest.
 */
#include "libs/import/import_source.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/files/file.h"

using platform::Bitmap;

namespace {

std::string CannotLoad(std::string_view path, std::string_view reason) {
    // Cuts line ends off system messages. If there is nothing else, npos + 1 wraps to 0 and the
    // reason becomes empty.
    reason = reason.substr(0, reason.find_last_not_of("\r\n") + 1);
    return "ERROR : Could not load " + std::string(path) + "\n" + std::string(reason) +
           "\nPlease select a different file.";
}

// The reader's own finding comes first, then the content, and the name only at the end, as a name
// may be wrong.
std::string_view ReasonOf(std::string_view path, std::string_view file, platform::PictureProblem problem) {
    if (problem == platform::PictureProblem::TooLarge)
        return "The picture is too large: it may have up to 67 million pixels, and 32,768 on each side.";
    if (problem == platform::PictureProblem::CutOff)
        return "The file is cut off, and a part of the picture is missing.";
    if (platform::IsPostScript(file)) return "An EPS file can only be read when it contains a preview picture.";
    // The last four characters; for a shorter path the maximum keeps the start at 0 and not below
    // it.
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
    // The constructor for films is private, which std::make_unique cannot reach, hence the plain
    // new.
    if (auto film = platform::VideoFile::Open(file.Descriptor()))
        return std::unique_ptr<ImportSource>(new ImportSource(path, std::move(film)));
    std::string bytes;
    if (const platform::Error error = ReadWhole(file, bytes, platform::kMaxPictureBytes)) {
        problem = CannotLoad(path, platform::ErrorText(error));
        return nullptr;
    }
    platform::PictureProblem why{};
    if (auto picture = platform::ReadPicture(bytes, 24, &why))
        return std::make_unique<ImportSource>(std::move(*picture));
    problem = CannotLoad(path, ReasonOf(path, bytes, why));
    return nullptr;
}

// m_size reads m_picture, which works because m_picture is declared before it and so is
// initialised first.
ImportSource::ImportSource(Bitmap picture)
    : m_picture(std::make_shared<const Bitmap>(std::move(picture))), m_size{m_picture->Width(), m_picture->Height()} {}

// The parameter is empty once moved from, so the later members read m_film. A film that starts at
// 0 with 5 pictures ends at 4.
ImportSource::ImportSource(std::string_view path, std::unique_ptr<platform::VideoFile> film)
    : m_path(path),
      m_film(std::move(film)),
      m_size{m_film->Info().width, m_film->Info().height},
      m_first(m_film->Info().start),
      m_last(m_first + m_film->Info().length - 1) {}

// Closing the file may take as long as reading it.
ImportSource::~ImportSource() {
    // The job does nothing but own the film, so this object lets go of it without closing it here.
    if (m_film) m_reader.Do(m_path, [film = std::exchange(m_film, nullptr)] {});
}

std::string ImportSource::Warning() const {
    if (!m_film || !m_film->Info().isCutOff) return {};
    return platform::Format(
        "The film is cut off: its recording or a copy was not finished.\nIt ends after %u pictures.",
        m_film->Info().length);
}

std::shared_ptr<const Bitmap> ImportSource::Picture(uint32_t number) {
    if (!m_film) return m_picture;
    const auto decoded = Decode(number);
    return decoded ? std::make_shared<const Bitmap>(decoded->ToBitmap()) : nullptr;
}

std::shared_ptr<const platform::VideoPicture> ImportSource::Decode(uint32_t number,
                                                                   const std::function<bool()>& isWanted) {
    const auto isOver = [&] { return isWanted && !isWanted(); };
    if (!m_film || isOver()) return nullptr;
    // The job may outlive this call when the caller gives up, so its result goes to a shared place
    // and not to a local variable. The job holds its own reference to the film for the same
    // reason.
    const auto decoded = std::make_shared<std::shared_ptr<const platform::VideoPicture>>();
    m_reader.Do(m_path, [=, film = m_film] { *decoded = film->Decode(number); });
    while (!m_reader.Await(platform::kFolderMoment))
        if (isOver()) return nullptr;
    return HasVanished() ? nullptr : *decoded;
}
