/*
 * Checks FieldList on a template that the tests fill, then the conversions around it: rows as
 * text, field files and template names. The fixture's list starts empty, and its tests fill it
 * with Add. Shown joins one column into a string, so that a single comparison covers both the
 * contents and the order of the rows.
 */
#include "apps/templates/field_list.h"

#include <gmock/gmock.h>

#include "apps/templates/field_texts.h"
#include "libs/datafile/data_folder_testing.h"

namespace templates {
namespace {

using testing::ElementsAre;
using Step = FieldList::Step;

class FieldListTest : public DataFolderTest {
protected:
    // Step::None, so that filling the list leaves nothing to undo.
    void Add(std::initializer_list<Field> fields) { m_fields.Insert(m_fields.Count(), fields, Step::None); }
    std::string Shown(int column = kName) {
        std::string texts;
        for (int row = 0; row < m_fields.Count(); ++row) texts += m_fields.Text(row, column) + " ";
        return texts;
    }

    FieldList m_fields{CLxFileInputTemplate("New.itf")};
};

TEST_F(FieldListTest, ShowsFieldsInAnotherOrderThanTheFile) {
    Add({{"beta", "", 5, "N"}, {"Alpha", "", 10, "L"}, {"gamma", "", 3, "R"}});
    EXPECT_EQ(Shown(kItem), "1 6 16 ");
    m_fields.SortBy(kPlace);
    EXPECT_EQ(Shown(), "gamma Alpha beta ");
    // Former rows: Alpha stood in row 1, beta in 2, gamma in 0.
    EXPECT_THAT(m_fields.SortBy(kName), ElementsAre(1, 2, 0));
    EXPECT_EQ(Shown(), "Alpha beta gamma ");
    EXPECT_FALSE(m_fields.IsInFileOrder());
    // A sort by length is refused, so order and direction stay as they were.
    m_fields.SortBy(kLength);
    EXPECT_EQ(Shown(kPlace), "2 1 3 ");

    m_fields.StepLength({0}, 5);
    m_fields.Insert(3, {{"Aleph", "", 1, "N"}}, Step::Add);
    // Aleph sorts before Alpha but stays last, since adding does not sort again.
    EXPECT_EQ(Shown(), "Alpha beta gamma Aleph ");
    // Alpha is 15 long now, so gamma begins at 1 + 5 + 15 = 21 and Aleph at 24.
    EXPECT_EQ(Shown(kItem), "6 1 21 24 ");
    EXPECT_EQ(m_fields.File().GetFieldLength(1), 15);
    EXPECT_EQ(m_fields.Undo(), 2);
    EXPECT_EQ(Shown(), "beta Alpha gamma ");
    EXPECT_TRUE(m_fields.IsInFileOrder());
}

TEST_F(FieldListTest, LengthsGoRound) {
    Add({{"a", "", 1, "N"}, {"b", "", kLongest, "N"}});
    m_fields.StepLength({0}, -1);
    m_fields.StepLength({1}, 1);
    EXPECT_EQ(Shown(kLength), "99999 1 ");
}

TEST_F(FieldListTest, WhatWasRemovedComesBackToItsPlaces) {
    Add({{"a", "x", 1, "N"}, {"b", "", 2, "L"}, {"c", "", 3, "C"}, {"d", "y|z", 4, "R"}});
    m_fields.Remove({1, 3}, Step::Cut);
    EXPECT_EQ(Shown(), "a c ");
    m_fields.SetCells({1}, kName, "changed");
    EXPECT_EQ(m_fields.Undo(), 1);
    EXPECT_EQ(Shown(), "a b changed d ");
    // An empty sample shows as a space and Shown adds another behind each text, which makes five
    // after x.
    EXPECT_EQ(Shown(kSampleText), "x     y|z ");
    EXPECT_EQ(m_fields.LastStep(), Step::None);
}

TEST_F(FieldListTest, FieldsTravelAsText) {
    Add({{"Home|Away", "", 20, "L"}, {"Score", "12", 3, "R"}});
    const std::string text = RowText(m_fields, {0, 1});
    // The literal is split because the A of Away would count as a digit of the hex escape.
    EXPECT_EQ(text,
              " 1|Home\xA6"
              "Away|20|L|1| |\r\n 2|Score|3|R|21|12|\r\n");
    EXPECT_EQ(TableText(m_fields, {1}),
              "\t   2\tScore                                             \t   3\t  R\t   21\r\n");

    // What others may have written.
    const std::vector<Field> read = ReadRows(text + "3|a\nb|-7|x|| |\r\n4|cut|5|L");
    // The fourth row has only four of its six cells and is left out.
    ASSERT_EQ(read.size(), 3u);
    EXPECT_EQ(read[0].name,
              "Home\xA6"
              "Away");
    EXPECT_EQ(read[0].sampleText, "");
    EXPECT_EQ(read[1].sampleText, "12");
    EXPECT_EQ(read[2].name, "a b");
    EXPECT_EQ(read[2].length, 0);
    EXPECT_EQ(read[2].just, "N");
    EXPECT_TRUE(ReadRows("any text").empty());
}

TEST(FieldFile, HoldsFieldsUpToOneWithoutAName) {
    std::string bytes(143, '\1');
    const auto add = [&](std::string name, char length, char just) {
        // 41 + 1 + 3 + 1 + 21 = 67 bytes, with the justification at 45.
        name.resize(41);
        bytes += name + length + std::string("\1\0\0", 3) + just + std::string(21, '\0');
    };
    add("Team", 4, 'C');
    add(std::string(41, 'x'), 2, '?');
    const size_t both = bytes.size();
    add("", 9, 'L');
    add("Behind", 9, 'L');

    const std::vector<Field> fields = ReadFieldFile(bytes);
    ASSERT_EQ(fields.size(), 2u);
    EXPECT_EQ(fields[0].name, "Team");
    // The second byte of the length is the high one: 4 + 1 * 256.
    EXPECT_EQ(fields[0].length, 260);
    EXPECT_EQ(fields[0].just, "C");
    EXPECT_EQ(fields[1].name.size(), 41u);
    EXPECT_EQ(fields[1].just, "N");
    EXPECT_EQ(ReadFieldFile(bytes.substr(0, both)).size(), 2u) << "ends with the last one";
    // 27 bytes of the second record remain, too few to reach its justification.
    EXPECT_EQ(ReadFieldFile(bytes.substr(0, both - 40)).size(), 1u) << "ends within it";
    EXPECT_TRUE(ReadFieldFile("").empty());
}

TEST(TemplatePath, EndsInItf) {
    // A dot in a folder's name begins no extension, and .ITF keeps its capitals.
    const std::pair<const char*, const char*> cases[] = {
        {"abc", "abc.itf"},
        {"C:\\Old.2024\\abc", "C:\\Old.2024\\abc.itf"},
        {"C:\\abc.txt", "C:\\abc.itf"},
        {"C:\\Scores.2024.ITF", "C:\\Scores.2024.ITF"},
        {".itf", ""},
        {"C:\\Data\\.itf", ""},
        {"", ""},
    };
    for (const auto& [path, expected] : cases) EXPECT_EQ(TemplatePath(path), expected) << path;
}

}  // namespace
}  // namespace templates
