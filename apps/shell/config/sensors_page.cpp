/*
 * Lists the numbered temperature sensors and lets a person edit one of them. The page gives its
 * list the registry's reader and writer together with EditSensor, and does no loading or storing
 * itself. EditSensor binds the settings to a device box and an offset slider, and DevicesFor fills
 * the box. A card that the registry holds for one sensor is not offered to another, so the choices
 * depend on what is stored when the dialog opens.
 */
#include "apps/shell/config/sensors_page.h"

#include <QComboBox>
#include <QLabel>
#include <QSlider>
#include <algorithm>

#include "apps/shell/config/cards.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kSensorCount = 4, kMostOffset = 95;

std::string FahrenheitText(const TempSensorSettings& sensor) {
    // The literal is split because F would otherwise be read as one more hex digit of the escape;
    // the C of the next function needs the same.
    return Format(
        "%5.1f\xB0"
        "F",
        sensor.Fahrenheit());
}
std::string CelsiusText(const TempSensorSettings& sensor) {
    return Format(
        "%5.1f\xB0"
        "C",
        sensor.Celsius());
}
std::string OffsetText(const SensorRow& row) {
    return row.settings.device.empty() ? "" : FahrenheitText(row.settings) + "  " + CelsiusText(row.settings);
}

// The cards that no other sensor is on; the present one even if it is gone.
std::vector<std::string> DevicesFor(int sensor, const std::string& present) {
    // The empty choice comes first, for a sensor without a card.
    std::vector<std::string> devices = {""};
    for (CardMake make : kCardMakes)
        for (const std::string& card : CardsOf(make)) devices.push_back(DeviceName(card));
    for (int other = 1; other <= kSensorCount; ++other) {
        TempSensorSettings settings;
        // The sensor's own entry is passed over, or its card would lose its place and return only
        // at the end of the list.
        if (other != sensor && CLxRegistry::GetTempSensorConfig(other, settings) && !settings.device.empty())
            std::erase(devices, settings.device);
    }
    if (std::ranges::find(devices, present) == devices.end()) devices.push_back(present);
    return devices;
}

bool EditSensor(int number, TempSensorSettings& sensor, QWidget* parent) {
    CLxCmnDialog dialog(159, "Temp. Sensor", parent);
    auto* device = MakeChoice(SensorsPage::kDevice, DevicesFor(number, sensor.device));
    auto* offset = Make<QSlider>(SensorsPage::kOffset);
    offset->setOrientation(Qt::Horizontal);
    offset->setTickPosition(QSlider::TicksBelow);
    offset->setTickInterval(5);
    offset->setMinimumWidth(offset->fontMetrics().averageCharWidth() * 40);
    auto* fahrenheit = Make<QLabel>(SensorsPage::kFahrenheit);
    auto* celsius = Make<QLabel>(SensorsPage::kCelsius);
    dialog.SetContents(
        Column({new QLabel(ToQt(Format("Sensor%d", number))), Form({{"&Device:", device}, {"&Offset:", offset}}),
                Row({Stretch(), fahrenheit, celsius, Stretch()}), Stretch()}));
    dialog.Bind(SensorsPage::kDevice, sensor.device);
    dialog.Bind(SensorsPage::kOffset, sensor.offset, -kMostOffset, kMostOffset);
    const auto showOffset = [=](int value) {
        // Settings with nothing but the offset make the labels follow the slider and not the
        // stored value.
        const TempSensorSettings shown{.offset = value};
        fahrenheit->setText(ToQt(FahrenheitText(shown)));
        celsius->setText(ToQt(CelsiusText(shown)));
    };
    QObject::connect(offset, &QSlider::valueChanged, &dialog, showOffset);
    // The slider signals only changes, so the labels get their first texts from this call.
    showOffset(sensor.offset);
    return dialog.exec() == QDialog::Accepted;
}

}  // namespace

SensorsPage::SensorsPage()
    : ConfigListPage(127),
      m_list(new List<SensorRow>(
          kSensors, {{"Sensor", &SensorRow::number},
                     {"Device", [](const SensorRow& row) -> const std::string& { return row.settings.device; }},
                     {"Offset", OffsetText}})) {
    SetNumberedList(
        *m_list, kEdit, "&Edit Sensor",
        {kSensorCount, "Temp Sensor", CLxRegistry::GetTempSensorConfig, CLxRegistry::SetTempSensorConfig, EditSensor});
}

}  // namespace shell
