// Where sequences, schedules and scripts lie:
//
//     C:\Orvid\Data \ 16x80.Mono1.I.Sign \ Default.Lib \ Intro.SQX
//     share folder    rows x columns,      library       file and kind
//                     colour and pixels
//
// Palettes for signs of any size lie in "Palette.Mono1.I.Sign" and are made for 16 x 16.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "common/four_cc.h"
#include "common/sign_types.h"
#include "platform/files/file.h"

// What no library has in its name, nor the files in it.
inline constexpr std::string_view kNotInLibraries = "\\/:;*?\"<>|#%";

// For a file that gets the name of another one, wherever that comes from: "Photo _1" for "Photo #1".
std::string NameInLibrary(std::string_view name);

// The parts of one such path. Conversions keep their result as that part.
class CLxFiles {
public:
    static constexpr uint32_t kSequence = FourCC("seqx");     // SQX
    static constexpr uint32_t kSchedule = FourCC("schd");     // SDX
    static constexpr uint32_t kScript = FourCC("scpt");       // SCX
    static constexpr uint32_t kOldSequence = FourCC("seqw");  // SEQ

    CLxFiles() = default;
    explicit CLxFiles(std::string_view path) { ParsePath(path); }
    void Initialize() { *this = {}; }

    // A part that the path lacks is empty, 0 or the first of its kind. Only the extensions above count, in capitals.
    void ParsePath(std::string_view path);
    void ParseSign(std::string_view folder);  // "16x80.Mono1.I", with or without more after it

    const std::string& GetPath() const { return m_path; }
    const std::string& GetShareDir() const { return m_shareFolder; }
    int GetRows() const { return static_cast<int>(m_rows); }
    int GetCols() const { return static_cast<int>(m_columns); }
    tag_LX_SIGN_COLOR GetColorTech() const { return m_color; }
    tag_LX_PIXEL_TECH GetPixelTech() const { return m_pixelTech; }
    const std::string& GetLibrary() const { return m_library; }      // without ".Lib"
    const std::string& GetFile() const { return m_file; }            // without its extension
    const std::string& GetExtension() const { return m_extension; }  // "SQX", or empty
    uint32_t GetFccType() const { return m_kind; }                   // 0 when it is none of the kinds above
    bool IsPaletteType() const { return m_isPalette; }

    // The name of a sign's folder, without ".Sign".
    std::string BuildSign(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech,
                          bool isPalette = false);
    std::string BuildSign() const;

    // Empty when a part is missing, or when library, file or extension would lead out of their folder. Builds into a
    // palette's folder when the object was last used for one.
    std::string BuildPath(std::string_view shareFolder, uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color,
                          tag_LX_PIXEL_TECH pixelTech, std::string_view library, std::string_view file,
                          std::string_view extension);
    std::string BuildPath(std::string_view shareFolder, uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color,
                          tag_LX_PIXEL_TECH pixelTech, std::string_view library, std::string_view file, uint32_t kind);

    // The path if it fits, otherwise as many of its parts as do, the file's name first.
    std::string GetAbbreviatedPath(int maximumLength) const;

    // A path as seen from the folder of another file, and back. Paths on another drive or share stay as they are.
    static std::string GetRelPath(std::string_view path, std::string_view baseFile);
    static std::string GetFullPath(std::string_view relativePath, std::string_view baseFile);

    // For a file that names others and is saved elsewhere: the path of the same file as seen from there. On another
    // drive or share a relative path stays if there is such a file, too: who else plays it may not see this computer's.
    static std::string GetMovedPath(std::string_view path, std::string_view formerBase, std::string_view newBase);

    tag_LX_SIGN_COLOR IntToColorTech(int value) { return m_color = ToSignColor(value); }
    tag_LX_SIGN_COLOR StringToColorTech(std::string_view name);
    std::string ColorTechToString(tag_LX_SIGN_COLOR color);
    std::string ColorTechToString() { return ColorTechToString(m_color); }
    tag_LX_PIXEL_TECH IntToPixelTech(int value) { return m_pixelTech = ToPixelTech(value); }
    tag_LX_PIXEL_TECH StringToPixelTech(std::string_view letter);
    std::string PixelTechToString(tag_LX_PIXEL_TECH pixelTech);
    std::string PixelTechToString() { return PixelTechToString(m_pixelTech); }
    std::string FourccToExtension(uint32_t kind);
    std::string FourccToExtension() { return FourccToExtension(m_kind); }
    uint32_t ExtensionToFourcc(std::string_view extension);
    uint32_t ExtensionToFourcc() { return ExtensionToFourcc(m_extension); }

    // Whether signs of that colour format are built with such pixels.
    static bool IsColorAndPixelTechValid(tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech);
    // The same pixels, or those that show such colours where these don't.
    static tag_LX_PIXEL_TECH PixelTechFor(tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech);
    bool IsColorAndPixelTechValid() const { return IsColorAndPixelTechValid(m_color, m_pixelTech); }

    // The sorted names of the folders or of the files that match a pattern such as "C:\Orvid\Data\*.Sign". False, with
    // `names` as they were, when nothing at all matches.
    static bool FindFiles(std::vector<std::string>& names, std::string_view pattern, bool folders);
    static bool IsFileValid(const platform::FileInfo& found, bool folders);

private:
    std::string m_path;
    std::string m_shareFolder;
    uint32_t m_rows = 0;
    uint32_t m_columns = 0;
    tag_LX_SIGN_COLOR m_color = LX_MONO1;
    tag_LX_PIXEL_TECH m_pixelTech = LX_INCANDESCENT;
    std::string m_library;
    std::string m_file;
    std::string m_extension;
    uint32_t m_kind = 0;
    bool m_isPalette = false;
};
