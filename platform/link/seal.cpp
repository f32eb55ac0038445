/*
 * Seals datagrams with the first 16 of the 32 bytes of their HMAC-SHA-256, and checks such seals
 * by computing them again.
 */
#include "platform/link/seal.h"

#include <algorithm>

#include <openssl/crypto.h>
#include <openssl/hmac.h>
#include <sys/random.h>

namespace platform {

Seal SealOf(std::string_view bytes, const CallKey& key) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest{};
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char*>(bytes.data()),
         bytes.size(), digest.data(), nullptr);
    Seal seal;
    std::copy_n(digest.begin(), seal.size(), seal.begin());
    return seal;
}

bool IsSealOf(std::string_view bytes, const CallKey& key, const Seal& seal) {
    return CRYPTO_memcmp(SealOf(bytes, key).data(), seal.data(), seal.size()) == 0;
}

uint64_t DrawNumber() {
    uint64_t number = 0;
    // A signal may interrupt getrandom, which then returns -1; it is asked again until all eight
    // bytes are there.
    while (getrandom(&number, sizeof number, 0) != sizeof number) {
    }
    return number;
}

}  // namespace platform
