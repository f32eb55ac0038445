/*
 * Gives each Scheduler a State of its own and answers every call at once, so Path is the empty
 * string that State begins with.
 */
#include "services/sign/scheduler.h"

struct Scheduler::State {
    std::string path;
};

Scheduler::Scheduler(CSign& sign) : m_sign(sign), m_state(std::make_unique<State>()) {}
// Defined here, where State is complete, as the unique_ptr has to delete it.
Scheduler::~Scheduler() = default;
bool Scheduler::Start() {
    return true;
}
void Scheduler::Resume() {}
bool Scheduler::Wait(int) {
    return true;
}
void Scheduler::RunSchedule(std::string_view) {}
void Scheduler::EndSchedule() {}
void Scheduler::OverrideSchedule() {}
const std::string& Scheduler::Path() const {
    return m_state->path;
}
uint32_t Scheduler::ChangeCount() const {
    return 0;
}
bool Scheduler::GetEvents(platform::OutBytes&, int32_t&) const {
    return false;
}
std::vector<std::string> Scheduler::Verify(std::string_view) {
    return {};
}
