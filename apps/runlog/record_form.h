// The fields of a record, as a person fills them in.
#pragma once

#include <QWidget>
#include <optional>
#include <vector>

#include "apps/runlog/rtl_set.h"

namespace runlog {

class RecordForm : public QWidget {
public:
    explicit RecordForm(EditorKind kind);

    // The customers, signs and rate codes that can be chosen. What is chosen stays so. False when they can't be read:
    // then the lists have those of before.
    bool FillLists(platform::Database& database);

    void Show(const CLxRTLSet& records);

    // The one to begin with. Nobody renames files that have been played: they get their customers here.
    void FocusField(const CLxRTLSet& records);

    // What the person has changed since; nothing when something doesn't do, which a message has said unless `quiet`.
    // A value that no list offers stays until another one is chosen.
    std::optional<CLxRTLSet::Changes> Read(bool quiet = false) const;

private:
    QWidget* MakeField(const LogField& field);
    void ShowValue(const LogField& field, const platform::DbValue& value);
    platform::DbValue ReadValue(const LogField& field) const;
    bool Check(const LogField& field, bool quiet) const;

    const LogEditor& m_editor;
    std::vector<platform::DbValue> m_shown;
};

void TellIncomplete(const LogEditor& editor);

// "0.50", or as many decimals as it has, four at most.
std::string PriceText(double price);

}  // namespace runlog
