// A share whose server can stop answering, as file servers do that hang: whoever asks for a file then waits until it
// answers again, or until the share is gone.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>

namespace platform {

class QuietShare {
public:
    // Shows the plain files of `behind`, to be read, in the folder `at`: to the thread that makes it and all that this
    // one starts later. For so many seconds nobody asks again how large a file is and when it was written.
    QuietShare(const std::filesystem::path& behind, const std::filesystem::path& at, uint64_t believed = 0);
    // The same as drive S: of a test's own computer, with drive B: behind it.
    explicit QuietShare(uint64_t believed = 0);
    ~QuietShare();

    bool IsThere() const;  // false where the machine lets nobody mount

    void Hang();
    void Fail();  // whoever asks for a file is told that the disk can't be read
    void Answer();

private:
    struct Server;
    std::unique_ptr<Server> m_server;
};

}  // namespace platform
