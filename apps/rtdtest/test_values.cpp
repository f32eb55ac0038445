#include "apps/rtdtest/test_values.h"

#include <type_traits>

#include "platform/store/archive.h"

namespace rtdtest {

namespace {

template <class Settings, class Field>
void GoThrough(Settings& settings, Field field) {
    field(settings.sourceType);
    field(settings.source);
    field(settings.isEnhanced);
    field(settings.baudRate);
    field(settings.parity);
    field(settings.dataBits);
    field(settings.sign);
    field(settings.input);
    field(settings.asksForReply);
    field(settings.formatsTimer);
    field(settings.sendsColor);
    field(settings.sendsFont);
    field(settings.red);
    field(settings.green);
    field(settings.blue);
    field(settings.white);
    field(settings.font);
    field(settings.flashes);
    field(settings.target);
    field(settings.signals);
    field(settings.offset);
    field(settings.text);
    field(settings.leftSeparator);
    field(settings.rightSeparator);
    field(settings.address);
}

}  // namespace

std::string WriteDocument(const TestSettings& settings) {
    platform::ArchiveWriter archive;
    GoThrough(settings, [&](const auto& value) {
        if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(value)>>)
            archive.Number(value);
        else
            archive.Text(value);
    });
    return archive.Data();
}

void ReadDocument(std::string_view bytes, TestSettings& settings) {
    platform::ArchiveReader archive(bytes);
    GoThrough(settings, [&](auto& value) {
        using Value = std::remove_cvref_t<decltype(value)>;
        Value read;
        if constexpr (std::is_integral_v<Value>)
            read = archive.Number<Value>();
        else
            read = archive.Text();
        if (archive.Ok()) value = read;
    });
}

}  // namespace rtdtest
