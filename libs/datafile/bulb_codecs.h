// The codes in which pictures are stored. They know nothing of pictures but their bytes.
//
// Run codes. A control value below half its range is followed by that many units and one more, to be copied; one from
// half its range on by a single unit, to be repeated: 02 A B C is A B C, 82 A is A A A. Units are bytes, or words in
// the codes of words.
//
// Top codes. A stream of bits, the highest of a byte first: 0 and an index stand for one of the picture's four, two or
// one commonest bytes (the index has two, one or no bits), 1 and eight bits for any other. After the last bit the
// stream goes on to the end of the next byte that was not begun.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

using PictureBytes = std::span<const std::byte>;
using CodeBuffer = std::vector<std::byte>;
using TopValues = std::array<std::byte, 4>;  // the commonest bytes of a picture, the commonest first

// Codes that begin with the size of the picture (32 bits). False when they would not pay; small pictures and those that
// end in many short runs may come out longer than they were nevertheless.
bool CompressRLE(PictureBytes picture, CodeBuffer& code);
bool CompressRLEWord(PictureBytes picture, CodeBuffer& code);
bool CompressRGB24(PictureBytes picture, CodeBuffer& code);  // bytes 0, 3, 6 …, then 1, 4, 7 …, then 2, 5, 8 …
bool CompressXOR_RLE(PictureBytes picture, PictureBytes previous, CodeBuffer& code);  // what differs

// The stream alone.
void CompressTop4(PictureBytes picture, const TopValues& kept, CodeBuffer& code);
void CompressTop2(PictureBytes picture, const TopValues& kept, CodeBuffer& code);
void CompressTop1(PictureBytes picture, const TopValues& kept, CodeBuffer& code);

// Each fills the whole picture, with zeros where the code ends early, and drops what the code has beyond it.
void DecompressRLE(PictureBytes code, std::span<std::byte> picture);
void DecompressRLEWord(PictureBytes code, std::span<std::byte> picture);
void DecompressRGB24(PictureBytes code, std::span<std::byte> picture);
void DecompressXOR_RLE(PictureBytes code, PictureBytes previous, std::span<std::byte> picture);
void DeCompressTop4(PictureBytes code, const TopValues& kept, std::span<std::byte> picture);
void DeCompressTop2(PictureBytes code, const TopValues& kept, std::span<std::byte> picture);
void DeCompressTop1(PictureBytes code, const TopValues& kept, std::span<std::byte> picture);
