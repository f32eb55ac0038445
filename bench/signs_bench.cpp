// What a full service costs and bears: 24 signs of 64 x 512 bulbs in 16 million colours play at 30 pictures a second,
// eight of them on virtual cards.
//
//     bench_signs            plays one effect after the other; one copy of every picture is the yardstick
//     bench_signs SECONDS    has 50 clients call for that time, then breaks things beside signs that play, then stops;
//                            threads that only wake as often as cards show pictures are the yardstick
//
// The program starts itself as the service.
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <list>
#include <map>
#include <string>
#include <vector>

#include <unistd.h>

#include "bench/processor_time.h"
#include "bench/timing.h"
#include "libs/signclient/signclient.h"
#include "libs/transitions/effects.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/service/service_manager.h"
#include "platform/service/service_record.h"
#include "platform/service/switch_services.h"
#include "platform/testing/other_process.h"
#include "services/sign/sign_service.h"
#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;

using namespace signclient;
using platform::Format;
using platform::kTicksPerMillisecond;
using platform::kTicksPerSecond;
using platform::ServiceManager;
using platform::ServiceState;
using platform::Ticks;

// Runs the sign service in a process of its own, loads it and prints what a picture costs and how
// well time is kept. The program serves if the service record's variable is set; otherwise it is
// the bench, whose Computer sets up the signs, installs this same executable as the service and
// starts it. Service, clients and bench share one Report, while pictures come from the performance
// counters. Figures are differences of two Samples taken some time apart. Cost measures one
// effect; Bear adds clients and timers, and breaks things at the end.
constexpr char kService[] = "LxSign";
constexpr char kSilence[] = "Silence";  // the event after which the first card answers no more
constexpr int kSigns = 24;
constexpr int kCards = 8;        // of the first signs
constexpr int kWholeSigns = 22;  // the others break at the end
constexpr int kClients = 50;
constexpr int kCallsPerSecond = 20;
// A beat is due every 33.3 ms; Beat calls it late when over 38.3 ms have passed since the one
// before.
constexpr int64_t kPeriod = kTicksPerSecond / 30;

std::string SignName(int index) {
    return Format("Sign%02d", index + 1);
}

// Something that should happen in every period.
struct Beat {
    // 0 until the first beat, which therefore can't count as late.
    std::atomic<int64_t> last;
    std::atomic<uint32_t> count, late;  // by over 5 ms

    // Measures from beat to beat, not against a timetable. A beat that comes 10 ms late after 43.3
    // ms counts; the next one, on time again after 23.3 ms, does not.
    void Note(int64_t now) {
        const int64_t former = last.exchange(now);
        ++count;
        if (former && now - former > kPeriod + 5 * kTicksPerMillisecond) ++late;
    }
};

// One client process writes each of these; the bench reads them, and PrintLoad also sets longest
// back to 0.
struct Client {
    std::atomic<uint32_t> calls, failures;
    std::atomic<int64_t> waited, longest;  // for answers, in ticks
    std::atomic<int64_t> processor;        // as std::clock counts
};

// What the processes tell each other.
struct Report {
    std::atomic<pid_t> service;
    // Noted by the watchers in the service, for the cards of the first signs.
    Beat cards[kCards];
    // Noted by the bare timer threads of Bear, with the same rule for being late, so that the two
    // can be compared.
    Beat timers[kCards];
    Client clients[kClients];
};

platform::SharedBlock g_report;

// The size has to agree in each process that opens the block by this name. It does, because the
// service is this same executable.
Report& OpenReport() {
    g_report.Open("bench_signs", sizeof(Report));
    return *reinterpret_cast<Report*>(g_report.Data());
}
// Needs a block that is open already; the bench opens it before it starts any client.
Report& TheReport() {
    return *reinterpret_cast<Report*>(g_report.Data());
}

// --- The service, with cards that are watched: the name of a device belongs to whoever had it first

