/*
 * Lets a person edit a copy of a font record through five rows of controls, with a live sample
 * below. ShowData fills the controls from the caller's record, and Chosen builds a new record from
 * them at any moment. Changes in the controls lead to ShowSample, which paints what Chosen
 * returns; a new face first goes through FaceChanged, since sizes and styles depend on it. The
 * caller's record stays untouched until SaveData finds the size valid and writes Chosen back
 * through the reference m_font.
 */
#include "libs/commondlg/font_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QIntValidator>
#include <QLineEdit>
#include <QPainter>
#include <algorithm>

#include "common/record_text.h"
#include "libs/commondlg/font_choice.h"
#include "platform/base/text.h"

using platform::FromQt;
using platform::Make;
using platform::ToQt;

namespace {

constexpr int kStrikeOut = 1040, kUnderline = 1041, kSample = 1092;
constexpr int kFace = 1136, kStyle = 1137, kSize = 1138, kColor = 1139;

constexpr int kDefaultPoints = 12;
constexpr int kMostPoints = 768;

// The components stand in the order blue, green, red, so Red is {0, 0, 255}. GetColor uses the
// index in the color box as an index here, so the box must be filled in this order. White has to
// stay last, as the constructor selects the last entry.
constexpr struct {
    const char* name;
    platform::Color color;
} kColors[] = {
    {"Black", {0, 0, 0}},        {"Maroon", {0, 0, 128}},    {"Green", {0, 128, 0}},  {"Olive", {0, 128, 128}},
    {"Navy", {128, 0, 0}},       {"Purple", {128, 0, 128}},  {"Teal", {128, 128, 0}}, {"Gray", {128, 128, 128}},
    {"Silver", {192, 192, 192}}, {"Red", {0, 0, 255}},       {"Lime", {0, 255, 0}},   {"Yellow", {0, 255, 255}},
    {"Blue", {255, 0, 0}},       {"Fuchsia", {255, 0, 255}}, {"Aqua", {255, 255, 0}}, {"White", {255, 255, 255}}};

QColor ToQt(platform::Color color) {
    return {color.red, color.green, color.blue};
}

QIcon Swatch(platform::Color color) {
    QPixmap picture(16, 16);
    picture.fill(Qt::gray);
    // One pixel of gray remains on every side, so that white and black stand out from the list.
    // The painter is a temporary and has finished before the picture is returned.
    QPainter(&picture).fillRect(1, 1, 14, 14, ToQt(color));
    return picture;
}

}  // namespace

// Some text as a sign shows it, dot by dot, and enlarged where there is room.
class CLxCmnDlgFontSel::Sample : public QWidget {
public:
    Sample() {
        platform::SetNumber(*this, kSample);
        setMinimumSize(320, 96);
        setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    }

    void Show(const platform::Font& font, platform::Color color) {
        m_font = font;
        m_color = color;
        update();
    }

protected:
    void paintEvent(QPaintEvent*) override {
        constexpr std::string_view kText = "AaBbYyZz 123";
        constexpr int kMargin = 8, kMostEnlarged = 4;
        // At least one dot each way, because a font may measure 0 and the sizes are divisors
        // below.
        QImage dots(std::max(m_font.Width(kText), 1), std::max(m_font.Metrics().height, 1), QImage::Format_Mono);
        // In a one-bit image 0 is the background and 1 a lit dot. A new QImage holds arbitrary
        // bits, hence the fill before drawing.
        dots.setColorTable({qRgb(0, 0, 0), ToQt(m_color).rgb()});
        dots.fill(0);
        m_font.DrawMask({dots.bits(), dots.bytesPerLine(), dots.width(), dots.height(), 1}, 0, 0, kText);

        const QRect room = rect().adjusted(kMargin, kMargin, -kMargin, -kMargin);
        // A whole factor keeps all dots equally large. In a room of 304 by 80, text of 60 by 13
        // would fit 5 times, which is cut to 4. Text larger than the room gets 1.
        const int times =
            std::clamp(std::min(room.width() / dots.width(), room.height() / dots.height()), 1, kMostEnlarged);
        QRect place({}, dots.size() * times);
        place.moveCenter(room.center());
        // Centered text that is too wide would lose its beginning, so it starts at the left edge
        // and loses its end.
        if (place.width() > room.width()) place.moveLeft(room.left());

        QPainter painter(this);
        painter.fillRect(rect(), Qt::black);
        painter.drawImage(place, dots);
    }

private:
    platform::Font m_font;
    platform::Color m_color = platform::kWhite;
};

