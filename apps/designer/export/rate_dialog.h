// Asks for the pictures a second of a film, and how they are packed.
#pragma once

#include <string>

#include "apps/designer/export/film.h"
#include "platform/window/dialog.h"

namespace designer {

class CDlgExportRate : public platform::Dialog {
public:
    explicit CDlgExportRate(QWidget* parent);

    FilmKind Kind() const;

private:
    std::string m_rate = "120";
    platform::VideoPacking m_packing = platform::VideoPacking::None;
};

}  // namespace designer
