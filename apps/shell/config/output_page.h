// One output of a sign's card: how large its part of the sign is, and into which pieces it is cut.
#pragma once

#include "apps/shell/config/sign_draft.h"
#include "platform/window/pages.h"

namespace shell {

class OutputPage : public platform::Page {
public:
    enum { kName = 1001, kRows, kColumns, kRowList, kColumnList, kSectionList, kAutoSet, kClear };
    enum { kSectionSize = 1001, kRowSize, kColumnSize };  // of the dialog for the sizes of pieces

    OutputPage(SignDraft& sign, int output);  // counted from 0

    void Enter() override;
    void ShowData() override;
    bool SaveData() override;
    void Accept() override;

private:
    struct Lists {
        std::string rows, columns, sections;
    };
    Lists ListsOf(const SignOutputSettings& pieces) const;
    void AutoSetValues();
    void ClearValues();

    SignDraft& m_sign;
    int m_index;
    OutputDraft& m_output;
    Lists m_lists;
};

}  // namespace shell