CLxCmnDlgFontSel::CLxCmnDlgFontSel(platform::FontRecord& font, QWidget* parent, platform::Faces from)
    : CLxCmnDlgDllBase(1543, "Font", parent), m_font(font), m_faces(from), m_sample(new Sample) {
    auto* faces = Make<QComboBox>(kFace);
    AddFaces(*faces, m_faces);
    auto* styles = Make<QComboBox>(kStyle);
    for (const char* style : {"Regular", "Italic", "Bold", "Bold Italic"}) styles->addItem(ToQt(style));
    auto* sizes = Make<QComboBox>(kSize);
    // This comes before setValidator, which QComboBox ignores as long as it has no line edit.
    platform::TakeTyped(*sizes);
    sizes->setValidator(new QIntValidator(1, kMostPoints, sizes));
    auto* colors = Make<QComboBox>(kColor);
    for (const auto& [name, color] : kColors) colors->addItem(Swatch(color), ToQt(name));
    colors->setCurrentIndex(colors->count() - 1);

    auto* strikeOut = Make<QCheckBox>(kStrikeOut, "Stri&keout");
    auto* underline = Make<QCheckBox>(kUnderline, "&Underline");
    m_form = platform::Form({{"&Font:", faces},
                             {"Font st&yle:", styles},
                             {"&Size:", sizes},
                             {"&Color:", colors},
                             {"Effects:", platform::Row({strikeOut, underline, platform::Stretch()})}});
    SetContents(platform::Column({m_form, {m_sample, 1}}));

    // Connected after the lists are filled, so that filling them doesn't call ShowSample while the
    // dialog is still being built.
    connect(faces, &QComboBox::currentIndexChanged, this, [this] { FaceChanged(); });
    for (QComboBox* combo : {styles, sizes, colors}) {
        connect(combo, &QComboBox::currentTextChanged, this, [this] { ShowSample(); });
    }
    for (QCheckBox* box : {strikeOut, underline}) connect(box, &QCheckBox::toggled, this, [this] { ShowSample(); });
}

void CLxCmnDlgFontSel::ShowColor(bool show) {
    // The color box keeps its selection while hidden, so GetColor and the sample still work, with
    // White unless another was chosen.
    m_form->setRowVisible(Control<QWidget>(kColor), show);
}

platform::Color CLxCmnDlgFontSel::GetColor() const {
    return kColors[Control<QComboBox>(kColor)->currentIndex()].color;
}

void CLxCmnDlgFontSel::ShowData() {
    auto* faces = Control<QComboBox>(kFace);
    const QString face = ToQt(FieldText(m_font.face));
    // A face that isn't installed is added, so that it can be selected and survives SaveData. An
    // empty face name leaves the list's own selection.
    if (!face.isEmpty() && faces->findText(face, Qt::MatchFixedString) < 0) faces->addItem(face);
    if (!face.isEmpty()) faces->setCurrentIndex(faces->findText(face, Qt::MatchFixedString));
    // The index is 2 for bold plus 1 for italic, in the order the constructor adds the styles:
    // weight 700 with italic gives 3, "Bold Italic".
    Control<QComboBox>(kStyle)->setCurrentIndex((m_font.weight >= kBoldWeight ? 2 : 0) + (m_font.italic ? 1 : 0));
    Control<QCheckBox>(kStrikeOut)->setChecked(m_font.strikeOut);
    Control<QCheckBox>(kUnderline)->setChecked(m_font.underline);
    // Called directly because the signal doesn't come when the face was already selected. The size
    // follows, since the list of sizes must be filled first.
    FaceChanged();
    Control<QComboBox>(kSize)->setEditText(QString::number(m_font.height ? PointsOf(m_font.height) : kDefaultPoints));
}

void CLxCmnDlgFontSel::FaceChanged() {
    auto* sizes = Control<QComboBox>(kSize);
    // Clearing and refilling the list changes the text in the box, so what was typed is put back
    // afterwards, even if the new face doesn't offer that size.
    const QString size = sizes->currentText();
    sizes->clear();
    for (int points : SizesOf(Face())) sizes->addItem(QString::number(points));
    sizes->setEditText(size);
    Control<QComboBox>(kStyle)->setEnabled(HasStyles(Face()));
    ShowSample();
}

std::string CLxCmnDlgFontSel::Face() const {
    return FromQt(Control<QComboBox>(kFace)->currentText());
}

int CLxCmnDlgFontSel::Points() const {
    const auto* sizes = Control<QComboBox>(kSize);
    // The validator rejects empty text, text that is no number and anything outside 1 to 768.
    return sizes->lineEdit()->hasAcceptableInput() ? sizes->currentText().toInt() : 0;
}

// What the person leaves alone keeps its exact value.
platform::FontRecord CLxCmnDlgFontSel::Chosen() const {
    platform::FontRecord font = m_font;
    const int style = Control<QComboBox>(kStyle)->currentIndex();
    SetFieldText(font.face, Face());
    // Several heights can share one size in points, so the old height stays while the points still
    // match. A height of -14 reads as 11 points, which HeightOf would turn into -15.
    if (!font.height || PointsOf(font.height) != Points()) font.height = HeightOf(Points());
    // The width belonged to the old height and face, so a change of either resets it to 0.
    if (font.height != m_font.height || FieldText(font.face) != FieldText(m_font.face)) font.width = 0;
    font.weight = style >= 2 ? kBoldWeight : kNormalWeight;
    font.italic = style % 2;
    font.strikeOut = Control<QCheckBox>(kStrikeOut)->isChecked();
    font.underline = Control<QCheckBox>(kUnderline)->isChecked();
    return font;
}

void CLxCmnDlgFontSel::ShowSample() {
    // While the typed size is invalid, the last valid sample stays visible.
    if (Points()) m_sample->Show(platform::Font(Chosen(), m_faces), GetColor());
}

bool CLxCmnDlgFontSel::SaveData() {
    // Checked first because Chosen would otherwise compute a height from 0 points.
    if (!Points()) return Refuse(kSize, platform::Format("Enter a whole number from 1 to %d.", kMostPoints));
    m_font = Chosen();
    return true;
}
