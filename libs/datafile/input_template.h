// The layout of a line of real-time data: named fields of fixed widths, one after another. A file in the data folder,
// usually "<name>.itf".
//
//     [TEMPLATE]  DESCRIPTION=Scoreboard  NUMFIELDS=2
//     [FIELD1]    NAME=Team   LENGTH=20  JUSTIFY=L  SAMPLE_TEXT=Lions
//     [FIELD2]    NAME=Score  LENGTH=3   JUSTIFY=R  SAMPLE_TEXT=12
#pragma once

#include <cstdint>
#include <vector>

#include "libs/datafile/data_profile.h"
#include "libs/datafile/item_list.h"

class CLxFileInputTemplate : public CLxFileDsplyCtrl {
public:
    struct Field {
        std::string name;
        std::string sampleText;
        int length = 0;
        std::string just = "L";
    };

    // Reads the file at once. A name with a "\" is the path of the file itself.
    explicit CLxFileInputTemplate(std::string_view name);
    void ReadTemplateData();
    platform::Error WriteTemplateData();  // the file holds nothing else afterwards; 87 for texts with a line end
    void SetPathName(std::string path) { m_path = std::move(path); }

    const std::string& GetTemplateDesc() const { return m_description; }
    void SetTemplateDesc(std::string description) { m_description = std::move(description); }

    // Fields count from 0. A field is added before the one at `index`, or at the end with -1; an index beyond the end
    // adds fields without a name up to it. Gives the index of the field.
    int AddField(std::string_view name, int index);
    bool DeleteField(int n) { return RemoveItem(m_fields, n); }
    int GetNumFields() const { return static_cast<int>(m_fields.size()); }
    const Field& GetField(int n) const;  // of length -1 without such a field
    bool SetField(int n, Field field);
    int GetFieldIndex(std::string_view name) const;  // -1 when there is none
    int FindDuplicateFieldName(int n) const;         // the first other field of that name, or -1

    // "R" and "C" put a text at the right or in the centre of its field, everything else at the left.
    const std::string& GetFieldName(int n) const { return GetField(n).name; }
    int GetFieldLength(int n) const { return GetField(n).length; }  // -1 without such a field
    const std::string& GetFieldJust(int n) const { return GetField(n).just; }
    const std::string& GetFieldSampleText(int n) const { return GetField(n).sampleText; }
    bool SetFieldName(int n, std::string_view name) { return SetInItem(m_fields, n, &Field::name, name); }
    bool SetFieldLength(int n, int length) { return SetInItem(m_fields, n, &Field::length, length); }
    bool SetFieldJust(int n, std::string_view just) { return SetInItem(m_fields, n, &Field::just, just); }
    bool SetFieldSampleText(int n, std::string_view text) { return SetInItem(m_fields, n, &Field::sampleText, text); }

    int GetTotalLength() const;
    // Where in the line a text of that length begins when it stands in the field, from 1; 0 without such a field. A
    // length below 1 gives the field's own beginning.
    int GetFieldItemNumber(int n, int textLength) const;

private:
    template <class Values>
    static void ListField(Values& values, Field& field);
    int64_t LengthBefore(int n) const;

    std::string m_description;
    std::vector<Field> m_fields;
};
