/*
 * Pins down the bytes of a template file, which existing files depend on, and what is read from
 * damaged ones. The expected bytes are put together by hand, not by the writer, so that a mistake
 * made alike in writing and reading is noticed.
 */
#include "apps/designer/import_template/template_file.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace designer {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

std::string Words(std::initializer_list<uint32_t> words) {
    std::string bytes;
    for (const uint32_t word : words) bytes.append(reinterpret_cast<const char*>(&word), 4);
    return bytes;
}

const CLxTemplateEntry kBall{"C:\\Ball.bmp", 1, -2, 3, 4, 5, 6, 7, 8, true, false};
const CLxTemplateEntry kLongName{std::string(255, 'x'), 0, 0, 0, 0, 0, 0, 0, 0, false, true};

TEST(TemplateFile, KeepsItsForm) {
    // The text begins with its length, 11. The literal is split because "\x0bC" would take the C
    // as another hexadecimal digit.
    const std::string ball = Words({0}) +
                             "\x0b"
                             "C:\\Ball.bmp" +
                             Words({1, 0xFFFFFFFE, 3, 4, 5, 6, 7, 8, 1, 0});
    // From 255 on, one byte is not enough for the length: 0xFF announces two more, here FF 00.
    const std::string longName =
        Words({0}) + "\xff\xff" + std::string(1, 0) + std::string(255, 'x') + Words({0, 0, 0, 0, 0, 0, 0, 0, 0, 1});
    EXPECT_EQ(WriteTemplate({}), Words({1, 0, 0}));
    EXPECT_EQ(WriteTemplate({kBall, kLongName}), Words({1, 0, 2}) + ball + longName);
    EXPECT_THAT(ReadTemplate(Words({1, 0, 2}) + ball + longName), ElementsAre(kBall, kLongName));
    EXPECT_THAT(ReadTemplate(Words({0, 1}) + ball), ElementsAre(kBall)) << "as earlier versions wrote it";
}

TEST(TemplateFile, DamagedOnesGiveWhatTheyHave) {
    const std::string whole = WriteTemplate({kBall, kLongName});
    // Cuts the file at each length, also between the entries. Once a second entry has begun, the
    // first must be complete.
    for (size_t size = 0; size < whole.size(); ++size) {
        bool isWhole = true;
        const std::vector<CLxTemplateEntry> read = ReadTemplate(whole.substr(0, size), &isWhole);
        EXPECT_FALSE(isWhole) << size;
        ASSERT_LE(read.size(), 2u) << size;
        EXPECT_TRUE(read.size() < 2 || read[0] == kBall) << size;
    }
    bool isWhole = false;
    EXPECT_THAT(ReadTemplate(whole, &isWhole), SizeIs(2));
    EXPECT_TRUE(isWhole);
    EXPECT_THAT(ReadTemplate(Words({2, 0, 1})), IsEmpty());
    EXPECT_THAT(ReadTemplate(Words({1, 1, 1})), IsEmpty());
    // Each 7 uses up one entry, and the huge count ends with the bytes.
    EXPECT_THAT(ReadTemplate(Words({1, 0, 0xFFFFFFFF, 7, 7, 7})), SizeIs(3)) << "of a kind that nobody knows";
}

}  // namespace
}  // namespace designer
