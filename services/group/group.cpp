/*
 * Runs one group of signs on its port, as server, as client or as both. The server's calls go out
 * through Tell or SendToAll; at a member Do hands each message to the signs of the computer or to
 * the steps for files, and the outcome goes back through Respond. TakeResponse then passes it to
 * the roster, to the record of what was told, and to m_outgoing. Files that arrive are collected
 * in the computer's shared store, and LookAround reports those that were lost. The signs, the
 * intruders and the answers about files are shared between threads and guarded by m_lock.
 */
#include "services/group/group.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/files/slow_folders.h"
#include "platform/service/console.h"
#include "platform/time/blocking.h"
#include "services/group/group_computer.h"
#include "services/group/local_files.h"

namespace groupservice {

namespace {

constexpr size_t kMostSigns = 100;
constexpr size_t kMostIntruders = 1000;
constexpr size_t kDataPieceSize = 65521 - 8 - 4;
// Together with the size of a piece this limits live data to 100 * 65,509 = 6,550,900 bytes;
// TakeRealTimeData drops anything longer.
constexpr size_t kMostDataPieces = 100;
constexpr size_t kMostDataInPieces = 20;  // that wait for the rest
constexpr uint32_t kAskForSamePath = 1;   // a flag of questions for files

// Milliseconds
constexpr int kPauseAfterData = 50;
constexpr int kTimeForFileStates = 4000;  // from the last answer on
constexpr int kTimeToLookAtFiles = 1000;
constexpr int kTimeForSignService = 10'000;
constexpr int kPauseForSignService = 50;
constexpr int kTimeToLookForSignService = 200;

// Indexed by the number of the command, so the order has to follow GroupCommand.
constexpr std::array<const char*, 15> kConsoleTexts = {"BLANK SIGN  ", "STOP SEQ    ", "DIM SIGN    ", "PLAY SEQ    ",
                                                       "SELECT FRAME", "PLAY SCHED  ", "END SCHED   ", "SET WINDOW  ",
                                                       "SEND RTD    ", "SEND FILE   ", "RECVNG FILE ", "CANCEL FILE",
                                                       "FILE STAT  Q", "FILE STATUS ", "SYSTEM TIME "};

// Appends numbers to a payload, each in its own size.
template <class... Numbers>
platform::ByteWriter Payload(Numbers... numbers) {
    // The type of each argument decides how many bytes it takes, so callers cast to the size that
    // the reader expects.
    platform::ByteWriter payload;
    (payload.Write(numbers), ...);
    return payload;
}

// What messages say of a file.
struct AnnouncedFile {
    FileVersion version;
    uint32_t flags;
    FileName name;
};
// Reads what OutgoingFiles::Announce and GetFileStatus write, in the same order. The caller has to
// check payload.Ok() before it uses the result.
AnnouncedFile ReadFile(platform::ByteReader& payload) {
    AnnouncedFile file;
    file.version.size = payload.Read<uint32_t>();
    // Read in a statement of its own, because the order in which two reads within one expression
    // run isn't fixed. It has 64 bits so that the shift keeps them.
    const uint64_t high = payload.Read<uint32_t>();
    file.version.writeTime = static_cast<int64_t>(high << 32 | payload.Read<uint32_t>());
    file.flags = payload.Read<uint32_t>();
    const std::vector<std::string> names = ReadTexts(payload, 2);
    file.name = {names[0], names[1]};
    return file;
}

Outcome OutcomeOfFile(platform::Error error, const std::string& path) {
    Outcome outcome = OutcomeOf(error ? LX_GROUP_FILE_REFUSED : LX_GROUP_SUCCESS);
    // The "( " matters to the sender: OutgoingFiles::TakeAnswer keeps a text as a refusal only if
    // it finds it.
    if (error) outcome.text += "  ( " + platform::ErrorSentence(error) + " )";
    outcome.text += "  -- " + path;
    return outcome;
}

Outcome OutcomeOfLost(const std::string& path, bool isReplaced) {
    // A file that merely stopped coming gets no reason in brackets, so the sender keeps no refusal
    // for it.
    Outcome outcome = OutcomeOf(isReplaced ? LX_GROUP_FILE_REFUSED : LX_GROUP_DATA_NOT_RECEIVED);
    if (isReplaced) outcome.text += "  ( Another version was sent later. )";
    outcome.text += "  -- " + path;
    return outcome;
}

// Where a file that is announced would go. Nothing is known of a folder that doesn't answer: no sign waits for a share
// that hangs.
struct FilePlace {
    platform::Error error = platform::kErrorNoAnswer;
    uint32_t state = 0;  // of the copy there
    bool isNeeded = false;
};
FilePlace MakePlace(const std::string& path, const AnnouncedFile& file, bool isFromHere) {
    // The step works on copies, so it depends on nothing of the caller's if it takes longer than
    // the wait.
    return platform::ReadInTime(path, [=] {
        FilePlace place;
        place.error = StateOfFile(path, file.version, place.state);
        // A forced copy skips the comparison, except where the sender is this computer and the
        // file is of that version already: then it would be copied onto itself.
        if (file.flags & kSendAlways)
            place.isNeeded = !isFromHere || !IsOfVersion(path, file.version);
        else
            place.isNeeded = !place.error && IsTransferRequired(place.state);
        // An error of StateOfFile stays in place here, and TakeFile reports it ahead of "not
        // required".
        if (!place.isNeeded) return place;
        // From here on only the chance to write counts, so an error from the comparison is
        // overwritten, as for a forced copy.
        place.error = file.flags & kSendToSamePath ? platform::Error() : EnsureLibrary(path);
        if (!place.error) place.error = TryToReplace(path);
        return place;
    });
}

}  // namespace

CGsGroup::CGsGroup(GroupComputer& computer, uint16_t port, std::unique_ptr<GroupSocket> socket, LX_GROUP_MODE mode,
                   const GroupOrigin& origin, int row)
    : CGsStack(computer, port, std::move(socket), CGsTransport::WithAcknowledgements, row),
      m_id(origin.id),
      m_server(origin.server),
      m_mode(mode),
      m_roster(origin.signs),
      m_outgoing(*this, m_roster, computer.transferCount, computer.offered) {
    SetMode(mode);
    // Comes last, when all members that incoming messages use are built.
    Start("group");
}

CGsGroup::~CGsGroup() {
    // Has to happen here: when the destructor of CGsStack runs, m_outgoing, the roster and the
    // rest are gone already.
    Stop();
}

void CGsGroup::Stop() {
    CGsStack::Stop();
    m_outgoing.Stop();
}

void CGsGroup::SetMode(LX_GROUP_MODE mode) {
    // Indexed by the mode, which has to lie between 0 and 2.
    constexpr std::array<const char*, 3> kNames = {"SERVER", "CLIENT", "SVR/CLNT"};
    m_mode = mode;
    platform::ConsoleStatus(
        0, m_row, platform::Format("Group(port=%5d)Command:               Mode:%-9s Sign:", GetPort(), kNames[mode]));
}

bool CGsGroup::HasSign(std::string_view sign) {
    platform::Guard guard(m_lock);
    return std::ranges::any_of(m_signs, [sign](const auto& known) { return platform::EqualNoCase(known, sign); });
}

void CGsGroup::AddSign(std::string_view sign) {
    platform::Guard guard(m_lock);
    // HasSign takes m_lock again, so it must be a lock that its holder may enter twice. Names that
    // differ only in case count as the same sign.
    if (sign.empty() || m_signs.size() >= kMostSigns || HasSign(sign)) return;
    // The order matters: PathOf looks up libraries for the first sign.
    m_signs.emplace_back(sign);
    std::string all;
    for (const std::string& known : m_signs) all += known + " ";
    platform::ConsoleStatus(60, m_row, all);
}

std::vector<std::string> CGsGroup::GetSignList() {
    platform::Guard guard(m_lock);
    return m_signs;
}

void CGsGroup::Log(std::string_view text) {
    m_computer.log.AppendGroupLog(GroupLog::Group, {std::to_string(m_id), std::string(text)});
}

// ---- Who belongs to it

// Members obey their server. It hears what they answer, and nobody else.
bool CGsGroup::Knows(const CGsPacket& packet, uint32_t sender) {
    // This also lets a server hear itself, so it can be a member of its own group.
    if (sender == Server()) return true;
    if (!IsServer()) return false;
    // Only the first packet of a message shows its command. Later ones are judged by their sender
    // alone.
    const bool isBegin = packet.IsData() && packet.index == 0;
    if (isBegin) {
        const auto command = CGsFramePacket::CommandOf(packet.payload);
        if (!command) return false;
        // Anything but an answer comes from somebody who acts as a server on this port, too, and
        // is dropped whoever has the lower address.
        if (*command != kResponse && *command != kFileStatus) {
            // Two networks may have chosen one port before they met. The lower address keeps it.
            if (sender < Server() && !m_isContested.exchange(true)) m_computer.groupsNeedCare.Set();
            return false;
        }
    }
    if (HasSignsAt(sender)) return true;
    platform::Guard guard(m_lock);
    // The event is set once for each new intruder, not for each packet. Above kMostIntruders
    // nobody is added until TakeIntruders empties the set, but the packets are still refused.
    if (m_intruders.size() < kMostIntruders && m_intruders.insert(sender).second) m_computer.groupsNeedCare.Set();
    return false;
}

bool CGsGroup::HasSignsAt(uint32_t host) {
    // The search runs only for an unknown host, which may have come into the network since the
    // last one.
    if (!m_roster.Has(host)) m_roster.FindComputers(m_computer.network);
    return m_roster.Has(host);
}

std::set<uint32_t> CGsGroup::TakeIntruders() {
    platform::Guard guard(m_lock);
    // Whoever goes on sending afterwards is noted again and sets the event again.
    return std::exchange(m_intruders, {});
}

std::set<uint32_t> CGsGroup::Missing() {
    // Done first, so that signs whose computer has been found only now are counted under its
    // address.
    m_roster.FindComputers(m_computer.network);
    std::set<uint32_t> missing = m_roster.Hosts();
    for (uint32_t host : Members()) missing.erase(host);
    return missing;
}

void CGsGroup::LogMissing(std::string_view what) {
    std::string signs;
    for (const GroupSign& sign : m_roster.SignsOf(Missing()))
        signs += (signs.empty() ? "" : ", ") + sign.name + " on " + sign.computer;
    if (!signs.empty()) Log(std::string(what) + "  missed by " + signs);
}

std::vector<Roster::Failure> CGsGroup::Failures(int milliseconds) {
    constexpr int kPause = 20;
    const int64_t end = platform::After(milliseconds);
    // Looks every 20 milliseconds until the members that are there have answered. Those that are
    // missing aren't waited for; their failures are worked out below.
    while (!m_roster.HaveAnswered(Members()) && platform::Ticks() < end && !StopEvent().Wait(kPause)) {
    }
    std::vector<Roster::Failure> failures = m_roster.Failures(Missing());
    // A sign that isn't connected is always reported. Other failures stay only if the record of
    // what was told still counts them for this group's last command.
    std::erase_if(failures, [this](const Roster::Failure& failure) {
        return failure.status != LX_GROUP_NOT_CONNECTED &&
               !m_computer.told.Counts(m_id, failure.sign, m_roster.LastCommand());
    });
    return failures;
}

// To members it is the end of a file that nobody sends: they acknowledge it and do nothing.
void CGsGroup::Probe() {
    // A busy group has messages under way already and needs no extra one.
    if (IsBusy()) return;
    // Half the range away from the numbers now in use, so that no running transfer is hit: a count
    // of 5 gives 32,773, and 40,000 gives 7,232 after the overflow.
    const auto transfer = static_cast<uint16_t>(m_computer.transferCount + 0x8000);
    SendToAll(kSendFileCancel, Payload(transfer, uint32_t{0}).Data());
}

// ---- For all members

bool CGsGroup::Tell(GroupCommand command, std::string_view payload) {
    LogMissing(GroupCommandName(command));
    // Set before anything is sent, so that a quick answer finds the roster ready for it.
    m_roster.Expect(command);
    // Signs on computers that are missing now are recorded, too. The message carries the number
    // that the record gives it.
    const uint16_t number = m_computer.told.Tell(m_id, m_roster.SignsOf(m_roster.Hosts()), {command, payload});
    return SendToAll(command, payload, {.number = number});
}

bool CGsGroup::DimSign(int32_t mode, int32_t level) {
    return Tell(kDimSign, Payload(mode, level).Data());
}

bool CGsGroup::PlaySequence(int32_t mode, int32_t count, std::string_view library, std::string_view file) {
    // One byte for the mode and two for the count, so values up to 255 and 65,535 arrive whole.
    platform::ByteWriter payload = Payload(static_cast<uint8_t>(mode), static_cast<uint16_t>(count));
    WriteTexts(payload, {library, file});
    return Tell(kPlaySequence, payload.Data());
}

bool CGsGroup::SelectFrame(int32_t frame) {
    return Tell(kSelectFrame, Payload(frame).Data());
}

bool CGsGroup::PlaySchedule(std::string_view library, std::string_view file) {
    platform::ByteWriter payload;
    WriteTexts(payload, {library, file});
    return Tell(kPlaySchedule, payload.Data());
}

bool CGsGroup::SetWindowState(int32_t window, int32_t open, int32_t row, int32_t column) {
    return Tell(kSetWindow, Payload(window, open, row, column).Data());
}

bool CGsGroup::SendRealTimeData(int32_t input, std::string_view data, int32_t offset) {
    // All pieces share this number, by which the receiver puts them together.
    const uint16_t number = m_dataCount++;
    bool isSent = false;
    // 150,000 bytes go out as 65,509, 65,509 and 18,982. Each piece repeats the offset and the
    // whole length, so any of them may arrive first. Without data nothing is sent and the result
    // is false.
    for (size_t start = 0; start < data.size(); start += kDataPieceSize) {
        const std::string_view piece = data.substr(start, kDataPieceSize);
        platform::ByteWriter payload = Payload(static_cast<uint8_t>(input), offset, static_cast<uint32_t>(data.size()),
                                               number, static_cast<uint32_t>(piece.size()));
        payload.Bytes(piece);
        isSent = SendToAll(kSendRtd, payload.Data());
        if (!isSent) break;
        StopEvent().Wait(kPauseAfterData);
    }
    return isSent;
}

bool CGsGroup::SetSystemTime(const std::array<uint16_t, 8>& time) {
    // Goes past Tell, so neither the roster nor the record of what was told expects answers to it.
    return SendToAll(kSetSystemTime, Payload(time).Data());
}

std::string CGsGroup::GetFileStatus(std::string_view files, uint32_t flags, size_t room) {
    // There is one m_fileAnswers for the group, so a second question waits until the first is
    // finished.
    platform::Guard asking(m_asking);
    {
        platform::Guard guard(m_lock);
        // Made before the first question goes out; NoteFileAnswer drops whatever comes while there
        // is none.
        m_fileAnswers = FileAnswers();
    }
    size_t asked = 0;
    for (std::string_view path : platform::Split(files, "\t")) {
        const auto info = platform::ReadInTime(path, [path = std::string(path)] {
            platform::FileInfo found;
            return platform::GetInfo(path, found) ? std::nullopt : std::optional(found);
        });
        // Files that can't be read, or whose folder doesn't answer in time, are left out and not
        // counted as asked.
        if (!info) continue;
        platform::ByteWriter payload =
            Payload(static_cast<uint32_t>(info->size), static_cast<uint32_t>(info->writeTime >> 32),
                    static_cast<uint32_t>(info->writeTime), flags);
        const FileName name = NameOfFile(path, flags & kAskForSamePath);
        WriteTexts(payload, {name.library, name.file});
        if (!SendToAll(kFileStatusQuery, payload.Data())) break;
        ++asked;
    }
    const auto haveAllAnswered = [&] {
        // Three files and four members make 12 answers. It is worked out anew each time, so a
        // member that leaves isn't waited for any longer. The members are counted before m_lock is
        // taken.
        const size_t expected = asked * AllMembers().size();
        platform::Guard guard(m_lock);
        return m_fileAnswers->count >= expected;
    };
    platform::Event* const events[] = {&StopEvent(), &m_fileAnswered};
    // Each answer starts the 4 seconds again; index 1 is the answer, and stopping or silence ends
    // the wait. What has come by then is returned.
    while (!haveAllAnswered() && platform::WaitAny(events, kTimeForFileStates) == 1) {
    }

    platform::Guard guard(m_lock);
    std::string lines;
    // A line that doesn't fit is left out whole, and a shorter one after it may still get in. The
    // result stays at least one byte below `room`.
    for (std::string_view line : platform::SplitLines(m_fileAnswers->lines))
        if (!line.empty() && lines.size() + line.size() + 1 < room) lines.append(line) += '\n';
    // From now on late answers are ignored, until the next question.
    m_fileAnswers.reset();
    return lines;
}

// ---- What members do

void CGsGroup::Do(const CGsFramePacket& frame, const IncomingMessage& message) {
    platform::ByteReader payload(frame.payload);
    const uint32_t sender = message.sender;
    // Answers are taken in any mode. Other commands need a client, except kFileStatus, which is
    // itself an answer to a server.
    if (frame.command == kResponse) return TakeResponse(message, payload);
    if (frame.command > kResponse || (!IsClient() && frame.command != kFileStatus)) return;

    // Probe sends such messages for transfers that don't exist, so TakeFileCancel shows the text
    // itself once it has found one.
    if (frame.command != kSendFileCancel) ShowStatus(kConsoleTexts[frame.command]);
    switch (frame.command) {
        case kSendFile:
            return TakeFile(message, payload);
        case kFileData:
            return TakeFileData(sender, payload);
        case kSendFileCancel:
            return TakeFileCancel(sender, payload);
        case kFileStatusQuery:
            return TakeFileStatusQuery(sender, payload);
        case kFileStatus:
            return TakeFileStatus(sender, payload);
    }
    // Live data may come in several messages; the signs hear of it when the last piece is there.
    if (frame.command != kSendRtd)
        TellSigns(frame.command, message);
    else if (const auto whole = TakeRealTimeData(message, payload))
        TellSigns(kSendRtd, *whole);
}

// Live data and the time are for the whole computer.
void CGsGroup::TellSigns(uint8_t command, const IncomingMessage& message) {
    // Commands numbered below kSendRtd go to each sign of the group. The others are told once,
    // without the name of a sign.
    const bool isForEach = command < kSendRtd;
    for (const std::string& sign : isForEach ? GetSignList() : std::vector<std::string>{""})
        m_computer.signs.Tell(sign, message, GetPort());
    // Called right after telling, so that signs that are done at once answer without waiting for
    // LookAround.
    const std::string outcome = Obey();
    const bool isTold = (command == kBlankSign || command == kPlaySequence) && !outcome.empty();
    LogCommand(command, message.sender, isTold ? ",  " + outcome : "");
}

std::string CGsGroup::Obey() {
    m_computer.signs.Obey();
    std::string text;
    for (const LocalSigns::Answer& answer : m_computer.signs.TakeAnswers(GetPort())) {
        // The moment of the question goes back with the answer, by which the server's record can
        // match the two.
        Respond(answer.host, answer.command, 0, answer.outcome, answer.sign, answer.asked);
        // With several answers the last text is the one that gets into the log; without any it
        // stays empty.
        text = answer.outcome.text;
    }
    return text;
}

void CGsGroup::Respond(uint32_t host, uint8_t command, uint32_t transfer, const Outcome& outcome, std::string_view sign,
                       int64_t asked) {
    // TakeResponse reads these in the same order and sizes: one byte, then four and four, then the
    // three texts.
    platform::ByteWriter payload = Payload(command, transfer, outcome.status);
    WriteTexts(payload, {m_computer.network.HostName(), sign, outcome.text});
    SendTo(host, kResponse, payload.Data(), {.asked = asked});
}

void CGsGroup::LogCommand(uint8_t command, uint32_t sender, const std::string& more) {
    Log(std::string(GroupCommandName(command)) + "  received from address " + HostText(sender) + more);
}

bool CGsGroup::AwaitSignService() {
    const auto isThere = [] { return CLxCmnSS().ConnectService("."); };  // and why m_service failed stays
    // False although the service is there: the lookup failed for another reason, and repeating it
    // would not help. True comes only when the service appeared during the wait.
    if (isThere()) return m_isServiceGone = false;
    // Once a wait was in vain, later calls try only once. Otherwise each message would hold up the
    // group for 10 seconds.
    if (m_isServiceGone) return false;
    const int64_t end = platform::After(kTimeForSignService);
    do m_isServiceGone = !isThere();
    while (m_isServiceGone && platform::Ticks() < end && !StopEvent().Wait(kPauseForSignService));
    return !m_isServiceGone;
}

std::optional<std::string> CGsGroup::PathInLibrary(const std::string& sign, const std::string& library,
                                                   const std::string& file) {
    const auto find = [&] { return groupservice::PathInLibrary(m_service, sign, library, file); };
    const auto path = find();
    // Looks a second time only if the first failed and the service has come back meanwhile.
    return path || !AwaitSignService() ? path : find();
}

std::optional<IncomingMessage> CGsGroup::TakeRealTimeData(const IncomingMessage& message,
                                                          platform::ByteReader& payload) {
    const auto input = payload.Read<uint8_t>();
    const auto offset = payload.Read<int32_t>();
    const auto length = payload.Read<uint32_t>();
    const auto number = payload.Read<uint16_t>();
    const auto pieceLength = payload.Read<uint32_t>();
    std::string data(payload.Bytes(pieceLength));
    // Checked before anything is stored, so that a wrong length can't make the collection grow
    // without end.
    if (!payload.Ok() || data.size() > length || length > kMostDataPieces * kDataPieceSize) return std::nullopt;
    // Data that fits into one message passes unchanged.
    if (data.size() == length) return message;

    if (data.empty()) return std::nullopt;
    const auto key = std::pair(message.sender, number);
    // At most 20 sets wait at a time. One more discards them all, since some never get their
    // missing pieces.
    if (m_data.size() >= kMostDataInPieces && !m_data.contains(key)) m_data.clear();
    RealTimeData& all = m_data[key];
    if (all.pieces.empty()) all.first = message.number;
    // The place is the distance from the piece that came first, as a signed number, so the order
    // survives the overflow of the counter: after 65,535 comes 0 at place 1, and 65,534 stands at
    // -1. A piece that comes twice is ignored.
    if (!all.pieces.emplace(static_cast<int16_t>(message.number - all.first), data).second) return std::nullopt;
    all.size += data.size();
    if (all.size < length) return std::nullopt;
    data.clear();
    // The map is ordered by place, so the pieces join in the order of sending, not of arrival.
    for (const auto& [place, piece] : all.pieces) data += piece;
    m_data.erase(key);
    // The sizes may add up to more than the length if pieces of different data share a key; such a
    // set is dropped.
    if (data.size() != length) return std::nullopt;
    // Written as if it had come in one piece, with the piece as long as the whole, so the signs
    // know only one form.
    platform::ByteWriter whole = Payload(input, offset, length, number, length);
    whole.Bytes(data);
    IncomingMessage last = message;
    last.bytes = CGsFramePacket{kSendRtd, whole.Data()}.Write();
    return last;
}

void CGsGroup::TakeResponse(const IncomingMessage& message, platform::ByteReader& payload) {
    const uint32_t sender = message.sender;
    const auto command = payload.Read<uint8_t>();
    const auto transfer = payload.Read<uint32_t>();
    const auto status = payload.Read<uint32_t>();
    const std::vector<std::string> texts = ReadTexts(payload, 3);
    if (!payload.Ok()) return;
    m_roster.TakeAnswer(sender, texts[1], command, status, texts[2]);
    m_computer.told.TakeAnswer(m_id, sender, texts[1], command, status, message.asked);
    // A member that can't tell the state sends no kFileStatus, so its failure counts as its answer
    // here. After a success TakeFileStatus counts it.
    if (command == kFileStatusQuery && status != LX_GROUP_SUCCESS) NoteFileAnswer({});
    // kFileData brings failures in the middle of a file, after which that member gets no more
    // pieces.
    if (command == kSendFile || command == kFileData)
        m_outgoing.TakeAnswer(static_cast<uint16_t>(transfer), sender, status, texts[2]);
    m_computer.log.AppendGroupLog(GroupLog::GroupAnswer,
                                  {std::to_string(m_id), GroupCommandName(command), std::to_string(transfer),
                                   std::to_string(status), texts[2], texts[0], texts[1], HostText(sender)});
}

// ---- Files

std::optional<std::string> CGsGroup::PathOf(const FileName& name, bool asPath, Outcome& outcome) {
    // This refusal stands when a path isn't below the file server or a name isn't plain. A failed
    // lookup replaces it with the reason of the sign service.
    outcome = OutcomeOf(LX_GROUP_FILE_REFUSED);
    std::optional<std::string> path;
    if (asPath) {
        if (IsBelowFileServer(name.file)) path = name.file;
    } else if (ArePlainNames(name.library, name.file)) {
        const std::vector<std::string> signs = GetSignList();
        // Only the first sign decides where the file goes, as the sender assumes in IsLastFor,
        // too.
        if (!signs.empty()) path = PathInLibrary(signs.front(), name.library, name.file);
        if (!path) outcome = FailureOf(m_service);
    }
    return path;
}

void CGsGroup::TakeFile(const IncomingMessage& message, platform::ByteReader& payload) {
    const auto transfer = payload.Read<uint16_t>();
    const AnnouncedFile file = ReadFile(payload);
    if (!payload.Ok()) return;
    Outcome outcome;
    const bool asPath = file.flags & kSendToSamePath;
    const auto path = PathOf(file.name, asPath, outcome);
    // A path given by the sender must also be one that signs here play. Otherwise the refusal from
    // PathOf is the answer.
    if (path && (!asPath || IsPlayedBySigns(*path))) {
        const IncomingFiles::Transfer id(message.sender, transfer);
        // Comes before the look at the folder, since it also ends transfers of older versions,
        // even if this one turns out not to be needed.
        const bool isLast = m_computer.files.Announce(id, *path, file.version, message.asked);
        const bool isFromHere = message.sender == m_computer.network.OwnHost();
        const FilePlace place = isLast ? MakePlace(*path, file, isFromHere) : FilePlace();
        if (!isLast) {
            outcome = OutcomeOfLost(*path, true);
        } else if (place.error) {
            outcome = OutcomeOfFile(place.error, *path);
        } else if (!place.isNeeded) {
            outcome = OutcomeOf(LX_GROUP_NO_TRANSFER_REQUIRED);
            // The brackets make the sender keep this as a reason, which its file status then
            // shows.
            if (place.state & LX_GROUP_FILE_NEWER) outcome.text += "  ( Only \"Unconditional Copy\" replaces it. )";
            outcome.text += "  -- " + *path;
        } else {
            outcome = OutcomeOfFile(m_computer.files.Begin(id, *path, file.version, GetPort()), *path);
        }
    }
    LogCommand(kSendFile, message.sender, ",  lib=" + file.name.library + "  file=" + file.name.file);
    // Sent only after Begin, so the transfer is known here before the sender learns that its
    // pieces are wanted.
    Respond(message.sender, kSendFile, transfer, outcome);
}

void CGsGroup::TakeFileData(uint32_t sender, platform::ByteReader& payload) {
    const auto transfer = payload.Read<uint16_t>();
    const auto piece = payload.Read<uint32_t>();
    // The size of the whole file, which Begin has from the announcement already.
    payload.Skip(sizeof(uint32_t));
    const auto length = payload.Read<uint32_t>();
    const std::string_view data = payload.Bytes(length);
    if (!payload.Ok()) return;
    const IncomingFiles::Result result = m_computer.files.Write({sender, transfer}, piece, data);
    // Pieces in between, and those of unknown transfers, get no answer. Done leads to answers from
    // the signs, if any, and Failed to one for the sender.
    if (result.state == IncomingFiles::Result::Done) {
        ShowStatus("FILE TX DONE");
        m_computer.signs.TakeFile(result.path, result.asked);
        Obey();
    }
    if (result.state == IncomingFiles::Result::Failed)
        Respond(sender, kFileData, transfer, OutcomeOfFile(result.error, result.path));
}

void CGsGroup::TakeFileCancel(uint32_t sender, platform::ByteReader& payload) {
    const auto transfer = payload.Read<uint16_t>();
    // An unknown transfer ends here without an answer, which is what keeps Probe silent.
    if (!payload.Ok() || !m_computer.files.Cancel({sender, transfer})) return;
    ShowStatus(kConsoleTexts[kSendFileCancel]);
    Respond(sender, kSendFileCancel, transfer, OutcomeOf(LX_GROUP_SUCCESS));
}

int CGsGroup::TimeToLook() {
    // Waiting signs come first, as they need the shorter pause. Without them and without files to
    // come or to report, there is nothing that time alone could change.
    if (m_computer.signs.IsWaiting(GetPort())) return kTimeToLookForSignService;
    return m_computer.files.HasAny(GetPort()) ? kTimeToLookAtFiles : platform::kForever;
}

void CGsGroup::LookAround() {
    Obey();
    for (const IncomingFiles::Lost& lost : m_computer.files.TakeLost(GetPort())) {
        const Outcome outcome = OutcomeOfLost(lost.path, lost.isReplaced);
        Log(outcome.text);
        // Answered as kFileData, so that the sender's TakeAnswer strikes this member off the
        // transfer.
        Respond(lost.transfer.first, kFileData, lost.transfer.second, outcome);
    }
}

void CGsGroup::TakeFileStatusQuery(uint32_t sender, platform::ByteReader& payload) {
    const AnnouncedFile file = ReadFile(payload);
    if (!payload.Ok()) return;
    Outcome outcome;
    const auto path = PathOf(file.name, file.flags & kAskForSamePath, outcome);
    const auto look = [path = path.value_or(""), version = file.version] {
        // Set to 0 from the start, so an error of StateOfFile still gives a state. Nothing comes
        // back only when there is no path or the folder doesn't answer in time.
        std::optional<uint32_t> state = 0;
        std::ignore = StateOfFile(path, version, *state);
        return state;
    };
    const std::optional<uint32_t> state = path ? platform::ReadInTime(*path, look) : std::nullopt;
    if (state) {
        platform::ByteWriter answer = Payload(*state);
        WriteTexts(answer, {m_computer.network.HostName(), HostText(m_computer.network.OwnHost()), file.name.library,
                            file.name.file});
        SendTo(sender, kFileStatus, answer.Data());
    }
    LogCommand(kFileStatusQuery, sender);
    Respond(sender, kFileStatusQuery, 0, OutcomeOf(state ? LX_GROUP_SUCCESS : LX_GROUP_NO_SIGN_SERVICE));
}

void CGsGroup::TakeFileStatus(uint32_t sender, platform::ByteReader& payload) {
    const auto state = payload.Read<uint32_t>();
    std::vector<std::string> texts = ReadTexts(payload, 4);
    if (!payload.Ok()) return;
    // The address from the roster is preferred to the one that the member gives for itself.
    if (const auto signs = m_roster.SignsOf({sender}); !signs.empty()) texts[1] = signs[0].address;
    std::string line = std::to_string(state);
    for (const std::string& text : texts) line += "\t" + text;
    // texts[3] is the name as the server sent it, which is also what the refusal was filed under.
    if (const std::string refusal = m_outgoing.RefusalOf(sender, texts[3]); !refusal.empty()) line += "\t" + refusal;
    // GetFileStatus splits the answers at line ends, so those within a text have to go before the
    // one that closes the line is added.
    std::ranges::replace(line, '\n', ' ');
    NoteFileAnswer(line + '\n');
    LogCommand(kFileStatus, sender);
    Respond(sender, kFileStatus, 0, OutcomeOf(LX_GROUP_SUCCESS));
}

void CGsGroup::NoteFileAnswer(std::string_view line) {
    {
        platform::Guard guard(m_lock);
        if (!m_fileAnswers) return;
        // Counted even if the line no longer fits, or GetFileStatus would wait for an answer that
        // has come already.
        ++m_fileAnswers->count;
        if (m_fileAnswers->lines.size() + line.size() < platform::kLongestMessage / 2) m_fileAnswers->lines += line;
    }
    // Set after the lock is released, so that the waiting thread can take it at once to count.
    m_fileAnswered.Set();
}

}  // namespace groupservice
