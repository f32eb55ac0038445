// Settings that operators keep under names: a list to load them from, and buttons that save and delete them. Commands
// of signs know them by the same names.
#pragma once

#include <QWidget>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class QComboBox;

namespace video {

struct PresetKind {
    int number;  // of the list; the buttons have the next two
    std::string_view saveText, deleteText;
    std::string_view saveTitle;
    std::string_view missingName, missingChoice;
    std::string_view deleteQuestion;  // before the name
    std::vector<std::string> (*names)();
    bool (*remove)(std::string_view name);
};

extern const PresetKind kPositions;
extern const PresetKind kColors;

class PresetBox : public QWidget {
public:
    using Access = std::function<bool(const std::string& name)>;
    PresetBox(const PresetKind& kind, Access save, Access load);

    void ClearChoice();

private:
    void List(std::string_view chosen);
    void Save();
    void Delete();

    const PresetKind& m_kind;
    const Access m_save;
    QComboBox* const m_list;
};

}  // namespace video