int Serve(int argc, char** argv) {
    SignService service;
    Report& report = OpenReport();
    // Has to be known before the service runs, because a Sample looks up the threads under /proc
    // by this number.
    report.service = getpid();
    VirtualCards cards;
    for (int i = 0; i < kCards; ++i)
        cards.Find(CardDeviceName(i))->Watch([&beat = report.cards[i]](const SignPicture& picture) {
            // Takes the time that the picture carries, not that of this call, so a slow callback
            // doesn't make a picture late.
            beat.Note(picture.since);
        });
    platform::Event end;
    // Waits for whichever event comes first: 1 is the silence, which takes the answers from the
    // first card, and 0 is the end of the service.
    platform::Thread silencer("silencer", [&] {
        platform::NamedEvent silence(kSilence);
        if (platform::WaitAny({&end, &silence}) == 1) cards.Find(CardDeviceName(0))->SetAnswerTime(platform::kForever);
    });
    const int result = service.Main(argc, argv);
    // Frees the silencer if nobody has asked for silence.
    end.Set();
    return result;
}

// --- Clients

platform::Error Call(int64_t number, const std::string& sign, bool hasCard) {
    OutBytes text(500), bulbs(200'000);
    Long a, b, c, d, e;
    // Of twenty calls in a row fifteen ask for a status and five do something else. At twenty
    // calls a second a client goes through this round once a second.
    switch (number % 20) {
        case 0:
            return lxssGetConfig(sign, text);
        case 5:
            return lxssGetQueue(sign, text);
        case 10:
            return lxssGetBulbEx(sign, bulbs, a);
        case 15:
            // The level rises by one with each round: call 15 sets 0, call 35 sets 1, and call
            // 5135 starts at 0 again.
            return lxssSetDimming(sign, LX_DIM_MANUAL_LEVEL, static_cast<Long>(number / 20 % 256));
        case 19:  // operators give another sequence to signs without a card, so that those with one never pause
            // Only each tenth round switches, so about every ten seconds per client: call 199
            // gives Fade, call 399 gives All, call 599 Fade again. The other rounds just check the
            // sequence.
            if (hasCard || number % 200 != 199) return lxssCheckSequence(sign, "C:\\All.SQX");
            return lxssPlaySequence(sign, number % 400 == 399 ? "C:\\All.SQX" : "C:\\Fade.SQX", LX_PLAY_CONTINUOUS, 0);
        default:
            return number % 2 ? lxssGetStatus(sign, text) : lxssGetFrameStatus(sign, text, a, b, c, d, e);
    }
}

// Runs in a client process and has no end of its own; it goes on until the bench drops the
// process.
int CallAgainAndAgain(int index) {
    Client& client = TheReport().clients[index];
    // Fifty clients share the 22 whole signs, so clients 0, 22 and 44 call for the same one. The
    // two signs that break later get no calls.
    const int sign = index % kWholeSigns;
    lxssConnectSign(".");
    platform::OtherProcess::LetGoOn();
    int64_t next = Ticks();
    // Different starting numbers keep the clients from making the same call at the same moment:
    // client 1 starts with 7, client 2 with 14.
    for (int64_t number = index * 7;; ++number) {
        // Counts on from the planned time, not from now. After a slow call the missed ones follow
        // without a pause, so the load stays at twenty calls a second on average.
        next += kTicksPerSecond / kCallsPerSecond;
        platform::SleepUntil(next);
        const int64_t start = Ticks();
        if (Call(number, SignName(sign), sign < kCards)) ++client.failures;
        const int64_t time = Ticks() - start;
        ++client.calls;
        client.waited += time;
        client.longest = std::max(client.longest.load(), time);
        // std::clock gives the total of this process so far, so it is stored and not added.
        client.processor = std::clock();
    }
}

// --- Measuring

double Megabytes(pid_t process) {
    std::ifstream status(Format("/proc/%d/status", process));
    // Reads word by word up to the label and takes the number behind it, which is in kB. That is
    // anonymous memory only, without mapped files; a process that is gone gives 0.
    for (std::string word; status >> word;)
        if (word == "RssAnon:" && status >> word) return std::stod(word) / 1024;
    return 0;
}

// Of signs `from` to `to`, both included. What counts grows from the start of the service on.
struct Sample {
    // Members are initialised in this order, so the time is taken before any of the counters is
    // read.
    double time = double(Ticks()) / kTicksPerSecond;
    double pictures = 0, late = 0, starved = 0;
    std::map<std::string, double> service = ProcessorSeconds(std::to_string(TheReport().service));
    std::array<double, 2> cards{}, timers{};  // how often, how often late
    double calls = 0, failures = 0, waited = 0, clients = 0;

    Sample(std::span<PerfSlot* const> signs, int from, int to) {
        for (int i = from; i <= to; ++i) {
            pictures += signs[i]->framesWritten;
            late += signs[i]->framesLate;
            starved += signs[i]->framesStarved;
            // Only the first eight signs have a card and a beat; the others add nothing but their
            // counters.
            if (i >= kCards) continue;
            cards[0] += TheReport().cards[i].count;
            cards[1] += TheReport().cards[i].late;
            timers[0] += TheReport().timers[i].count;
            timers[1] += TheReport().timers[i].late;
        }
        // All clients count, whatever range of signs was asked for.
        for (const Client& client : TheReport().clients) {
            calls += client.calls;
            failures += client.failures;
            waited += double(client.waited);
            clients += double(client.processor) / CLOCKS_PER_SEC;
        }
    }
};

// Lives as long as one run: the constructor starts the service and the destructor stops it, so
// main measures each colour with a service of its own.
class Computer {
public:
    explicit Computer(tag_LX_SIGN_COLOR color);
    ~Computer();

    void Cost(const char* what, int32_t effect, int32_t hold = 0);
    void Bear(int seconds);

private:
    void Save(const std::string& path, int frames, const std::vector<int32_t>& effects, int32_t hold = 0);
    void Play(const std::string& path);
    Sample Now(int from = 0, int to = kSigns - 1) const { return {m_signs, from, to}; }
    void Print(const char* what, const Sample& from, const Sample& to) const;
    void PrintLoad(const Sample& from, const Sample& to) const;
    void BreakThings();
    void StopService();

    SignComputer m_computer;
    SignConfig m_config;
    PerfCounters m_counters;
    // The index is the number of the sign, which is how Sample looks them up.
    std::vector<PerfSlot*> m_signs;
    std::list<platform::OtherProcess> m_clients;
};

Computer::Computer(tag_LX_SIGN_COLOR color) {
    // Comes before the start of the service, since both sides meet in this block.
    OpenReport();
    for (int i = 0; i < kSigns; ++i) m_computer.SetSign(SignName(i), {64, 512, color, LX_LED, i < kCards});
    m_config = m_computer.ConfigOf(SignName(0));
    for (int i = 0; i < kSigns; ++i) m_signs.push_back(m_counters.Claim(SignName(i)));
    // The link leads to the running program itself, whose main then turns into Serve.
    ServiceManager::Install({kService, "Orvid Sign", std::filesystem::read_symlink("/proc/self/exe"), {}});
    const platform::Error error = ServiceManager::Start(kService);
    while (ServiceManager::State(kService) == ServiceState::StartPending) platform::Sleep(10);
    // The state decides, not the error of Start, which is only printed: the service may also end
    // while it is starting.
    if (ServiceManager::State(kService) != ServiceState::Running) {
        std::printf("The service does not run, error %u: %s\n", uint32_t{error},
                    platform::WhyServiceEnded(kService).c_str());
        std::exit(1);
    }
    lxssConnectSign(".");
    std::printf("%s\n", kSignColorNames[color]);
}

// The clients write to the shared block until they are gone, so it is closed after them.
Computer::~Computer() {
    StopService();
    m_clients.clear();
    lxssDisconnectSign();
    g_report.Close();
}

// Each frame comes with the next of the effects.
void Computer::Save(const std::string& path, int frames, const std::vector<int32_t>& effects, int32_t hold) {
    SaveSequence(path, m_config, frames, [&](int number, CLxGphFrame& frame) {
        std::byte* bulbs = frame.BulbData();
        // Makes neighbouring frames differ: in frame 1 the value rises every 61 bytes, in frame 2
        // about every 30, and the cast wraps it at 256.
        for (size_t i = 0; i < m_config.FrameBytes(); ++i) bulbs[i] = std::byte(i * static_cast<size_t>(number) / 61);
        tag_LX_GRP_HDR& header = *frame.GphHdr();
        // A single effect goes to each frame; with five, frames 0 and 5 get the same one.
        header.entryEffect = effects[static_cast<size_t>(number) % effects.size()];
        header.entryMultiplier = 4;
        header.holdEffect = hold;
        // A hold effect needs time to be seen at work; without one the next transition should
        // follow soon.
        header.holdTime = hold ? 600 : 4;
    });
}

void Computer::Play(const std::string& path) {
    for (int i = 0; i < kSigns; ++i) lxssPlaySequence(SignName(i), path, LX_PLAY_CONTINUOUS, 0);
    // Waits for 1440 more pictures from all signs together, 60 each on average. At 30 a second
    // that takes about two seconds, so measuring starts when playing is under way.
    const double before = Now().pictures;
    while (Now().pictures < before + kSigns * 60) platform::Sleep(100);
}

void Computer::Print(const char* what, const Sample& from, const Sample& to) const {
    const double seconds = to.time - from.time;
    double processors = 0;
    std::map<std::string, double> parts = to.service;
    for (auto& [thread, part] : parts) {
        // A thread that the first sample didn't have keeps its whole time, since all of it was
        // spent in between.
        if (const auto before = from.service.find(thread); before != from.service.end()) part -= before->second;
        processors += part / seconds;
    }
    std::vector<char> source(m_config.FrameBytes()), copy(m_config.FrameBytes());
    // Lets the address escape, so the compiler can't drop a copy whose result nobody reads.
    benchmark::DoNotOptimize(copy.data());
    const double yardstick = BestSeconds([&] { std::memcpy(copy.data(), source.data(), source.size()); });
    const double pictures = (to.pictures - from.pictures) / seconds;
    // Processor time per picture over the time of one memcpy: 1.44 processors at 720 pictures a
    // second are 2 ms each, and beside a copy of 0.01 ms that prints 200.
    std::printf("%-12s%4.0f pictures a second%6.2f processors%6.0f copies each%5.0f late%5.0f starved  ", what,
                pictures, processors, processors / pictures / yardstick, to.late - from.late,
                to.starved - from.starved);
    // Threads with one per cent of the load or less are left out of the line, but not of the sum.
    for (const auto& [thread, part] : parts)
        if (part / seconds > 0.01 * processors)
            std::printf(" %s %.0f%%", thread.c_str(), 100 * part / seconds / processors);
    std::printf("\n");
}

// The label also names the file, so each effect has to come with a name of its own.
void Computer::Cost(const char* what, int32_t effect, int32_t hold) {
    const std::string path = "C:\\" + std::string(what) + ".SQX";
    Save(path, 8, {effect}, hold);
    Play(path);
    const Sample before = Now();
    platform::Sleep(5000);
    Print(what, before, Now());
}

// --- Under load

void Computer::Bear(int seconds) {
    // Both files have to be there before the clients start, because their calls check and play
    // them.
    Save("C:\\All.SQX", 8, {kTransScrollLeft, kTransCoalesce, kTransFade, kTransWandIn, kTransZoomCenterOut});
    Save("C:\\Fade.SQX", 8, {kTransFade});
    Play("C:\\All.SQX");
    for (int i = 0; i < kClients; ++i) m_clients.emplace_back([i] { return CallAgainAndAgain(i); });
    platform::Event end;
    std::list<platform::Thread> timers;
    for (Beat& beat : TheReport().timers) {
        timers.emplace_back(
            "timer",
            [&] {
                // Moves the target by one period each time, so delays don't add up. The end is
                // noticed at the next wake-up.
                for (int64_t next = Ticks(); !end.IsSet(); beat.Note(Ticks())) platform::SleepUntil(next += kPeriod);
            },
            platform::Thread::Running, platform::Priority::RealTime);
    }
    platform::Sleep(3000);
    // Prints a line for each minute and one for the rest: 150 seconds give 60, 60 and 30.
    for (int left = seconds; left > 0; left -= 60) {
        const Sample before = Now();
        platform::Sleep(std::min(left, 60) * 1000);
        const Sample after = Now();
        Print("50 clients", before, after);
        PrintLoad(before, after);
    }
    BreakThings();
    StopService();
    // The timers loop until this is set, so it has to come before they and the event go out of
    // scope. Up to here they run on beside the stopping service.
    end.Set();
}

void Computer::PrintLoad(const Sample& from, const Sample& to) const {
    const double seconds = to.time - from.time;
    const double calls = to.calls - from.calls;
    double longest = 0;
    // A maximum can't be had by subtracting two samples, so each report takes it and starts again
    // from 0.
    for (Client& client : TheReport().clients) longest = std::max(longest, double(client.longest.exchange(0)));
    std::printf("%17.0f calls a second, answered in %.2f ms, at most %.0f ms; %.0f refused; clients %.2f processors\n",
                calls / seconds, (to.waited - from.waited) / calls / kTicksPerMillisecond,
                longest / kTicksPerMillisecond, to.failures - from.failures, (to.clients - from.clients) / seconds);
    // Without a late wake-up the divisor is 1: six late pictures then print as 6.0 times.
    const double late = to.cards[1] - from.cards[1], lateTimers = to.timers[1] - from.timers[1];
    std::printf("%17.0f of %.0f pictures on cards over 5 ms late, %.0f of %.0f wake-ups: %.1f times as many\n", late,
                to.cards[0] - from.cards[0], lateTimers, to.timers[0] - from.timers[0],
                late / std::max(1.0, lateTimers));
    std::printf("%17.1f MB of memory\n", Megabytes(TheReport().service));
}

// A sequence is cut and another one goes while they play, a card answers no more, and clients are killed.
void Computer::BreakThings() {
    // Counted from 0 these are 22 and 23, so their names are Sign23 and Sign24, as used below.
    for (int sign = kWholeSigns; sign < kSigns; ++sign) {
        const std::string path = "C:\\" + SignName(sign) + ".SQX";
        Save(path, 150, {kTransChange});  // more than is kept in memory
        lxssPlaySequence(SignName(sign), path, LX_PLAY_CONTINUOUS, 0);
    }
    platform::Sleep(2000);
    // Leaves out Sign01, whose card falls silent, and the two signs that lose their file: the
    // question is whether the rest plays on undisturbed.
    const Sample before = Now(1, kWholeSigns - 1);
    std::filesystem::resize_file(*platform::NativePath("C:\\Sign23.SQX"), 100'000);
    while (platform::Delete("C:\\Sign24.SQX")) platform::Sleep(1);  // it is being read
    platform::NamedEvent(kSilence).Set();
    // Ends the last ten clients, one every 20 ms. What they have counted stays in the report, so
    // the sums never fall.
    for (int i = 0; i < 10; ++i, platform::Sleep(20)) m_clients.pop_back();
    platform::Sleep(12'000);
    const Sample after = Now(1, kWholeSigns - 1);
    Print("The others", before, after);
    PrintLoad(before, after);
    for (const auto& [sign, trouble] : {std::pair("Sign01", "silent"), {"Sign23", "cut"}, {"Sign24", "gone"}}) {
        OutBytes status(500);
        lxssGetStatus(sign, status);
        std::printf("%17s %s\n", trouble, std::string(status.Text()).c_str());
    }
}

void Computer::StopService() {
    // An error means there is nothing to wait for, as when the destructor comes here after Bear
    // has stopped the service.
    if (ServiceManager::Stop(kService)) return;
    const int64_t start = Ticks();
    int64_t lastSign = start, longest = 0;
    for (platform::ServiceStatus last, status;; platform::Sleep(1)) {
        status = ServiceManager::Status(kService);
        // A new checkpoint or the final state is a sign of life. If they come after 1.0, 1.5 and
        // 4.0 s, the longest gap is 2.5 s.
        if (status.checkpoint != last.checkpoint || status.state == ServiceState::Stopped)
            longest = std::max(longest, Ticks() - std::exchange(lastSign, Ticks()));
        last = status;
        if (status.state == ServiceState::Stopped) break;
    }
    std::printf("%-12s in %.1f s, with a sign of life every %.1f s at least; result %u\n", "Stopped",
                double(Ticks() - start) / kTicksPerSecond, double(longest) / kTicksPerSecond,
                uint32_t{ServiceManager::Status(kService).exitCode});
}

}  // namespace

int main(int argc, char** argv) {
    if (std::getenv(platform::kServiceRecordVariable)) return Serve(argc, argv);
    // Writes line by line even into a pipe or a file, so results can be followed during a long
    // run.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    if (argc > 1) {
        // The temporary lives to the end of the statement, so its destructor has cleaned up before
        // the return. Text that is no number gives 0 seconds, and Bear goes straight on to
        // breaking things.
        Computer(LX_RGB16M).Bear(std::atoi(argv[1]));
        return 0;
    }
    for (const tag_LX_SIGN_COLOR color : {LX_RGB16M, LX_RGB16MB}) {
        Computer computer(color);
        computer.Cost("Video", kTransChange);
        computer.Cost("ScrollLeft", kTransScrollLeft);
        computer.Cost("Coalesce", kTransCoalesce);
        computer.Cost("Fade", kTransFade);
        computer.Cost("Twinkle", kTransChange, kHoldTwinkle);
    }
}
