// How live data gets from equipment to the lamps of a sign.
//
//     bench_capture            from the last byte on a serial line until lamps change: by the capture service, and by
//     the
//                              sign service's own input as the yardstick, in turns
//     bench_capture SECONDS    has a serial line talk at 115,200 baud without a pause, and sixteen network ports with
//                              1,000 messages a second among them, and tells what became of every message
//
// The program starts itself as the sign service.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <list>
#include <memory>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include <unistd.h>

#include "bench/processor_time.h"
#include "libs/datafile/data_frame.h"
#include "libs/signclient/signclient.h"
#include "platform/base/text.h"
#include "platform/link/datagram.h"
#include "platform/service/service_manager.h"
#include "platform/service/service_record.h"
#include "platform/testing/virtual_line.h"
#include "platform/time/named.h"
#include "services/capture/capture_testing.h"
#include "services/sign/sign_service.h"
#include "services/sign/sign_testing.h"

namespace {

namespace fs = std::filesystem;
using namespace signservice;
using captureservice::Framed;
using captureservice::Port;
using captureservice::TestCapture;
using platform::Format;
using platform::kTicksPerMillisecond;
using platform::kTicksPerSecond;
using platform::ServiceManager;
using platform::ServiceState;
using platform::Sleep;
using platform::Ticks;
using platform::VirtualLine;

// The capture service's name is also that of its program, which lies beside this one, and Bear
// finds the running process by it.
constexpr char kSignService[] = "LxSign", kCaptureService[] = "LxCRtdS";
// NumberText pads to this width, and the fields of the sign and the records that Hear cuts up
// count on it.
constexpr size_t kDigits = 8;  // of the number that a message carries

// What the sign service tells.
struct Report {
    // In ticks of the same clock that the senders read, so the two can be subtracted across
    // processes.
    std::atomic<int64_t> changed;  // when other lamps came on
    // A hash of all bulbs, not the picture itself: enough to tell whether two pictures are alike.
    std::atomic<size_t> lamps;     // which
};
platform::SharedBlock g_report;
// Two processes look at this memory: the one in Serve writes, the one with the Computer reads.
// Both must have opened the block under the same name before they call this.
Report& TheReport() {
    return *reinterpret_cast<Report*>(g_report.Data());
}

// Runs in the process that the service manager starts. The watcher has to be in place before Main,
// which keeps this thread until the service ends.
int Serve(int argc, char** argv) {
    SignService service;
    g_report.Open("bench_capture", sizeof(Report));
    VirtualCards cards;
    cards.Find("\\\\.\\Mavec_0")->Watch([](const SignPicture& picture) {
        const auto* bulbs = reinterpret_cast<const char*>(picture.bulbs.data());
        const size_t lamps = std::hash<std::string_view>()({bulbs, picture.bulbs.size()});
        // A picture that equals the one before leaves the time alone, so changed always belongs to
        // a real change of the lamps, however often the card shows the same.
        if (TheReport().lamps.exchange(lamps) != lamps) TheReport().changed = picture.since;
    });
    return service.Main(argc, argv);
}

// Returns only when the service runs. A service that ends up in any state but Running ends the
// whole program with 1, as no measurement makes sense without it.
void Start(const char* service, const fs::path& program, std::vector<std::string> needs = {}) {
    ServiceManager::Install({service, service, program, std::move(needs)});
    ServiceManager::Start(service);
    while (ServiceManager::State(service) == ServiceState::StartPending) Sleep(10);
    // The comma gives exit its argument: the message is printed first, and the 1 after it is the
    // exit code.
    if (ServiceManager::State(service) != ServiceState::Running)
        std::exit((std::fprintf(stderr, "%s does not run\n", service), 1));
}
void Stop(const char* service) {
    ServiceManager::Stop(service);
    while (ServiceManager::State(service) == ServiceState::StopPending) Sleep(10);
}

// Leading zeros keep the length at eight: 7919 becomes "00007919". Numbers above 99,999,999 would
// be longer than a field.
std::string NumberText(uint32_t number) {
    return Format("%08u", number);
}

// A computer whose sign shows the numbers of two inputs.
class Computer {
public:
    // Makes the block before any service can open it, then a sequence with a single data frame.
    // Its two fields stand side by side and show inputs 0 and 1, so either input changes the lamps
    // without touching the half of the other.
    Computer() {
        g_report.Open("bench_capture", sizeof(Report));
        m_computer.SetSign("Main", {.columns = 160, .hasCard = true});
        const SignConfig sign = m_computer.ConfigOf("Main");
        CLxSequenceFile file;
        file.OpenCreate("C:\\Score.SQX", static_cast<uint16_t>(sign.rows), static_cast<uint16_t>(sign.columns),
                        sign.color, sign.pixelTech);
        // -1 appends, and as the new sequence is empty the frame becomes number 1, which the next
        // line fetches.
        file.AddFrame(FourCC("dat "), -1);
        auto& frame = dynamic_cast<CLxDataFrame&>(*file.Frame(1));
        frame.SetFrameDefaults();
        frame.GphHdr()->holdTime = 0xFFFF;
        for (uint16_t input : {0, 1}) {
            tag_LX_DATA_FLD& field = frame.DataHdr()->fields[input];
            field.kind = 1;
            field.input = input;
            field.source = {1, kDigits};
            field.row = 1;
            // Columns count from 1 here: input 0 starts at column 1 and input 1 at 81, half of the
            // 160 columns each.
            field.column = static_cast<uint16_t>(1 + 80 * input);
        }
        file.Update();
    }
    // Takes things down in the reverse order of StartServices. The capture service needs the sign
    // service and so stops before it, and the block goes last because the sign service writes to
    // it while it runs.
    ~Computer() {
        signclient::lxssDisconnectSign();
        Stop(kCaptureService);
        Stop(kSignService);
        g_report.Close();
    }

