// A tree that tells what an open schedule will do: the moments at which something else is due, and below each what.
#pragma once

#include <QTreeWidget>
#include <optional>

#include "apps/schedule/schedule_doc.h"
#include "apps/schedule/surroundings.h"
#include "apps/schedule/verification.h"
#include "platform/window/document.h"
#include "platform/window/printing.h"

namespace schedule {

class CLxSchedVerTreeView : public QTreeWidget, public platform::View {
public:
    static constexpr int kNumber = 2;

    CLxSchedVerTreeView(CLxSchedDoc& document, Surroundings& surroundings, const VerificationPlan& plan);

    platform::Printout Pages() const;

    QSize sizeHint() const override;

protected:
    void Update(const View* sender, intptr_t hint) override;

    void contextMenuEvent(QContextMenuEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;

private:
    void Verify();
    void ShowDue(QTreeWidgetItem& moment);
    void FollowEvent();
    std::string SelectedSequence() const;

    CLxSchedDoc& m_document;
    Surroundings& m_surroundings;
    VerificationPlan m_plan;
    std::optional<Verification> m_verification;
    bool m_isOutdated = false;
};

}  // namespace schedule
