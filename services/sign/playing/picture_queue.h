// The pictures of a sign on their way to its card. Each is written ahead of time, with its number and the moment at
// which it is due. Without a card they end at their moments by the clock, so the sign plays all the same.
//
//     while (queue.HasRoom()) {
//         … draw into queue.Next() …
//         queue.Stamp(time);  // tells when it will be seen; something may still be drawn onto it
//         queue.Send();
//     }
//
// Used by the frame generator's thread alone.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "platform/link/device.h"
#include "platform/time/blocking.h"
#include "platform/time/event.h"
#include "services/sign/playing/shown_pictures.h"
#include "services/sign/playing/write_errors.h"

struct PerfSlot;

namespace signservice {

class SignBase;

class PictureQueue {
public:
    // Keeps its counts in `counters`, if there are any.
    PictureQueue(const SignBase& sign, PerfSlot* counters, int64_t framePeriod, ShownPictures& pictures);
    ~PictureQueue();

    // One that is not open means that there is none.
    void SetCard(const platform::Device& card);

    // The card has missed the last picture, or shows something else by now: from when on it has to get it once more.
    // Whatever is sent to it next begins a sequence.
    void Repeat(int64_t pause = 0);
    int64_t RepeatAt() const { return m_repeatAt; }
    bool HasLostCard() const { return m_isLost; }  // it has been silent for a minute, or has no program
    bool IsSeen() const;                           // the card takes the pictures, or the sign does without one

    // Pictures count from 0, without those that were taken back.
    uint64_t Sent() const { return m_sent; }
    bool HaveEnded(uint64_t pictures) const { return m_ended >= pictures; }  // so many
    bool AreSeenSince(uint64_t picture) const { return IsSeen() && picture >= m_seen; }

    bool HasRoom() const { return m_sent - m_ended < kSlots - kStillShown; }
    std::span<std::byte> Next();              // bulbs of the next picture, as an older one left them
    std::span<const std::byte> Last() const;  // of the one that was sent last

    // Gives the next picture its number and moment. It stays for that time.
    ShownPicture Stamp(int64_t time);
    ShownPicture StampBetween(int64_t moment);  // it takes the rest of the last one's time, from then on
    void Send();

    // Frees the room of those that the card has shown or refused. After a refusal the next one begins a sequence: the
    // card takes no others until then.
    void TakeEnded();
    platform::Event* Ended();   // of the oldest one on its way; null when there is none
    int64_t GivesUpAt() const;  // that one: call TakeEnded then
    void TakeBack();            // what the card has not shown yet: the last picture is the one on the sign then
    void CancelWrites();        // the same, with the dimming and all else that the card has before it

    // When things are due: all in ticks of the clock.
    int64_t FramePeriod() const { return m_framePeriod; }
    int64_t LastDue() const { return m_clock; }           // the picture that was sent last
    int64_t Hold() const { return m_hold; }               // how long it stays
    int64_t NextDue() const { return m_clock + m_hold; }  // the picture that comes next
    void Prolong(int64_t time);                           // the stay of the last one
    void EndHold();                                       // it stays no longer than now
    void Begin();  // a new sequence, which follows the last picture, or begins now if that has had its time

private:
    static constexpr int kSlots = ShownPictures::kPictures;
    static constexpr int kStillShown = 2;  // that have ended, but may be on the sign

    struct FrameSlot {
        std::vector<std::byte> frame;  // FRAME_HEADER and the bulbs
        platform::DeviceRequest request;
        platform::Timer timer{request.Done()};  // ends it where there is no card
        bool isAtCard = false;
        platform::Error refusal = 0;  // at once
    };

    FrameSlot& At(uint64_t picture) { return m_slots[picture % kSlots]; }
    void SetHold(int64_t time);
    void QueueWrite(FrameSlot& slot);
    bool IsTakenBack(FrameSlot& slot);

    const SignBase& m_sign;
    PerfSlot* const m_counters;
    ShownPictures& m_pictures;
    const int64_t m_framePeriod;
    platform::Device m_card;
    WriteErrors m_errors;
    std::array<FrameSlot, kSlots> m_slots;
    uint64_t m_sent = 0;   // pictures so far
    uint64_t m_ended = 0;  // of those
    uint64_t m_seen = 0;   // the first one since the card takes them in time

    uint32_t m_sequence = 0;  // of the next picture
    int64_t m_repeatAt = platform::kNever;
    int64_t m_silentSince = 0;  // 0 while it answers
    bool m_isLost = false;
    int64_t m_lastTaken = 0;  // when the last picture had ended
    int64_t m_clock;          // when the last one is due
    int64_t m_hold;           // how long it stays
    bool m_isEarly = false;   // the next one was asked for before its time, so it is not late
    int64_t m_lastEnd = 0;    // of a picture without a card
};

}  // namespace signservice
