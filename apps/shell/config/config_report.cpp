/*
 * Builds two plain-text reports as lists of lines, one of the settings read through CLxRegistry
 * and one of the machine as the system calls describe it. ConfigurationReport makes a single
 * Report and hands it to a fixed series of functions, which add their headings with Section and
 * their rows with Add, so the order of that series is the order of the text. The functions share
 * nothing but the Report and only read settings. Take moves the finished lines out and therefore
 * has to come last.
 */
#include "apps/shell/config/config_report.h"

#include <cstring>

#include <sys/utsname.h>
#include <unistd.h>

#include "apps/shell/config/drivers_page.h"
#include "apps/shell/config/sign_windows.h"
#include "libs/commondlg/font_choice.h"
#include "libs/commondlg/signs/window_places.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/file.h"

namespace shell {

using namespace platform;

namespace {

// Length of the rule under a section title, in characters. Rows are laid out by their own formats
// and are not cut to it.
constexpr size_t kWidth = 130;
constexpr int kLongestPath = 70;

// Collects lines in order. Sections are not objects: a section is the heading lines that Section
// adds, and whatever follows belongs to it until the next call.
class Report {
public:
    // The first one stands at the top.
    void Section(const std::string& title, const std::string& columns = {}) {
        // Two blank lines part a section from the one before. An empty report gets none, so the
        // first title is the first line.
        if (!m_lines.empty()) m_lines.insert(m_lines.end(), 2, "");
        Add(title);
        Add(std::string(kWidth, '-'));
        if (!columns.empty()) Add(columns);
    }
    void Add(std::string line = {}) { m_lines.push_back(std::move(line)); }