    // The list of capture files and the inputs' settings must be in the registry, and the files
    // saved, before this call. The sign service comes first because the capture service is
    // installed as needing it.
    void StartServices(const std::vector<std::string>& captures) {
        CLxRegistry::SetActiveCRtdFiles(captures);
        // The link leads to the program that is running, whatever the working folder, so the sign
        // service is this same file and the capture service is looked for beside it.
        const fs::path self = fs::read_symlink("/proc/self/exe");
        Start(kSignService, self);
        Start(kCaptureService, self.parent_path() / kCaptureService, {kSignService});
        signclient::lxssConnectSign(".");
        signclient::lxssPlaySequence("Main", "C:\\Score.SQX", LX_PLAY_CONTINUOUS, 0);
        // Leaves time for the sequence to start playing. Its first picture would otherwise count
        // as a change made by a message.
        Sleep(3000);
    }

private:
    SignComputer m_computer;
};

// --- How long it takes

int MeasureTimes() {
    Computer computer;
    VirtualLine captured("COM1"), own("COM2");
    // The registry counts inputs from 1, while the fields of the frame and the client's calls
    // count from 0: input 1 here is the field at column 1.
    CLxRegistry::SetInputParams(1, {.size = 32});
    CLxRegistry::SetInputParams(2, {.sourceType = InputSettings::Serial, .source = "COM2", .size = 32});
    computer.StartServices({TestCapture{.input = Port(CLxFileCRtdPort::kSerial, 1),
                                        .transmissions = {Framed({"SendRealTimeData 1 8 Local 1 0"})}}
                                .Save("C:\\Scores.cpx")});
    std::vector<double> times[2];
    std::mt19937 random(7);
    constexpr uint32_t kRounds = 100;
    // Even rounds go through the capture service and odd ones through the sign service's own
    // input, so whatever else slows the machine slows both.
    for (uint32_t round = 0; round < 2 * kRounds; ++round) {
        const bool isOwn = round % 2;
        // Waits of 100 to 149 ms keep the messages from falling at a fixed point of the sign's
        // rhythm. The fixed seed repeats the same waits in every run.
        Sleep(100 + static_cast<int>(random() % 50));
        // Each round has a number of its own, so the lamps must change: round 3 sends "00023757".
        // The largest, 199 * 7919 = 1,575,881, stays far below the limit of eight digits.
        const std::string number = NumberText(round * 7919 % 100'000'000);
        // Taken before the message leaves, so a change from an earlier round has a smaller time
        // and can't be mistaken for this one.
        const int64_t start = Ticks();
        if (isOwn)
            own.Send("\r10020  " + number + "\x04");
        else
            captured.Send("\x02" + number + "\x03");
        while (TheReport().changed < start && Ticks() < start + 2 * kTicksPerSecond) Sleep(1);
        // A round without a change within two seconds adds no time. It shows only as a smaller
        // count in the printed line.
        if (TheReport().changed >= start)
            times[isOwn].push_back(double(TheReport().changed - start) / kTicksPerMillisecond);
    }
    // Sorts the times in place and returns the one in the middle, at index 50 of 100. Without any
    // times it prints nothing and returns 0.
    const auto print = [](const char* what, std::vector<double>& all) {
        std::ranges::sort(all);
        if (all.empty()) return 0.0;
        std::printf("%-24s%6zu of %u changed lamps, after %.1f ms in the middle, %.1f ms at most\n", what, all.size(),
                    kRounds, all[all.size() / 2], all.back());
        return all[all.size() / 2];
    };
    const double service = print("Capture service", times[0]), input = print("Sign service's own", times[1]);
    std::printf("%-24s%.2f times as long\n", "", service / input);
    // Only the capture service decides the exit code; the yardstick may miss rounds.
    return times[0].size() == kRounds ? 0 : 1;
}

// --- How much it bears

// Equipment that sends numbers, and whoever gets the records that the capture service makes of them.
class Talk {
public:
    // Keeps a reference to the event, which therefore has to outlive the Talk.
    Talk(int output, platform::Event& end) : m_line(Format("COM%d", output)), m_end(end) {}

