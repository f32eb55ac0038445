// A data interface: what the operator's console asks an outside source for, and offers to the operator. Each has a
// folder below "Stats Interface" in the data folder, with a definition and any number of selection lists. The sign
// service writes them as the source sends them, and people with any editor; here they are only read.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/data_profile.h"

// The definition, "Interface.ini":
//
//     [Configuration]  ComboBox1Label=Guest:  ComboBox2Label=Home:  ComboBoxField=Team  RequestCommand=801
//     [Formats]        Count=1  Format1=Player Team Number     a name and its parameters, parted by tabs or blanks
//     [FieldParams]    Count=1  Field1=Number,4,Number:,2      name, width of its edit box, label, most characters
class CLxFileInterface : public CLxFileDsplyCtrl {
public:
    // Reads the file at once. A name with a "\" is the path of the file itself.
    explicit CLxFileInterface(std::string_view interfaceName);
    void ReadInterfaceData();

    const std::string& GetComboBox1Label() const { return m_comboBox1Label; }
    const std::string& GetComboBox2Label() const { return m_comboBox2Label; }
    const std::string& GetComboBoxField() const { return m_comboBoxField; }
    int GetRequestCommand() const { return m_requestCommand; }

    // Formats count from 0; parameter 0 is the format's name, for which case does not matter.
    int GetNumFormats() const { return static_cast<int>(m_formats.size()); }
    int GetNumParams(int format) const;  // -1 without such a format
    std::string GetFormatParam(int format, int param) const;
    int GetFormatNumber(std::string_view name) const;  // -1 when there is none

    // By the field's name, for which case does not matter; an unknown field has the presets.
    int GetFieldEditWidth(std::string_view name) const { return GetField(name).editWidth; }
    int GetFieldMaxChars(std::string_view name) const { return GetField(name).maxChars; }
    std::string GetFieldLabel(std::string_view name) const { return GetField(name).label; }

private:
    struct Field {
        std::string name;
        int editWidth = 10;
        std::string label;
        int maxChars = 0;
    };
    static Field ParseField(std::string_view line);
    Field GetField(std::string_view name) const;

    std::string m_comboBox1Label;
    std::string m_comboBox2Label;
    std::string m_comboBoxField;
    int m_requestCommand = 0;
    std::vector<std::vector<std::string>> m_formats;
    std::vector<Field> m_fields;
};

using CSelection = std::vector<std::string>;  // at least one text for each field, in the order of the fields

// A selection list, "<list>.lci": a line of field names, then a line for each selection, all parted by tabs. Several
// tabs count as one.
class CLxFileInterfaceSel : public CLxFileDsplyCtrl {
public:
    static std::vector<std::string> GetListNames(std::string_view interfaceName);

    CLxFileInterfaceSel(std::string_view interfaceName, std::string_view listName);  // reads the file at once
    void ReadSelectionData();

    int GetNumFieldNames() const { return static_cast<int>(m_fieldNames.size()); }
    std::string GetFieldName(int index) const;
    int GetNumSelections() const { return static_cast<int>(m_selections.size()); }
    std::string GetSelectionField(int selection, int field) const;
    const CSelection* GetSelectionPtr(int index) const;  // null when there is none

private:
    std::vector<std::string> m_fieldNames;
    std::vector<CSelection> m_selections;
};
