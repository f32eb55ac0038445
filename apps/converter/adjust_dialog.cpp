#include "apps/converter/adjust_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>

#include "apps/converter/engine/source_files.h"
#include "apps/converter/question_dialogs.h"
#include "libs/commondlg/files/file_place.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/datafile/registry_key.h"
#include "libs/import/import_sets.h"
#include "platform/window/command_button.h"
#include "platform/window/posted_calls.h"
#include "platform/window/standard_commands.h"

namespace converter {

using namespace platform;

CAdjustDialog::CAdjustDialog(QWidget* parent, CaptureChoice& choice, ConvertSettings& settings)
    : CLxCmnDialog(135, "Adjust", parent),
      m_choice(choice),
      m_settings(settings),
      m_formerChoice(choice.Settings()),
      m_formerSettings(settings),
      m_source(new QWidget),
      m_view(new SourceView(choice)) {
    CLxRegistryKey key;
    if (key.OpenRegistryKey(Hive::User, ImportSetsKey())) {
        key.GetRegistryDword("AutoSave", m_savesSettings);
        key.GetRegistryString("WAV_Path", m_settings.wavFolder);
    }
    AddCommands();
    SetContents(MakeContents());
    LeaveEnterToPanes(*this);
    QMenuBar* menus = MakeCaptureMenus(m_commands);
    m_commands.AddTo(*menus->addMenu(ToQt("Options")), {kSaveAudio, kStillImages});
    m_commands.AddTo(*menus->addMenu(ToQt("Window")), {kSourceWindow});
    layout()->setMenuBar(menus);
    resize(1000, 640);
    RememberPlace(Restore::PlaceAndSize);
}

void CAdjustDialog::AddCommands() {
    AddCaptureCommands(m_commands, m_choice, *this);
    m_commands.Handle(
        kAutoSaveImageSettings, [this] { m_savesSettings = !m_savesSettings; },
        CheckedIf([this] { return m_savesSettings; }));
    m_view->AddZoom(m_commands);
    m_commands.Add({
        {kSaveAudio, "Save AVI Audio...", "", "", [this] { CSaveAudioDialog(this, m_settings).exec(); },
         CheckedIf([this] { return m_settings.savesAudio; })},
        {kStillImages, "Still Images...", "", "", [this] { StillImages(); },
         CheckedIf([this] { return m_settings.joinsStills; })},
        {kSourceWindow, "Source Window", "", "", [this] { m_source->setVisible(m_source->isHidden()); },
         CheckedIf([this] { return !m_source->isHidden(); })},
    });
}

QLayout* CAdjustDialog::MakeContents() {
    auto* zoomOut = MakeToolButton(m_commands, platform::kZoomOut);
    auto* zoomIn = MakeToolButton(m_commands, platform::kZoomIn);
    SetNumber(*zoomOut, kZoomOut);
    SetNumber(*zoomIn, kZoomIn);
    auto* source = Column({Row({{Make<QLabel>(kSource), 1}, zoomOut, zoomIn}), {m_view, 1}});
    source->setContentsMargins(0, 0, 0, 0);
    m_source->setLayout(source);
    return Row({{Column({{m_source, 3}, {new FramePreview(m_choice), 2}}), 1}, new CapturePanel(m_choice)});
}

void CAdjustDialog::ShowName(std::string_view name) {
    Control<QLabel>(kSource)->setText(ToQt(name));
    if (!m_settings.joinsStills && GetFileKind(name) == FileKind::Picture) m_settings.stillName = SequenceName(name);
}

void CAdjustDialog::StillImages() {
    ConvertSettings edited = m_settings;
    edited.stillName = StillSequenceName(edited.stillName);
    if (CStillImagesDialog(this, edited).exec() != Accepted) return;
    edited.stillName = WithoutEndBlanks(edited.stillName);
    m_settings = edited;
}

void CAdjustDialog::Begin() {
    if (!std::exchange(m_hasBegun, true) && m_savesSettings) Post{this}([this] { m_commands.Run(kLoadImageSettings); });
}

void CAdjustDialog::accept() {
    CLxRegistryKey key;
    if (key.CreateRegistryKey(Hive::User, ImportSetsKey())) {
        key.SetRegistryDword("AutoSave", m_savesSettings);
        key.SetRegistryString("WAV_Path", m_settings.wavFolder);
    }
    if (m_savesSettings) m_commands.Run(kSaveImageSettings);
    CLxCmnDialog::accept();
}

void CAdjustDialog::reject() {
    m_choice.Set(m_formerChoice);
    m_settings = m_formerSettings;
    CLxCmnDialog::reject();
}

}  // namespace converter
