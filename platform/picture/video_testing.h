// Videos for tests.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/bytes.h"
#include "platform/picture/bitmap.h"

namespace platform {

// An AVI file of its own making: the chunks as given, an empty one repeats the picture before it.
struct Clip {
    // Has to fit the pictures, as File writes it into the headers without comparing.
    int width = 32;
    int height = 16;
    uint32_t start = 0;
    uint32_t scale = 1;
    uint32_t rate = 30;
    // Exactly four characters, or the fields behind it in the stream header would move.
    std::string handler = "DIB ";
    int bits = 24;  // or 8, as greys
    bool hasIndex = true;
    std::vector<std::string> pictures = {};
    std::vector<bool> keys = {};  // where decoding can begin; everywhere when empty
    std::string sound = {};       // spread over the pictures, each part before its own
    std::string soundFormat = std::string("\1\0\1\0\x40\x1F\0\0\x40\x1F\0\0\1\0\x08\0", 16);  // 8000 bytes a second

    // As the handler "DIB " has it.
    static std::string Raw(const Bitmap& picture) { return ToDib(picture).substr(picture.Bits() == 8 ? 1064 : 40); }

    std::string File() const {
        std::string data, index;
        // Adds a chunk to the data and its entry of 16 bytes to the index. The place is counted
        // from the word "movi", so the first chunk is at 4, and it must be taken before the data
        // grows.
        const auto add = [&](const char* name, const std::string& bytes, bool isKey) {
            ByteWriter entry;
            entry.Bytes(name);
            entry.Write(isKey ? 0x10u : 0u);
            entry.Write(static_cast<uint32_t>(data.size() + 4));
            entry.Write(static_cast<uint32_t>(bytes.size()));
            index += entry.Data();
            data += Chunk(name, bytes);
        };
        for (size_t i = 0; i < pictures.size(); ++i) {
            // How many bytes of sound are stored before picture `at`, rounded up. For 4 bytes and
            // 16 pictures it is 0 at 0, 1 at 1 to 4 and 2 at 5, so picture 0 gets a byte, 1 to 3
            // none, and 4 the next. At the last boundary it is the whole size, so nothing is lost.
            const auto soundAt = [&](size_t at) { return (sound.size() * at + pictures.size() - 1) / pictures.size(); };
            if (soundAt(i) < soundAt(i + 1)) add("01wb", sound.substr(soundAt(i), soundAt(i + 1) - soundAt(i)), true);
            add("00dc", pictures[i], keys.empty() || keys[i]);
        }
        ByteWriter main;
        // The first value is microseconds per picture, 33333 for 30 a second. It is reckoned in 32
        // bits, so `scale` may be 4294 at most.
        for (uint32_t value :
             {1000000 * scale / std::max(rate, 1u), 0u, 0u, hasIndex ? 0x10u : 0u, Count(), 0u, sound.empty() ? 1u : 2u,
              0u, static_cast<uint32_t>(width), static_cast<uint32_t>(height), 0u, 0u, 0u, 0u}) {
            main.Write(value);
        }
        ByteWriter stream;
        stream.Bytes("vids" + handler);
        // Tests overwrite the count at its fixed place, 32 bytes behind "vids", so the order of
        // these values matters.
        for (uint32_t value : {0u, 0u, 0u, scale, rate, start, Count(), 0u, 0xFFFFFFFFu, 0u, 0u, 0u})
            stream.Write(value);
        // A bitmap of one pixel supplies the header, with greys at 8 bits. The true size is put in
        // afterwards, so even a giant film needs no memory for its pictures.
        DibInfo info = Bitmap(1, 1, bits).Info();
        info.width = width;
        info.height = height;
        if (handler != "DIB ") std::memcpy(&info.compression, handler.data(), 4);
        std::string_view format(reinterpret_cast<const char*>(&info), bits == 8 ? sizeof info : 40);
        std::string header = Chunk("avih", main.Data()) +
                             List("strl", Chunk("strh", stream.Data()) + Chunk("strf", std::string(format)));
        if (!sound.empty()) {
            ByteWriter auds;
            auds.Bytes(std::string("auds\0\0\0\0", 8));
            // Bytes per block, which may not be 0. The stream counts in blocks: 4096 bytes in
            // blocks of 256 have the length 16.
            const uint32_t block = Load16(&soundFormat[12]);
            for (uint32_t value : {0u, 0u, 0u, block, Load32(&soundFormat[8]), 0u,
                                   static_cast<uint32_t>(sound.size()) / block, 0u, 0xFFFFFFFFu, block, 0u, 0u})
                auds.Write(value);
            header += List("strl", Chunk("strh", auds.Data()) + Chunk("strf", soundFormat));
        }
        std::string body = List("hdrl", header) + List("movi", data) + (hasIndex ? Chunk("idx1", index) : "");
        return Chunk("RIFF", "AVI " + body);
    }

    uint32_t Count() const { return static_cast<uint32_t>(pictures.size()); }
    static std::string Chunk(const char* name, const std::string& data) {
        ByteWriter chunk;
        chunk.Bytes(name);
        chunk.Write(static_cast<uint32_t>(data.size()));
        chunk.Bytes(data);
        // Chunks begin at even places. The filling byte is not part of the stated size: one byte
        // of sound takes 8 + 1 + 1 = 10 bytes.
        if (data.size() % 2) chunk.Bytes(std::string_view("", 1));
        return chunk.Take();
    }
    // The type counts as data, so the stated size is 4 more than that of the contents.
    static std::string List(const char* type, const std::string& data) { return Chunk("LIST", type + data); }
};

}  // namespace platform
