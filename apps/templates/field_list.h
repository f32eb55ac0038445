// The fields of an open template in the order in which they are shown, and what can be done to them. Rows count from 0.
// Unless fields stand in the order of the file, they can only be changed, and added at its end.
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "libs/datafile/input_template.h"

namespace templates {

using Field = CLxFileInputTemplate::Field;

enum FieldColumn { kPlace, kName, kLength, kJustification, kItem, kSampleText, kColumns };

inline constexpr int kLongest = 99999;  // characters of a field
inline constexpr size_t kLongestText = 100;

class FieldList {
public:
    explicit FieldList(CLxFileInputTemplate file);

    CLxFileInputTemplate& File() { return m_file; }
    const CLxFileInputTemplate& File() const { return m_file; }

    int Count() const { return m_file.GetNumFields(); }
    const Field& operator[](int row) const { return m_file.GetField(m_order[static_cast<size_t>(row)]); }
    int NumberOf(int row) const { return m_order[static_cast<size_t>(row)] + 1; }  // in the file
    std::string Text(int row, int column) const;

    // By numbers or names: other columns change nothing. Each call turns the order, whichever column it was by. Gives
    // the former rows.
    std::vector<int> SortBy(int column);
    int SortedBy() const { return m_sortedBy; }
    bool IsDescending() const { return m_isDescending; }
    bool IsInFileOrder() const { return m_sortedBy == kPlace && !m_isDescending; }

    void Change(int row, Field field);
    // A cell of several fields, as a person enters it.
    void SetCells(const std::vector<int>& rows, int column, const std::string& text);
    void StepLength(const std::vector<int>& rows, int by);  // round from the longest to 1

    // What can be taken back, once.
    enum class Step { None, Delete, Cut, Add, Paste };
    Step LastStep() const { return m_step; }
    void ForgetStep() { m_step = Step::None; }

    void Insert(int before, std::vector<Field> fields, Step step);
    void Remove(const std::vector<int>& rows, Step step);
    int Undo();  // gives the first row that came back, or the one above those that went

private:
    void ShowInFileOrder();

    CLxFileInputTemplate m_file;
    std::vector<int> m_order;  // the fields' places in the file
    int m_sortedBy = kPlace;
    bool m_isDescending = false;

    Step m_step = Step::None;
    std::vector<std::pair<int, Field>> m_removed;  // with their places
    int m_firstAdded = 0, m_added = 0;
};

}  // namespace templates
