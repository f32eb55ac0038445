// Files deleted and copied on a person's behalf: what is deleted goes to the desktop's trash, and questions are asked
// before anything is lost. May take long, and may be called from any thread.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"
#include "platform/window/progress.h"

inline constexpr uint16_t kDeleteWithoutAsking = 0x10;

// How far such work is, and the first file that failed with the reason, for the person to read: "C:\Orvid\Intro.SQX"
// and below it "The disk is full." It stays empty where the person has refused something.
struct FileWork {
    platform::Progress* progress = nullptr;
    std::string failure = {};

    bool Report(int64_t done, int64_t total, std::string_view path);  // false once the person has cancelled
    bool Check(std::string_view path, platform::Error error);         // false for an error
};

// Files and whole folders. True when all are gone; what failed is left to the caller to tell.
bool lxcmnDeleteFile(const std::vector<std::string>& paths, uint16_t flags = 0, FileWork* work = nullptr);
bool lxcmnDeleteFile(std::string_view path, uint16_t flags = 0, FileWork* work = nullptr);

// Into an existing folder; folders in the list are left alone. False unless every file was copied, also when the person
// keeps some that are there already: nobody may take the sources away then.
bool lxcmnCopyFile(const std::vector<std::string>& paths, std::string_view folder, FileWork* work = nullptr);
bool lxcmnCopyFile(std::string_view path, std::string_view folder, FileWork* work = nullptr);

// Asks first, unless the question is empty. False when the person or the system refuses.
bool lxcmnShutdownSystem(std::string_view question, bool reboot);
