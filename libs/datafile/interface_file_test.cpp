#include "libs/datafile/interface_file.h"

#include <gmock/gmock.h>

#include "libs/datafile/data_folder_testing.h"

namespace {

using testing::ElementsAre;

class InterfaceFile : public DataFolderTest {
protected:
    InterfaceFile() {
        platform::MakeFolder("C:\\Data\\Stats Interface");
        platform::MakeFolder("C:\\Data\\Stats Interface\\Baseball");
    }
};

TEST_F(InterfaceFile, Definition) {
    Write("Stats Interface\\Baseball\\Interface.ini",
          "[Configuration]\nComboBox1Label=Away:\nRequestCommand=802\n"
          "[Formats]\nCount=3\nFormat1=Player\t Team  Number\nFormat3=team\n"
          "[FieldParams]\nCount=6\nField1=Team\nField2=Number,4,Number:  ,2,more\nField4=,,\n"
          "Field5=Shift,,Label\nField6=team,9\nField7=Beyond,7\n");
    for (const char* name : {"Baseball", "c:\\data\\stats interface\\BASEBALL\\interface.INI"}) {
        const CLxFileInterface file(name);
        EXPECT_EQ(file.GetComboBox1Label(), "Away:");
        EXPECT_EQ(file.GetComboBox2Label(), "Home:");
        EXPECT_EQ(file.GetRequestCommand(), 802);
        ASSERT_EQ(file.GetNumFormats(), 3);
        EXPECT_EQ(file.GetNumParams(0), 3);
        EXPECT_EQ(file.GetFormatParam(0, 2), "Number");
        EXPECT_EQ(file.GetFormatParam(0, 3), "");
        EXPECT_EQ(file.GetFormatParam(3, 0), "");
        EXPECT_EQ(file.GetNumParams(1), 0);
        EXPECT_EQ(file.GetNumParams(3), -1);
        EXPECT_EQ(file.GetFormatNumber("TEAM"), 2);
        EXPECT_EQ(file.GetFormatNumber(""), -1);
    }

    const CLxFileInterface file("Baseball");
    struct {
        const char* name;
        int editWidth;
        const char* label;
        int maxChars;
    } fields[] = {{"TEAM", 10, "", 0}, {"number", 4, "Number:", 2}, {"Shift", 0, "", 0}, {"Beyond", 10, "", 0}};
    for (auto& field : fields) {
        EXPECT_EQ(file.GetFieldEditWidth(field.name), field.editWidth) << field.name;
        EXPECT_EQ(file.GetFieldLabel(field.name), field.label) << field.name;
        EXPECT_EQ(file.GetFieldMaxChars(field.name), field.maxChars) << field.name;
    }
}

TEST_F(InterfaceFile, CountsAreNotTrusted) {
    Write("Stats Interface\\Baseball\\Interface.ini", "[Formats]\nCount=2000000000\n[FieldParams]\nCount=-1\n");
    EXPECT_EQ(CLxFileInterface("Baseball").GetNumFormats(), 10'000);

    const CLxFileInterface missing("..");
    EXPECT_EQ(missing.GetComboBox1Label(), "Guest:");
    EXPECT_EQ(missing.GetRequestCommand(), 801);
    EXPECT_EQ(missing.GetNumFormats(), 0);
}

TEST_F(InterfaceFile, SelectionLists) {
    Write("Stats Interface\\Baseball\\Lions.lci",
          "Name\tNumber\tTeam\r\nAnn Lee\t7\tLions\r\n\r\nBo\t\t8\nCy\t9\tLions\tmore");
    const CLxFileInterfaceSel list("Baseball", "Lions");
    EXPECT_EQ(list.GetNumFieldNames(), 3);
    EXPECT_EQ(list.GetFieldName(1), "Number");
    EXPECT_EQ(list.GetFieldName(3), "");
    ASSERT_EQ(list.GetNumSelections(), 4);
    EXPECT_THAT(*list.GetSelectionPtr(0), ElementsAre("Ann Lee", "7", "Lions"));
    EXPECT_THAT(*list.GetSelectionPtr(1), ElementsAre("", "", ""));
    EXPECT_THAT(*list.GetSelectionPtr(2), ElementsAre("Bo", "8", ""));
    EXPECT_THAT(*list.GetSelectionPtr(3), ElementsAre("Cy", "9", "Lions", "more"));
    EXPECT_EQ(list.GetSelectionPtr(4), nullptr);
    EXPECT_EQ(list.GetSelectionField(3, 3), "more");
    EXPECT_EQ(list.GetSelectionField(-1, 0), "");
    EXPECT_EQ(CLxFileInterfaceSel("Baseball", "..\\Baseball\\Lions").GetNumFieldNames(), 0);

    Write("Stats Interface\\Baseball\\Bears.LCI", "Name");
    Write("Stats Interface\\Baseball\\Interface.ini", "");
    EXPECT_THAT(CLxFileInterfaceSel::GetListNames("Baseball"), ElementsAre("Bears", "Lions"));
    EXPECT_THAT(CLxFileInterfaceSel::GetListNames(""), ElementsAre());
}

TEST_F(InterfaceFile, AccentsComeFromAnyEditor) {
    Write("Stats Interface\\Baseball\\Interface.ini", "\uFEFF[Configuration]\nComboBox1Label=G\u00E4ste:\n");
    Write("Stats Interface\\Baseball\\Lions.lci", "\uFEFFName\nBj\u00F6rn\n");
    EXPECT_EQ(CLxFileInterface("Baseball").GetComboBox1Label(), "G\xE4ste:");
    const CLxFileInterfaceSel list("Baseball", "Lions");
    EXPECT_EQ(list.GetFieldName(0), "Name");
    EXPECT_EQ(list.GetSelectionField(0, 0), "Bj\xF6rn");
}

}  // namespace
