#include "services/sign/loader.h"

class Loader::Reading {};

Loader::Loader(CSign& sign) : m_sign(sign) {}
Loader::~Loader() = default;
void Loader::Start() {}
void Loader::Resume() {}
bool Loader::Wait(int) {
    return true;
}
