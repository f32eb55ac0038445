// An open template: its fields, and what it is for.
#pragma once

#include <optional>
#include <string>

#include "apps/templates/field_list.h"
#include "platform/window/document.h"

namespace templates {

class CLxTplEdtDoc : public platform::Document {
public:
    bool Open(const std::string& path) override;
    bool Create(const std::string& path) override;
    bool Save(const std::string& path) override;
    std::string TitleOf(const std::string& path) const override;  // with the description

    FieldList& Fields() { return *m_fields; }
    const std::string& Description() const { return m_fields->File().GetTemplateDesc(); }
    void Describe(std::string description);

private:
    std::optional<FieldList> m_fields;
};

}  // namespace templates
