/*
 * Edits the video port of one sign and its four gammas. The constructor reads the settings, keeps
 * a copy in m_former and binds the controls to m_settings. Accept reads them once more and settles
 * the three versions before it writes, because the registry may have changed while the page was
 * open.
 */
#include "apps/shell/config/video_link_page.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <numeric>
#include <utility>

#include "apps/shell/config/config_page.h"
#include "apps/shell/config/ports.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

using namespace platform;

namespace {

// The choices run from 1.0 to 3.4, as 10 + 25 - 1 is 34.
constexpr uint32_t kLeastGamma = 10, kGammas = 25;  // in tenths

}  // namespace

VideoLinkPage::VideoLinkPage(std::string sign) : Page(125), m_sign(std::move(sign)) {
    // Set before the read, so these stand where the read fills in nothing.
    m_settings.gammas = {24, 25, 27, 28};
    CLxRegistry::GetSignRavexConfig(m_sign, m_settings);
    // Must be copied before the controls change m_settings, or Accept could not tell what was
    // edited.
    m_former = m_settings;

    auto* ports = Make<QComboBox>(kPort);
    ports->addItem({});
    for (const std::string& port : PortsFor(m_settings.videoLinkPort)) ports->addItem(ToQt(port));
    std::vector<uint32_t> gammas(kGammas);
    std::iota(gammas.begin(), gammas.end(), kLeastGamma);
    const auto makeGamma = [&](int index) {
        auto* choice = Make<QComboBox>(kFirstGamma + index);
        for (uint32_t gamma : gammas) choice->addItem(ToQt(Format("%u.%u", gamma / 10, gamma % 10)));
        return choice;
    };
    SetContents(Column({Form({{"Sign Name:", Make<QLabel>(kName, m_sign)},
                              {"&Ravex Port: ", ports},
                              {"", Make<QCheckBox>(kChangesGamma, "&Enable Dimming Controlled Gamma")},
                              {"&Sunny:", makeGamma(0)},
                              {"&Cloudy:", makeGamma(1)},
                              {"&Dusk/Dawn:", makeGamma(2)},
                              {"&Night:", makeGamma(3)}}),
                        Stretch()}));
    Bind(kPort, m_settings.videoLinkPort);
    Bind(kChangesGamma, m_settings.dimmingChangesGamma);
    // The vector turns rows into values: row 14 stands for 24, shown as "2.4".
    for (int i = 0; i < 4; ++i) BindRows(kFirstGamma + i, m_settings.gammas[i], gammas);
    EnableWith(kChangesGamma, {kFirstGamma, kFirstGamma + 1, kFirstGamma + 2, kLastGamma});
    // Row 0 is the empty entry, for no port.
    const auto enable = [=, this] { Control<QWidget>(kChangesGamma)->setEnabled(ports->currentIndex() > 0); };
    connect(ports, &QComboBox::currentIndexChanged, this, enable);
    // The signal comes with later changes alone, so the first state is set by hand.
    enable();
}

void VideoLinkPage::Accept() {
    VideoLinkSettings now = m_former;
    // Starts as the former settings, so that what the read leaves alone does not look like
    // somebody's change.
    CLxRegistry::GetSignRavexConfig(m_sign, now);
    KeepOthersOrAsk(m_settings, m_former, now, &VideoLinkSettings::videoLinkPort);
    // The check box and its gammas go in one call, to be settled as one setting.
    KeepOthersOrAsk(m_settings, m_former, now, &VideoLinkSettings::dimmingChangesGamma, &VideoLinkSettings::gammas);
    ReportWriting(CLxRegistry::SetSignRavexConfig(m_sign, m_settings), "Signs");
}

}  // namespace shell
