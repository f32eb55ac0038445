// The commands that make frames of pictures: of files, scanners and cameras.
#pragma once

#include <functional>
#include <span>

#include "apps/designer/command_rows.h"
#include "apps/designer/view/view_part.h"

namespace designer {

class CDlgImportControl;

enum ImportCommand {
    kImportImage = 6104,
    kSelectScanner = 6100,
    kScan = 6101,
    kVideoImageReader = 6102,
};

class ImportPart : public ViewPart {
public:
    explicit ImportPart(CLxeditView& view);

    static std::span<const CommandRow> Rows();

private:
    void ImportImage();
    void ImportScan();
    void ImportVideo();
    void Import(const std::function<bool(CDlgImportControl&)>& open);
};

}  // namespace designer
