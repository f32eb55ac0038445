/*
 * Reports success for starting and waiting at once; Resume() changes nothing.
 */
#include "services/sign/loader.h"

class Loader::Reading {};

Loader::Loader(CSign& sign) : m_sign(sign) {}
Loader::~Loader() = default;
bool Loader::Start() {
    return true;
}
void Loader::Resume() {}
bool Loader::Wait(int) {
    return true;
}
