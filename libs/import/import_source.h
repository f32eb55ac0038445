// What frames are made of: a picture file, a film, or a picture that comes from a scanner or a camera. The content of a
// file decides what it is, not its name.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "common/film_frames.h"
#include "platform/files/slow_folders.h"
#include "platform/picture/bitmap.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/video_file.h"

// May be used from several threads at once.
class ImportSource {
public:
    // Null when it cannot be read; then `problem` is what to tell about it.
    static std::unique_ptr<ImportSource> Open(std::string_view path, std::string& problem);
    explicit ImportSource(platform::Bitmap picture);
    ~ImportSource();

    bool IsFilm() const { return m_film != nullptr; }

    platform::PictureSize Size() const { return m_size; }

    // The numbers of its pictures: those of the film, or 1 alone.
    uint32_t First() const { return m_first; }
    uint32_t Last() const { return m_last; }

    // What that many of its pictures are on a sign that shows so many a second at most. A single picture counts as one
    // of a second.
    FilmFrames Frames(uint32_t pictures, uint32_t mostPerSecond) const {
        const platform::VideoInfo film = m_film ? m_film->Info() : platform::VideoInfo();
        return {pictures, film.rate, film.scale, mostPerSecond};
    }

    // With 24 bits; null where a film has none. One picture at a time is decoded, each from the one before, so films
    // are read quickest in their own order.
    std::shared_ptr<const platform::Bitmap> Picture(uint32_t number);
    // The same of a film, before it is a bitmap. Null, too, when its disk doesn't answer and it `isWanted` no longer.
    std::shared_ptr<const platform::VideoPicture> Decode(uint32_t number, const std::function<bool()>& isWanted = {});

    // What a person should know before it is used; empty when it is whole.
    std::string Warning() const;

    // A film that can no longer be read, for one because its disk was taken out. It has no pictures any more.
    bool HasVanished() const { return m_film && m_film->HasVanished(); }

private:
    ImportSource(std::string_view path, std::unique_ptr<platform::VideoFile> film);

    std::string m_path;
    std::shared_ptr<platform::VideoFile> m_film;
    platform::FileWorker m_reader;  // of the film, one picture after another
    std::shared_ptr<const platform::Bitmap> m_picture;
    platform::PictureSize m_size;
    uint32_t m_first = 1;
    uint32_t m_last = 1;
};
