// What the messages of outside equipment do with an input, with signs and with files.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

struct RtdFile;

namespace signservice {

class CRtdInput;
class CSign;
struct ServiceContext;

// Has an input of the service, 1 to 16, do what its messages ask for. False when its settings lack something.
bool StartInput(ServiceContext& service, int index);

// Its text goes to the input. Signs that the input feeds go to its frame, those that it dims follow its flag.
void ProcessLegacyMessage(ServiceContext& service, CRtdInput& input, std::string_view message);

// Signs with that number, or those that the input feeds, show the frame of their sequence if they show selected ones.
void GoToFrame(ServiceContext& service, const CRtdInput& input, uint32_t number, uint32_t frame);

// Gives an RtdResult.
int32_t ProcessFramedMessage(ServiceContext& service, CRtdInput& input, std::string_view message);

// The frame that they selected last for a sign; false for an unknown sign.
bool GetRtdLastSelectedFrame(const ServiceContext& service, std::string_view sign, int32_t& frame);

// The folder that stands for a drive in messages; a setting.
std::string MapRtdDrive(char letter);

// Where a file for that sign lies. Empty for names that would lead elsewhere.
std::string BuildRtdFilePath(const CSign& sign, const RtdFile& file, std::string_view extension);

}  // namespace signservice