    // The time is stored before the message is handed out, so Hear finds it however fast the
    // record comes back. Only one thread may call this for a given Talk: the serial line's talker
    // for the first, the main thread for the others.
    std::string Next() {
        const std::string message = "\x02" + NumberText(m_sent) + "\x03";
        m_times[m_sent++ % m_times.size()] = Ticks();
        return message;
    }
    // Needs at least one call of Next before it; with nothing sent, the unsigned subtraction would
    // wrap around.
    std::string Last() const { return NumberText(m_sent - 1); }

    void Print(const char* what) const {
        std::printf("%-12s%8u sent%8u recorded%4u lost%4u wrong   %.1f ms at most\n", what, m_sent.load(),
                    m_recorded.load(), m_sent - m_recorded, m_wrong.load(), double(m_longest) / kTicksPerMillisecond);
    }
    bool IsWhole() const { return m_sent == m_recorded && m_wrong == 0; }

private:
    // Runs on the Talk's own thread until ReceiveSome returns nothing. A record is 16 bytes, eight
    // of heading and eight digits, and may arrive in pieces: of 40 bytes two records are taken and
    // the remaining eight wait for more.
    void Hear() {
        constexpr size_t kRecord = 8 + kDigits;
        for (std::string bytes;;) {
            const std::string some = m_line.ReceiveSome(m_end);
            if (some.empty()) return;
            for (bytes += some; bytes.size() >= kRecord; bytes.erase(0, kRecord)) {
                const auto number = static_cast<uint32_t>(std::atoll(bytes.substr(8, kDigits).c_str()));
                // The records must come in the order of sending, without a gap. After one lost
                // message each later number is ahead of the count, so a single loss also makes all
                // that follow wrong.
                if (bytes[0] != '\r' || number != m_recorded) ++m_wrong;
                m_longest = std::max<int64_t>(m_longest, Ticks() - m_times[number % m_times.size()]);
                ++m_recorded;
            }
        }
    }

