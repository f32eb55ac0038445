// How open files tell each other what they do and what they deny, in this process and in others: by shared locks on
// single bytes far beyond the end of the file. Such a lock belongs to the open file description, so it ends with its
// holder, however that ends; it needs no right to write, and lies on the file itself, so that computers that share a
// folder see each other's.
#pragma once

#include <cstdint>

namespace platform {

inline constexpr uint32_t kBusy = 1;  // something that is over in a moment: others wait for the outcome
inline constexpr uint32_t kReads = 2;
inline constexpr uint32_t kWrites = 4;
inline constexpr uint32_t kDeniesWriting = 8;
inline constexpr uint32_t kDeniesReading = 16;
inline constexpr uint32_t kRemoves = 32;  // cuts, replaces or deletes the file; always with kBusy
inline constexpr uint32_t kMaps = 64;
inline constexpr uint32_t kTurn = 128;  // the only one that a single open file can hold, see TakeTurn
inline constexpr uint32_t kAllMarks = 255;

void PlaceMarks(int descriptor, uint32_t marks);
void DropMarks(int descriptor, uint32_t marks);
bool OthersHold(int descriptor, uint32_t marks);  // other open files, of this process, too

// Places the marks `ours`, unless another open file holds one of `theirs` or is removing the file. They stay when the
// claim ends, kBusy and kRemoves apart: those tell others to wait until they see the outcome.
class Claim {
public:
    Claim(int descriptor, uint32_t ours, uint32_t theirs);
    ~Claim() { DropMarks(m_descriptor, kBusy | kRemoves); }
    Claim(const Claim&) = delete;
    Claim& operator=(const Claim&) = delete;

    bool IsGranted() const { return m_granted; }
    bool IsMapped() const { return m_isMapped; }  // kMaps was among what refused it

private:
    int m_descriptor;
    bool m_granted = false;
    bool m_isMapped = false;
};

// Waits until no other open file has the turn, for those who must do something one after another. False after 10 s, so
// that nobody can hold up the others.
bool TakeTurn(int descriptor, bool waits = true);

}  // namespace platform
