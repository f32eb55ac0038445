// What the fields of a data frame show, where and how. Each change goes to all fields that are selected in the window.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <utility>

#include "apps/designer/fields/field_values.h"
#include "apps/designer/properties/frame_page.h"
#include "apps/designer/view/fields_part.h"
#include "platform/window/key_filter.h"

class QFormLayout;

namespace designer {

class CLxPPDataFldParams : public FramePage {
public:
    CLxPPDataFldParams(CLxeditView& view, CLxDataFrame& frame);

    void Enter() override;
    bool Leave() override;
    void Cancel() override { m_editing.reset(); }
    bool HasChanges() const override { return m_hasChanges; }

private:
    void ConnectValues();
    void ConnectTexts();
    void ConnectTools();

    void SelectField(int field);
    bool TakeKey(const QKeyEvent& key);

    void ShowField();
    void ShowPlace(const tag_LX_DATA_FLD& field);
    void ShowValues(const tag_LX_DATA_FLD& field);
    void ShowTexts(const tag_LX_DATA_FLD& field);
    void ShowNumber(int control, int value);
    void ShowFonts();
    void ShowFieldNames(int input);
    void ShowMixed(int control, bool isMixed);

    // Whether the selected fields do.
    template <class ValueOf>
    bool Differs(ValueOf valueOf) const;
    bool Differs(FieldValue value) const;

    void ForSelected(const std::function<void(int field, tag_LX_DATA_FLD& record)>& change);
    void FieldsChanged();
    void Set(FieldValue value, int to);
    void ChooseKind(uint32_t kind);
    void SetFieldName();
    void SetSampleText();
    void ChooseColor();
    void Insert();
    void Delete();
    void Duplicate();

    int Current() const { return m_fields.Selection().Current(); }
    tag_LX_DATA_FLD& Record(int field) const { return m_frame.DataHdr()->fields[field]; }
    const CLxFileInputTemplate& TemplateOf(int input);

    CLxDataFrame& m_frame;
    FieldsPart& m_fields;
    std::shared_ptr<void> m_editing;  // while the page is in front
    QFormLayout* m_contents;
    std::map<std::pair<int, uint32_t>, tag_LX_DATA_FLD> m_formerKinds;  // of fields, while they are selected
    uint32_t m_kind = UINT32_MAX;                                       // whose values there are to choose
    std::map<int, CLxFileInputTemplate> m_templates;  // by input, as read since the page came to the front
    int m_input = -1;                                 // whose names there are to choose
    std::set<int> m_mixed;                            // controls that are shown so
    bool m_hasChanges = false;
    platform::KeyFilter m_keys;
};

}  // namespace designer
