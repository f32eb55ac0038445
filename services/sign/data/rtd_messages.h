// What the messages of outside equipment do with an input, with signs and with files.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace signservice {

class CRtdInput;
class CSign;
struct RtdFile;
struct ServiceContext;

// Its text goes to the input. Signs that the input feeds go to its frame, those that it dims follow its flag.
void ProcessLegacyMessage(ServiceContext& service, CRtdInput& input, std::string_view message);

// Gives an RtdResult.
int32_t ProcessFramedMessage(ServiceContext& service, CRtdInput& input, std::string_view message);

// The folder that stands for a drive in messages; a setting.
std::string MapRtdDrive(char letter);

// Where a file for that sign lies. Empty for names that would lead elsewhere.
std::string BuildRtdFilePath(const CSign& sign, const RtdFile& file, std::string_view extension);

}  // namespace signservice