    VirtualLine m_line;
    platform::Event& m_end;
    // A ring by number: message 65,536 takes the place of message 0. The delays are right as long
    // as fewer messages than that are under way.
    std::array<std::atomic<int64_t>, 65536> m_times{};
    std::atomic<uint32_t> m_sent = 0, m_recorded = 0, m_wrong = 0;
    std::atomic<int64_t> m_longest = 0;
    // Declared last, so that the thread starts when all that Hear uses exists, and goes before any
    // of it is destroyed.
    platform::Thread m_thread{"records", [this] { Hear(); }};
};

int Bear(int seconds) {
    // A byte takes ten bits on the line with its start and stop bit, so 115,200 baud carry 11,520
    // bytes a second. The 1,000 messages are those of all ports together, 62.5 for each.
    constexpr int kPorts = 16, kFirstPort = 17000, kBytesPerSecond = 11'520, kMessagesPerSecond = 1000;
    Computer computer;
    VirtualLine line("COM1");
    platform::Event end;
    // A list, because a Talk can't be moved: it holds atomics, and its thread keeps a pointer to
    // it.
    std::list<Talk> talks;
    std::vector<std::string> files;
    for (int i = 0; i <= kPorts; ++i) {  // the first one is that of the serial line
        // Seventeen senders share sixteen inputs. The last two both get input 16, one at offset 0
        // and the other at offset 16 of its 32 bytes, so neither overwrites the other.
        const int input = std::min(i + 1, 16);
        CLxRegistry::SetInputParams(input, {.size = 32});
        talks.emplace_back(10 + i, end);
        const std::string show = Format("SendRealTimeData 1 8 Local %d %d", input, i < 16 ? 0 : 16);
        CLxFileCRtdPort from =
            i ? Port(CLxFileCRtdPort::kIpxSocket, kFirstPort + i) : Port(CLxFileCRtdPort::kSerial, 1);
        from.SetBaud(115'200);
        files.push_back(TestCapture{.input = from,
                                    .outputs = {Port(CLxFileCRtdPort::kSerial, 10 + i)},
                                    .transmissions = {Framed({show, "OutputStandardRtd 1 8 1 0"})}}
                            .Save(Format("C:\\Scores%d.cpx", i)));
    }
    computer.StartServices(files);
    std::string process;
    // Entries that are no process, or may not be read, give an empty path and so don't match. The
    // folder's name is the number of the process.
    for (const fs::directory_entry& entry : fs::directory_iterator("/proc")) {
        std::error_code ignored;
        if (fs::read_symlink(entry.path() / "exe", ignored).filename() == kCaptureService)
            process = entry.path().filename();
    }
    const auto processorSeconds = [&] {
        double all = 0;
        for (const auto& [thread, time] : ProcessorSeconds(process)) all += time;
        return all;
    };
    // What the service used for its start is subtracted later.
    const double before = processorSeconds();

    const int64_t start = Ticks(), stop = start + seconds * kTicksPerSecond;
    Talk& serial = talks.front();
    // Sends by what is due since the start, not by counting sleeps, so a late wake-up is made good
    // at once. With the noise a message has 15 bytes: after 1 ms 11 bytes are due and one message
    // goes, and the next follows when more than 15 are due.
    platform::Thread talker("serial line", [&] {
        int64_t sent = 0;
        while (Ticks() < stop) {
            const int64_t due = (Ticks() - start) * kBytesPerSecond / kTicksPerSecond;
            while (sent < due) {
                // The noise stands outside the framing characters, so the capture service has to
                // pass over it and still record each number.
                const std::string message = serial.Next() + "noise";
                line.Send(message);
                sent += std::ssize(message);
            }
            Sleep(1);
        }
    });
    platform::DatagramSocket socket;
    socket.Open(0);
    for (int64_t sent = 0; Ticks() < stop; Sleep(1)) {
        // Paced like the serial line, but in messages. They go round the ports in turn: message 0
        // to the first, message 15 to the sixteenth, message 16 to the first again.
        for (const int64_t due = (Ticks() - start) * kMessagesPerSecond / kTicksPerSecond; sent < due; ++sent) {
            const int port = 1 + static_cast<int>(sent % kPorts);
            const std::string message = std::next(talks.begin(), port)->Next();
            socket.Send(message.data(), message.size(), {0x7F000001, static_cast<uint16_t>(kFirstPort + port)});
        }
    }
    talker.Join();
    // Lets the last messages get through before anything is counted; those still under way would
    // pass for lost.
    Sleep(2000);
    const double processors = (processorSeconds() - before) / seconds;

    bool isWhole = true;
    int number = 0;
    for (const Talk& talk : talks) {
        talk.Print(number ? Format("Port %d", kFirstPort + number).c_str() : "Serial line");
        signclient::OutBytes shown(kDigits);
        // Reads back where the sender's transmission wrote, with inputs counted from 0: senders 15
        // and 16 both ask for input 15, at offsets 0 and 16.
        signclient::lxssGetRealTimeDataEx(std::min(number, 15), shown, number < 16 ? 0 : 16, 0);
        const bool isLast = shown.All() == talk.Last();
        if (!isLast)
            std::printf("%12s the sign has %s, not %s\n", "", std::string(shown.All()).c_str(), talk.Last().c_str());
        isWhole = isWhole && isLast && talk.IsWhole();
        ++number;
    }
    // The lamps are those of the last numbers: others, and these again, give the same picture.
    const size_t lamps = TheReport().lamps;
    // Going through other lamps proves that they still follow their input. If they had stopped,
    // the hash would be equal without any meaning.
    signclient::lxssSetRealTimeDataEx(0, "--------", 0, 0);
    Sleep(500);
    const bool areOthers = TheReport().lamps != lamps;
    signclient::lxssSetRealTimeDataEx(0, serial.Last(), 0, 0);
    Sleep(500);
    const bool areLast = areOthers && TheReport().lamps == lamps;
    std::printf("The lamps show %s; the capture service took %.2f processors\n",
                areLast ? "the last" : "something else", processors);
    // Hear leaves its loop only after this, so it must come before the talks are destroyed.
    end.Set();
    return isWhole && areLast ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
    // The variable is there when the service manager has started this program, which then has to
    // be the sign service and not measure anything.
    if (std::getenv(platform::kServiceRecordVariable)) return Serve(argc, argv);
    // Each line comes out as it is finished, even into a pipe or a file.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    return argc > 1 ? Bear(std::atoi(argv[1])) : MeasureTimes();
}
