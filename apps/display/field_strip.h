// What the operator types for a script that asks for data: a box for each value that is missing.
#pragma once

#include <QHBoxLayout>
#include <QLineEdit>
#include <QScrollArea>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "libs/datafile/interface_file.h"

namespace display {

// "(Number)" may stay empty; its name is "Number".
bool IsOptionalField(std::string_view field);
std::string NameOfField(std::string_view field);
bool AllRequiredFieldsFilled(const std::vector<std::string>& fields, const std::vector<std::string>& values);

// They get narrower where there are many, and then the one in focus is scrolled to: the window keeps its width.
class CLxDsplyFieldCtrl : public QScrollArea {
public:
    static constexpr int kNumber = 1082, kFirstEdit = 27000;

    explicit CLxDsplyFieldCtrl(std::function<void()> changed);

    // A box for each empty value, as wide and with as many characters as the interface says.
    void CreateFields(const CLxFileInterface& interface, const std::vector<std::string>& fields,
                      const std::vector<std::string>& values);
    void Clear();
    bool HasFields() const { return !m_edits.empty(); }
    bool HasFocus() const;

    // `find` gives the text for a field, or nothing. It is taken whole, however few characters may be typed.
    void Fill(const std::function<std::optional<std::string>(const std::string& field)>& find);

    bool AllRequiredFilled() const;
    void CollectValues(std::vector<std::string>& values) const;  // into the empty ones

protected:
    bool focusNextPrevChild(bool next) override;  // in a circle

private:
    std::string TextOf(size_t field) const;
    void GoTo(size_t field);  // the first one follows the last

    const std::function<void()> m_changed;
    QHBoxLayout* m_row;
    std::vector<std::string> m_names;
    std::vector<QLineEdit*> m_edits;
};

}  // namespace display
