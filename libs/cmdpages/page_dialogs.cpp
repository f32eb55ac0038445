/*
 * Opens the dialog that belongs to a page and puts the result into the page. OpenDialogOf picks
 * the dialog by the type of the page: one for a sign, one for a file, or a form with further
 * options. The first two hand over a choice only when there is one, while the form works on the
 * options themselves and restores them unless it is accepted.
 */
#include "libs/cmdpages/page_dialogs.h"

#include "libs/cmdpages/data_pages.h"
#include "libs/cmdpages/field_form.h"
#include "libs/cmdpages/sign_pages.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/signs/select_sign_dialog.h"
#include "platform/window/prompts.h"

namespace {

constexpr int kAdvancedOptions = 210;

// Before the signs of this computer stands the one that plays the frame, wherever that will be.
class SelectFrameSign : public CLxCmnDlgSelectSign {
public:
    explicit SelectFrameSign(QWidget* parent) : CLxCmnDlgSelectSign(parent, true, false) {}

protected:
    std::vector<TreeLevel> Levels() const override {
        std::vector<TreeLevel> levels = CLxCmnDlgSelectSign::Levels();
        // Wraps the reader of the second level, so the base must supply at least two. The old
        // reader is copied into the new one before it is replaced; calling levels[1].read from
        // inside would call itself.
        levels[1].read = [read = levels[1].read](const platform::Listener& tree, const TreeWay& above,
                                                 const ShowBranches& show) {
            read(tree, above, [show](FoundBranches signs) {
                // The branches may be missing, and then there is nothing to insert into, but show
                // is still called.
                if (signs) signs->insert(signs->begin(), {kOwnSign, "THIS   (the sign that plays the frame)"});
                show(std::move(signs));
            });
        };
        return levels;
    }
};

void SelectSign(CLxCmnPPCmdSign& page, QWidget* parent) {
    // Takes the dialog by reference to its base, so that SelectFrameSign keeps its own Levels and
    // both kinds share these steps.
    const auto ask = [&page](CLxCmnDlgSelectSign&& dialog) {
        dialog.m_strService = page.Service();
        dialog.m_strSign = page.Sign();
        if (dialog.exec() == QDialog::Accepted) page.Choose(dialog.m_strService, dialog.m_strSign);
    };
    page.m_bAskService ? ask(CLxCmnDlgSelectSign(parent, true)) : ask(SelectFrameSign(parent));
}

// A configuration of the video link lies anywhere.
std::string AskForConfiguration(const std::string& path, QWidget* parent) {
    const platform::FileQuestion question = {
        .title = "Select Path",
        .path = path,
        .extension = "RXC",
        .filters = {{"Ravex Config Files", "*.rxc"}},
    };
    return platform::AskForFile(question, parent).value_or("");
}

std::string AskForDataFile(const CLxCmnPPCmdPath& page, const std::optional<SignSetup>& sign, QWidget* parent) {
    CLxCmnDlgFileSel dialog(parent);
    dialog.SetMode(LX_FILE_OPEN);
    dialog.SetType(page.m_type);
    dialog.SetPath(page.Path());
    // The file dialog is narrowed to the sign's size and colours only when the page asks for that
    // and the draft knows the sign.
    if (page.AsksForSetup() && sign) {
        dialog.SetShowSignDirOnly(true);
        dialog.SetSignParams(static_cast<uint32_t>(sign->rows), static_cast<uint32_t>(sign->columns), sign->color,
                             sign->pixelTech);
    }
    return dialog.DoFileSelection();
}

void SelectPath(CLxCmnPPCmdPath& page, const CommandDraft& draft, QWidget* parent) {
    std::string path = page.m_type == LX_FILE_NONE ? AskForConfiguration(page.Path(), parent)
                                                   : AskForDataFile(page, draft.Setup(), parent);
    // An empty path means that nothing was chosen, and the page keeps the one it has.
    if (!path.empty()) page.Choose(std::move(path));
}

void SetOptions(CLxCmnPPDlgCmdAdv& options, QWidget* parent) {
    // Copied before Changed and the form touch the fields, since both write straight into them.
    const std::deque<Field> before = options.Fields();
    options.Changed();
    platform::Dialog dialog(kAdvancedOptions, options.m_strTitle, parent);
    auto* form = new FieldForm(options, {});
    dialog.SetContents(platform::Column({form}));
    dialog.Check([&] { return form->Save([&] { return options.Check(); }); });
    // Assigns to the fields that are there instead of replacing the deque, so references to them
    // stay valid. Their number must not change while the dialog is open.
    if (dialog.exec() != QDialog::Accepted) std::ranges::copy(before, options.Fields().begin());
}

}  // namespace

void OpenDialogOf(CLxCmnPPCmdWizard& page, const CommandDraft& draft, QWidget* parent) {
    if (auto* sign = dynamic_cast<CLxCmnPPCmdSign*>(&page)) return SelectSign(*sign, parent);
    if (auto* path = dynamic_cast<CLxCmnPPCmdPath*>(&page)) return SelectPath(*path, draft, parent);
    // Any other page must be a PageWithOptions; the cast to a reference throws std::bad_cast if it
    // is not.
    SetOptions(dynamic_cast<PageWithOptions&>(page).Options(), parent);
}
