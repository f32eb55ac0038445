// How a sequence leaves the suite: as a film, as pictures, or for the older generation of signs.
#pragma once

#include <span>

#include "apps/designer/command_rows.h"
#include "apps/designer/view/view_part.h"

class ServiceData;

namespace designer {

enum ExportCommand {
    kExportAvi = 33059,
    kExportStillImages = 33088,
    kExportOlder = 6103,
};

class ExportPart : public ViewPart {
public:
    explicit ExportPart(CLxeditView& view);

    static std::span<const CommandRow> Rows();

private:
    ServiceData& LiveData();
    void ExportFilm();
    void ExportStillImages();
    void ExportOlder();
};

}  // namespace designer