    // Moves the lines out rather than copying them, so the report must not be used for more lines
    // afterwards.
    std::vector<std::string> Take() { return std::move(m_lines); }

private:
    std::vector<std::string> m_lines;
};

const char* Enabled(bool isEnabled) {
    return isEnabled ? "Enabled" : "Disabled";
}

// An empty path stays empty instead of going through the abbreviation; any other is shortened with
// a limit of 70.
std::string ShortPath(std::string_view path) {
    return path.empty() ? std::string() : CLxFiles(path).GetAbbreviatedPath(kLongestPath);
}

// Looks up a stored number by its position in a table. Numbers come from settings and may lie
// outside the table, so a negative one, or one equal to the size or above, gives an empty text:
// with three names, 2 gives the last and 3 gives "".
template <size_t kSize>
const char* NameOf(const std::array<const char*, kSize>& names, int value) {
    return value >= 0 && value < static_cast<int>(kSize) ? names[static_cast<size_t>(value)] : "";
}

// Eight entries of a list.
template <class List>
std::string Entries(const List& list, size_t first) {
    // The list must hold at least first + 8 entries, as there is no check here; callers pass 0 and
    // 8, so it needs sixteen. A list that begins 48, 16 and goes on with zeros gives
    // "48,16,0,0,0,0,0,0" for first = 0.
    std::string text;
    for (size_t i = first; i < first + 8; ++i) text += (i > first ? "," : "") + std::to_string(list[i]);
    return text;
}

void AddFolders(Report& report) {
    std::string exePath, dataPath;
    CLxRegistry::GetExePath(exePath);
    CLxRegistry::GetDataPath(dataPath);
    report.Section("File Paths");
    report.Add("EXE Path:  " + exePath);
    report.Add("Data Path:  " + dataPath);

    std::vector<std::string> services, servers;
    CLxRegistry::GetRegistryServices(services);
    report.Section("Sign Services");
    // The counter lives in the loop header and starts at 1, so the numbers are places in the list
    // and change when an entry before them is removed.
    for (int number = 1; const std::string& service : services)
        report.Add(Format("%2d:  %s%s", number++, service.c_str(), service == "." ? "  (.)" : ""));
    CLxRegistry::GetRegistryServers(servers);
    report.Section("File Servers");
    for (int number = 1; const std::string& server : servers) report.Add(Format("%2d:  %s", number++, server.c_str()));
}

void AddCards(Report& report) {
    report.Section("Device Drivers", "Driver   Board#   Configuration");
    for (CardMake make : kCardMakes) {
        // Cards are grouped by make, in the order of kCardMakes, and not sorted over the whole
        // list.
        for (const std::string& card : CardsOf(make)) {
            DriverSettings driver;
            // A card whose settings cannot be read is still listed, by its name alone, so that it
            // does not vanish from the report.
            const bool isKnown = CLxRegistry::GetDriverConfig(card, driver);
            const std::string switches(SwitchesOf(make, driver.board));
            report.Add(isKnown ? Format("%-8s   %2d     %s", card.c_str(), driver.board, switches.c_str()) : card);
        }
    }
}

// Prints each local sign as a block of two columns. The right column starts at character 55 in the
// labelled lines, which is why the widths differ from line to line: 15 + 25 + 2 + 13 makes 55. A
// new line has to keep that sum.
void AddSigns(Report& report) {
    report.Section("Sign Configuration");
    for (const auto& [name, sign] : LocalSigns()) {
        // Declared inside the loop, so that each sign starts from default values and not from
        // those of the sign before.
        SignOutputSettings output;
        // Output 1 is the one reported, even for a sign that has more outputs.
        CLxRegistry::GetSignOutput(name, 1, output);
        const std::string device = WithoutDevicePrefix(sign.device);
        // Types 1 to 3 are shown as "DODE 1" to "DODE 3"; any other number leaves the field blank.
        const std::string type = sign.dodeType >= 1 && sign.dodeType <= 3 ? Format("DODE %u", sign.dodeType) : "";
        // The width of 39 holds eight numbers of four digits with their seven commas, 8 * 4 + 7;
        // longer lists are cut at the end.
        report.Add(
            Format("Sign Name:     %-25.25s  Row List:    %-39.39s", name.c_str(), Entries(output.rowList, 0).c_str()));
        // The second half of the list has no label and is set flush right, ending at character 70
        // (25 + 45). Eight single digits with commas take 15 characters and so begin at 55, just
        // under the first half.
        report.Add(
            Format("Rows x Cols:  %4ux%-4u  %45.45s", sign.rows, sign.columns, Entries(output.rowList, 8).c_str()));
        report.Add(Format("Color:         %-25.25s  Col List:    %-39.39s", NameOf(kSignColorNames, sign.color),
                          Entries(output.columnList, 0).c_str()));
        // Ends at character 70 as well, here as 31 + 39, so the second half of the column list
        // stands like that of the row list.
        report.Add(Format("Pixel:         %-14.14s  %39.39s", NameOf(kPixelTechShortNames, sign.pixelTech),
                          Entries(output.columnList, 8).c_str()));
        report.Add(Format("Device:        %-25.25s  Epld File:   %-20.20s", device.c_str(), sign.epldFile.c_str()));
        // The empty text padded to 41 characters only moves the label to the right column.
        report.Add(Format("%41s Output Type: %-7.7s", "", type.c_str()));
        report.Add();
        report.Add();
    }
}

void AddPlaying(Report& report) {
    report.Section("Advanced Sign Configuration");
    // Just the name is used from the list; what is printed comes from the two reads below.
    for (const auto& [name, settings] : LocalSigns()) {
        SignPlaySettings sign;
        VideoLinkSettings link;
        CLxRegistry::GetAdvSignConfig(name, sign);
        CLxRegistry::GetSignRavexConfig(name, link);
        report.Add(Format("Sign Name: %-40.40s", name.c_str()));
        report.Add(Format("   Enhanced RTD Sign Number: %u", sign.signNumber));
        report.Add(Format("   Standard RTD Input For Selected Frame: %2u", sign.rtdInput));
        report.Add(Format("   Buffer Frames: %4u", sign.bufferFrames));
        report.Add("   Ravex port: " + link.videoLinkPort);
        report.Add(std::string("   Run Time Logging: ") + Enabled(sign.logsPlays));
        report.Add("   Default Seq: " + ShortPath(sign.defaultSequence));
        report.Add(std::string("   Power Failure Recovery Status: ") + Enabled(sign.playsAfterPowerFailure));
        // The schedule, sequence and mode matter only when the sign plays after a power failure,
        // so they are left out otherwise.
        if (sign.playsAfterPowerFailure) {
            report.Add("      Schedule: " + ShortPath(sign.powerFailSchedule));
            report.Add(Format("      Sequence: %s  Play Mode: %-11.11s  Frame/Count: %-4u",
                              ShortPath(sign.powerFailSequence).c_str(), NameOf(kPlayModeNames, sign.powerFailMode),
                              sign.powerFailCount));
        }
        report.Add();
    }
}

void AddWindows(Report& report) {
    report.Section("Sign Window Configuration");
    for (const auto& [name, settings] : LocalSigns()) {
        report.Add(Format("Sign Name: %-40.40s", name.c_str()));
        bool hasWindow = false;
        for (int number = 1; number <= kWindowsOfSign; ++number) {
            SignWindowSettings window;
            // Window numbers may have gaps: an absent one is skipped, and those after it keep
            // their own numbers.
            if (!CLxRegistry::GetSignWindow(name, number, window)) continue;
            hasWindow = true;
            // A disabled window still counts as configured and is listed with its position.
            report.Add(Format("   Window %d : %s", number, Enabled(window.isEnabled)));
            report.Add(Format("       Row :    %d", window.row));
            report.Add(Format("       Column : %d", window.column));
            report.Add("       Window Sign : " + window.sign);
        }
        if (!hasWindow) report.Add("   No Windows Configured");
        report.Add();
    }
}

void AddSensors(Report& report) {
    report.Section("Temperature Sensors", "Sensor#   Device Driver    Offset---------Freq");
    // All four sensors get a row, whether or not a device is set for them.
    for (int number = 1; number <= 4; ++number) {
        TempSensorSettings sensor;
        CLxRegistry::GetTempSensorConfig(number, sensor);
        // The literals are split after \xB0 because a hex escape takes in every hex digit that
        // follows, and F and C are hex digits. B0 is the degree sign in the single-byte Latin-1
        // set, so these lines are not UTF-8.
        report.Add(
            Format("   %d:     %-12s     %5.1f\xB0"
                   "F %5.1f\xB0"
                   "C %3d",
                   number, sensor.device.c_str(), sensor.Fahrenheit(), sensor.Celsius(), sensor.offset));
    }
}

void AddPorts(Report& report) {
    report.Section("RTD Input Parameters",
                   "Inp#  Input Name                 Source Type   Source                  Protocol    Baud  Parity  "
                   "Size    Default Template File");
    // The position in each table is the stored number: source type 1 prints "COM" and 5 prints
    // "OTHER". Inputs and outputs number their types differently, so the two tables cannot be
    // merged or reordered.
    constexpr std::array kSources = {"None", "COM", "IPX", "FILE", "PIPE", "OTHER", "IP"};
    constexpr std::array kTargets = {"None", "COM", "IPX", "RTD", "IP"};
    for (int number = 1; number <= 16; ++number) {
        InputSettings input;
        CLxRegistry::GetInputParams(number, input);
        constexpr std::array kProtocols = {"Standard", "Enhanced", "Custom"};
        const bool isSerial = input.sourceType == InputSettings::Serial;
        // Baud rate, parity and data bits mean something for a serial source only. They fill 13
        // characters (6 + 1 + 4 + 1 + 1), the width kept blank for other sources so that the size
        // stays in its column.
        const std::string line =
            isSerial ? Format("%-6d %-4.4s %d", input.baudRate, input.parity.c_str(), input.dataBits) : "";
        report.Add(Format(" %2d:  %-25.25s  %-12.12s  %-22.22s  %-10.10s  %-13s  %-6u  %-25.25s", number,
                          input.name.c_str(), NameOf(kSources, input.sourceType), input.source.c_str(),
                          NameOf(kProtocols, input.protocol), line.c_str(), input.size, input.defaultTemplate.c_str()));
    }
    report.Section("Transmit Data Output Parameters",
                   "Outp# Output Name                Source Type   Source                  Protocol    Baud  Parity");
    for (int number = 1; number <= 8; ++number) {
        OutputSettings output;
        CLxRegistry::GetOutputParams(number, output);
        constexpr std::array kProtocols = {"None", "Chimewave"};
        const bool isSerial = output.sourceType == OutputSettings::Serial;
        // Outputs print no data bits, so the serial part takes 12 characters, 6 + 2 + 4.
        const std::string line = isSerial ? Format("%-6d  %-4.4s", output.baudRate, output.parity.c_str()) : "";
        report.Add(Format(" %2d:  %-25.25s  %-12.12s  %-22.22s  %-10.10s  %-12s", number, output.name.c_str(),
                          NameOf(kTargets, output.sourceType), output.source.c_str(),
                          NameOf(kProtocols, output.protocol), line.c_str()));
    }
}

void AddDrives(Report& report) {
    report.Section("Drive Conversions", "Drive            File Server");
    std::array<std::string, 26> servers;
    CLxRegistry::GetDriveConversions(servers);
    for (char letter = 'A'; const std::string& server : servers) {
        if (!server.empty()) report.Add(Format("  %c:     -->     %s", letter, server.c_str()));
        // The letter moves on for drives without a server too, because the place in the array is
        // the drive: entry 16 is Q.
        ++letter;
    }
}

void AddLanguages(Report& report) {
    report.Section("Date Language Settings");
    std::vector<std::string> languages;
    CLxRegistry::GetLanguageList(languages);
    const DateNames& english = EnglishDateNames();
    for (const std::string& name : languages) {
        DateLanguageSettings language;
        CLxRegistry::GetDateLanguageConfig(name, language);
        const DateNames& names = language.names;
        // One name in English, in the language itself and abbreviated. Nine characters hold the
        // longest English names, "September" and "Wednesday"; longer own names are cut at 12.
        const auto entry = [](const std::string& english, const std::string& own, const std::string& abbreviation) {
            return Format("%9.9s: %-12.12s     %-4.4s", english.c_str(), own.c_str(), abbreviation.c_str());
        };
        report.Add(Format("Language: %-25.25s     Language ID: 0x%2.2x", name.c_str(), language.id));
        report.Add();
        report.Add("    Month  Name            Abbrev        Day of Week  Name            Abbrev");
        for (size_t i = 0; i < 12; ++i) {
            std::string line = entry(english.months[i], names.months[i], names.monthAbbreviations[i]);
            // Weekdays share the lines of the first seven months; the last five lines hold a month
            // alone.
            if (i < 7)
                line +=
                    std::string(11, ' ') + entry(english.weekdays[i], names.weekdays[i], names.weekdayAbbreviations[i]);
            report.Add(std::move(line));
        }
        report.Add();
    }
}

void AddFonts(Report& report) {
    report.Section("Default Data Fonts",
                   " #  Name                             Points    Weight       Italic     UnderLine     Strikeout");
    std::array<FontRecord, 16> fonts{};
    // If the fonts cannot be read, the section keeps its headings and has no rows.
    if (!CLxRegistry::GetDefaultDataFonts(fonts)) return;
    for (int number = 1; const FontRecord& font : fonts) {
        // The face is an array of fixed size, and a name that fills it has no closing zero, so the
        // length is limited to the array.
        const std::string face(font.face, strnlen(font.face, sizeof font.face));
        // A place without a font prints its number alone, which keeps the numbers of the fonts
        // after it right.
        report.Add(face.empty() ? Format("%2d:", number)
                                : Format("%2d: %-30.30s     %3d     %-8.8s     %-6.6s     %-9.9s     %-9.9s", number,
                                         face.c_str(), PointsOf(font.height), font.weight >= 700 ? "Bold" : "Regular",
                                         font.italic ? "Italic" : "", font.underline ? "Underline" : "",
                                         font.strikeOut ? "Strikeout" : ""));
        ++number;
    }
}

}  // namespace

std::vector<std::string> ConfigurationReport() {
    char computer[256] = {};
    // The last byte is left out of the size and stays zero, because gethostname need not end a
    // name that it had to cut.
    gethostname(computer, sizeof computer - 1);
    Report report;
    report.Section(std::string("Orvid Configuration Report For \\\\") + computer);
    // Plain function pointers called in turn. To add a section, write a function that takes a
    // Report and put it here where it should appear.
    for (auto add : {AddFolders, AddCards, AddSigns, AddPlaying, AddWindows, AddSensors, AddPorts, AddDrives,
                     AddLanguages, AddFonts})
        add(report);
    return report.Take();
}

std::vector<std::string> SystemReport() {
    utsname system = {};
    uname(&system);
    DiskSpace disk;
    // GetDiskSpace gives 0 on success; on failure the line about the disk is left out.
    const bool hasDisk = GetDiskSpace("C:\\", disk) == 0;
    // Megabytes, with both factors divided by 1024 first to keep the product small: 4194304 pages
    // of 4096 bytes give 4096 * 4 = 16384. A remainder of fewer than 1024 pages is dropped.
    const auto memory = sysconf(_SC_PHYS_PAGES) / 1024 * (sysconf(_SC_PAGESIZE) / 1024);
    Report report;
    report.Section("System");
    report.Add(Format("%s %s %s", system.sysname, system.release, system.machine));
    report.Add(Format("Processors:  %ld", sysconf(_SC_NPROCESSORS_ONLN)));
    report.Add(Format("Memory:  %ld MB", memory));
    if (hasDisk) report.Add(Format("Free on C:  %lu MB", static_cast<unsigned long>(disk.FreeBytes() >> 20)));
    return report.Take();
}

}  // namespace shell
