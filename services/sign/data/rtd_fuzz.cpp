// Feeds bytes to an input as if they came over a line, in both protocols, and has their messages done for a sign.
// Whatever they say, they only write files where such files belong.
#include <algorithm>
#include <filesystem>

#include "libs/datafile/sequence_file.h"
#include "libs/equipment/rtd_protocol.h"
#include "platform/files/path.h"
#include "platform/testing/test_root.h"
#include "services/sign/data/rtd_messages.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace {

using namespace signservice;

namespace fs = std::filesystem;

// Size of the input, of both parsers and of the longest text put into the made-up message.
constexpr uint32_t kSize = 400;

// Aborts in every build, unlike assert, so that the fuzzer records the bytes that led here.
void Check(bool holds) {
    if (!holds) std::abort();
}

platform::SettingsKey Key(std::string_view path) {
    return *platform::SettingsKey::Create(platform::Hive::Machine, CLxRegistry::BuildRegistryKey(path));
}

// With the sign "Main", fed by input 1, whose number is 0, and "C:\Signs\…\L.Lib\S.SQX".
class Computer {
public:
    // The settings must be there before the sign and the input start. The copy of the sign files
    // is made before the counting, because it lies outside the two folders that CountOtherFiles
    // leaves out and so belongs to the count.
    Computer() {
        CLxRegistry::SetInputParams(1, {.size = kSize});
        for (const char* name : {"Rows", "Cols"}) Key("Signs\\Main").SetNumber(name, 16);
        for (const char* name : {"RTDInput", "RTDDimmingInput"}) Key("Signs\\Main").SetNumber(name, 1);
        Key("Drive_Mapping").SetText("C", "C:\\Signs");
        m_service.dataPath = "C:\\Data";
        m_service.signs.push_back(std::make_unique<CSign>(m_service));
        CSign& sign = *m_service.signs.back();
        Check(sign.Start("Main", 1) && StartInput(m_service, 1));

        platform::TempFolder();
        const std::string path = sign.BuildSignPath("C:\\Signs", "L", "S", "SQX");
        // Drops "C:\" and turns the separators, so that the rest can be appended to the folder
        // that stands for the drive.
        std::string native = path.substr(3);
        std::ranges::replace(native, '\\', '/');
        fs::create_directories(m_disk / "Data");
        fs::create_directories((m_disk / native).parent_path());
        CLxSequenceFile file;
        Check(file.OpenCreate(path, 16, 16, sign.Config().color, sign.Config().pixelTech));
        for (uint32_t kind : {FourCC("grp "), FourCC("dat "), FourCC("cmd ")}) Check(file.AddFrame(kind, -1) > 0);
        Check(file.Update());
        file.Close();
        fs::copy(m_signs, m_copy, fs::copy_options::recursive);
        m_otherFiles = CountOtherFiles();
    }

    // Gives the same bytes to both protocols, with new parsers each time so that no half message
    // is left from the input before. Afterwards they are wrapped in a complete message that goes
    // to Do directly, past the framed parser. Its literals are split because a hex escape would
    // swallow the digits after it.
    void Feed(std::string_view bytes) {
        LegacyParser legacy(kSize);
        FramedParser framed(kSize);
        for (char byte : bytes) {
            ProcessLegacyMessage(m_service, m_input, legacy.AddLegacyByte(byte));
            if (framed.AddFramedByte(byte) == kRtdDone) Do(framed.Message());
        }
        ProcessLegacyMessage(m_service, m_input, legacy.EndMessage());

        // Seldom does a checksum come out right by chance.
        Do(std::string("\x16"
                       "10000000\x01")
               .append(bytes.substr(0, kSize)) +
           "\x04"
           "00");

        // Walking and restoring the disk is left to inputs with a request that may write files.
        if (!m_mayWriteFiles) return;
        m_mayWriteFiles = false;
        // Counted before the folders are emptied. Interfaces and sign files may change, but
        // nothing may appear or vanish elsewhere.
        Check(CountOtherFiles() == m_otherFiles);
        fs::remove_all(m_interfaces);
        fs::remove_all(m_signs);
        fs::copy(m_copy, m_signs, fs::copy_options::recursive);
    }

private:
    // The result must lie from kRtdNoReply up to, but not including, kRtdStarted. The flag is only
    // ever set here, so one writing request among several messages is enough for the check in
    // Feed.
    void Do(std::string_view message) {
        const int32_t result = ProcessFramedMessage(m_service, m_input, message);
        Check(result >= kRtdNoReply && result < kRtdStarted);
        for (uint32_t type : {kRtdCaptureFrame, kRtdCaptureFrameLong, kRtdStoreInterface, kRtdStoreList})
            m_mayWriteFiles |= ReadRtdRequest(message).type == type;
    }

    // Folders count as well as files.
    size_t CountOtherFiles() const {
        size_t count = 0;
        for (const fs::path& path : fs::recursive_directory_iterator(m_disk))
            count += !path.string().starts_with(m_interfaces.string()) && !path.string().starts_with(m_signs.string());
        return count;
    }

    // Stands first, as the paths below are resolved under it and it must outlive the service.
    platform::TestRoot m_root;
    const fs::path m_disk = *platform::NativePath("C:\\");
    const fs::path m_signs = m_disk / "Signs";
    const fs::path m_copy = m_disk / "Copy";
    const fs::path m_interfaces = m_disk / "Data" / "Stats Interface";
    size_t m_otherFiles = 0;
    bool m_mayWriteFiles = false;
    ServiceContext m_service;
    CRtdInput& m_input = m_service.inputs[0];
};

}  // namespace

// The computer is built once, at the first call. Between inputs only its files are restored; what
// the service holds in memory carries over.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static Computer computer;
    computer.Feed({reinterpret_cast<const char*>(data), size});
    return 0;
}
