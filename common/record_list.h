// Records that lie one behind another in the bytes of a call.
#pragma once

#include <cstring>
#include <string_view>
#include <vector>

// All whole ones.
template <class Record>
std::vector<Record> RecordsIn(std::string_view bytes) {
    std::vector<Record> records(bytes.size() / sizeof(Record));
    if (!records.empty()) std::memcpy(records.data(), bytes.data(), records.size() * sizeof(Record));
    return records;
}
