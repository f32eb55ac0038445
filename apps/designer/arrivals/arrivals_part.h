// The commands that bring frames from elsewhere: out of texts, templates, other sequences and this one.
#pragma once

#include <memory>
#include <span>

#include "apps/designer/command_rows.h"
#include "apps/designer/fetch/fetch_source.h"
#include "apps/designer/view/view_part.h"

namespace designer {

enum ArrivalsCommand {
    kImportText = 33035,
    kImportTemplate = 33097,
    kImportOlderSequence = 33063,
    kFetchFromOther = 6205,
    kFetchFromThis = 6206,
    kCombineFromOther = 33023,
    kCombineFromThis = 6202,
};

class ArrivalsPart : public ViewPart {
public:
    explicit ArrivalsPart(CLxeditView& view);

    static std::span<const CommandRow> Rows();

private:
    void ImportText();
    void ImportTemplate();
    void ImportOlderSequence();
    void FetchFromOther();
    void FetchFromThis();
    void Fetch(const std::string& path);  // nothing for an empty one
    void Fetch(FetchSource source);
    void CombineFromOther() { Combine({}); }
    void CombineFromThis();
    void Combine(std::shared_ptr<CLxSequenceFile> snapshot);
};

}  // namespace designer
