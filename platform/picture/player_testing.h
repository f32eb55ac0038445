// How videos look in a player that has nothing in common with what writes them here.
#pragma once

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "platform/picture/bitmap.h"

namespace platform {

// At relies on the pictures standing in order of time, as the player reported them.
struct PlayedVideo {
    struct Seen {
        int64_t from;  // nanoseconds
        Bitmap picture;
    };
    std::vector<Seen> pictures;
    int64_t length = 0;

    // What is seen at a moment.
    const Bitmap* At(int64_t time) const {
        // The last match wins: with pictures from 0, 40 and 80, time 50 gives the one from 40.
        // Before the first picture the result is null; after the last one begins, it stays.
        const Bitmap* picture = nullptr;
        for (const Seen& seen : pictures)
            if (seen.from <= time) picture = &seen.picture;
        return picture;
    }
};

// Runs the player as a child process that writes raw pixels to a file beside the video and prints
// sizes and times. Times and pixels are then paired by their order alone.
inline PlayedVideo PlayElsewhere(const std::filesystem::path& file) {
    const std::string pixels = file.string() + ".pixels";
    const std::string command = "gst-launch-1.0 -v filesrc location='" + file.string() +
                                "' ! avidemux ! decodebin ! videoconvert ! video/x-raw,format=BGR"
                                " ! identity name=seen silent=false ! filesink location='" +
                                pixels + "'";
    const std::unique_ptr<FILE, int (*)(FILE*)> bytes(fopen(pixels.c_str(), "w+b"), fclose);
    const std::unique_ptr<FILE, int (*)(FILE*)> player(popen(command.c_str(), "r"), pclose);

    PlayedVideo played;
    std::vector<int64_t> times;
    int width = 0, height = 0;
    char* line = nullptr;
    // Reading goes on until the player closes its output, so the pixels are fetched only
    // afterwards. getline enlarges the one buffer as needed, hence the single free behind the
    // loop.
    for (size_t room = 0; getline(&line, &room, player.get()) > 0;) {
        unsigned hours, minutes, seconds, nanoseconds;
        if (const char* at = std::strstr(line, "width=(int)")) std::sscanf(at, "width=(int)%d", &width);
        if (const char* at = std::strstr(line, "height=(int)")) std::sscanf(at, "height=(int)%d", &height);
        if (const char* at = std::strstr(line, "duration=(guint64)"))
            std::sscanf(at, "duration=(guint64)%ld", &played.length);
        // Only messages about buffers count here, one for each picture; those about events are
        // passed over.
        const char* at = std::strstr(line, "last-message = chain") ? std::strstr(line, "pts: ") : nullptr;
        // A time of 0:00:01.040000000 becomes 1040000000.
        if (at && std::sscanf(at, "pts: %u:%u:%u.%u", &hours, &minutes, &seconds, &nanoseconds) == 4)
            times.push_back(((hours * 60 + minutes) * 60 + seconds) * int64_t{1000000000} + nanoseconds);
    }
    std::free(line);
    for (const int64_t time : times) {
        Bitmap picture(width, height, 24);
        // Without a size, or when the file ends early, the rest of the times are dropped.
        if (picture.IsEmpty() || std::fread(picture.Data(), picture.Size(), 1, bytes.get()) != 1) break;
        played.pictures.push_back({time, std::move(picture)});
    }
    std::filesystem::remove(pixels);
    return played;
}

}  // namespace platform
