/*
 * Sends nothing: Start answers false, and Enqueue drops what it is given.
 */
#include "services/sign/txd_output.h"

struct CTxdOutput::State {};

CTxdOutput::CTxdOutput() = default;
CTxdOutput::~CTxdOutput() = default;
bool CTxdOutput::Start(ServiceContext&, int) {
    return false;
}
void CTxdOutput::Stop() {}
void CTxdOutput::Enqueue(std::string_view, int64_t) {}
