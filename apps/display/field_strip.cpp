/*
 * Lays out labelled boxes for the values a script still lacks and puts what is typed into the
 * gaps. CreateFields makes a box where a value is blank or absent, and CollectValues goes through
 * the blank ones in the same order, so both need the same list, with a place for each field.
 * m_names and m_edits run in parallel; moving the focus and filling go by the place in them. The
 * m_changed callback follows creating, typing and filling, but Clear alone does not call it.
 */
#include "apps/display/field_strip.h"

#include <algorithm>

#include "libs/commondlg/fields.h"

namespace display {

using platform::FromQt;
using platform::Make;
using platform::ToQt;

namespace {

constexpr int kLeastWidth = 4;  // characters

bool IsBlank(std::string_view text) {
    return text.find_first_not_of(' ') == text.npos;
}

}  // namespace

bool IsOptionalField(std::string_view field) {
    return field.starts_with('(') && field.ends_with(')');
}

std::string NameOfField(std::string_view field) {
    return std::string(IsOptionalField(field) ? field.substr(1, field.size() - 2) : field);
}

bool AllRequiredFieldsFilled(const std::vector<std::string>& fields, const std::vector<std::string>& values) {
    // Too few values count as not filled in, even if the fields without one are optional; the loop
    // below relies on this for its index.
    if (values.size() < fields.size()) return false;
    for (size_t i = 0; i < fields.size(); ++i)
        if (!IsOptionalField(fields[i]) && IsBlank(values[i])) return false;
    return true;
}

CLxDsplyFieldCtrl::CLxDsplyFieldCtrl(std::function<void()> changed)
    : m_changed(std::move(changed)), m_row(new QHBoxLayout) {
    platform::SetNumber(*this, kNumber);
    setWidget(Pane(m_row));
    setWidgetResizable(true);
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);  // as high as what stands beside it
}

// The key that ends the fields is still on its way in one of them.
void CLxDsplyFieldCtrl::Clear() {
    while (QLayoutItem* item = m_row->takeAt(0)) {
        if (QWidget* shown = item->widget()) {
            shown->hide();
            // The old box lives on until the event loop deletes it. It gives up its name now,
            // because the boxes made next start again from kFirstEdit.
            shown->setObjectName(QString());
            shown->deleteLater();
        }
        delete item;
    }
    m_names.clear();
    m_edits.clear();
}

void CLxDsplyFieldCtrl::CreateFields(const CLxFileInterface& interface, const std::vector<std::string>& fields,
                                     const std::vector<std::string>& values) {
    Clear();
    const auto widthOf = [letter = fontMetrics().horizontalAdvance(QLatin1Char('N'))](int characters) {
        return characters * letter + 12;
    };
    for (size_t i = 0; i < fields.size(); ++i) {
        if (i < values.size() && !IsBlank(values[i])) continue;
        const std::string name = NameOfField(fields[i]);
        const std::string label = interface.GetFieldLabel(name);
        const int most = interface.GetFieldMaxChars(name), width = interface.GetFieldEditWidth(name);
        auto* edit = Make<QLineEdit>(kFirstEdit + static_cast<int>(m_edits.size()));
        if (most > 0) edit->setMaxLength(most);
        // Without a width the greatest length counts, and without either it is one character. For
        // a length of 10 and a letter 9 pixels wide, the box gets at most 10 * 9 + 12 = 102 pixels
        // and at least 4 * 9 + 12 = 48.
        const int characters = std::max(1, width > 0 ? width : most);
        edit->setMaximumWidth(widthOf(characters));
        edit->setMinimumWidth(widthOf(std::min(characters, kLeastWidth)));
        QLabel* title = LabelOf(label.empty() ? name + ":" : label, edit);
        m_row->addWidget(title);
        m_row->addWidget(edit, characters);
        for (QWidget* shown : {static_cast<QWidget*>(title), static_cast<QWidget*>(edit)})
            shown->show();  // at once, to take the focus
        const size_t place = m_edits.size();
        connect(edit, &QLineEdit::textEdited, this, [=, this](const QString& text) {
            // A limit raised by Fill does not count as full: if 4 may be typed and 6 were filled
            // in, cutting the text down to 4 does not move on, but sets the limit back to 4. A
            // single box is left out, as GoTo would come back to it and select its text, and the
            // next key would replace it.
            const bool isFull = most > 0 && text.size() >= most && edit->maxLength() == most;
            if (isFull && m_edits.size() > 1) GoTo(place + 1);
            if (most > 0 && text.size() <= most) edit->setMaxLength(most);  // more was filled in
            m_changed();
        });
        m_names.push_back(fields[i]);
        m_edits.push_back(edit);
    }
    m_row->addStretch();
    if (HasFields()) GoTo(0);
    m_changed();
}

bool CLxDsplyFieldCtrl::HasFocus() const {
    return std::ranges::find(m_edits, window()->focusWidget()) != m_edits.end();
}

bool CLxDsplyFieldCtrl::focusNextPrevChild(bool next) {
    const auto at = std::ranges::find(m_edits, window()->focusWidget());
    if (at == m_edits.end()) return QWidget::focusNextPrevChild(next);
    // Going back adds one less than the number of boxes, as an unsigned place cannot go below 0.
    // With three boxes, 0 + 2 leads to the last, and 2 + 2 = 4 wraps to 1.
    GoTo(static_cast<size_t>(at - m_edits.begin()) + (next ? 1 : m_edits.size() - 1));
    return true;
}

void CLxDsplyFieldCtrl::GoTo(size_t field) {
    QLineEdit* edit = m_edits[field % m_edits.size()];
    platform::FocusAndSelect(*edit);
    ensureWidgetVisible(edit);
}

std::string CLxDsplyFieldCtrl::TextOf(size_t field) const {
    return FromQt(m_edits[field]->text());
}

void CLxDsplyFieldCtrl::Fill(const std::function<std::optional<std::string>(const std::string&)>& find) {
    for (size_t i = 0; i < m_edits.size(); ++i) {
        const auto text = find(NameOfField(m_names[i]));
        if (!text) continue;
        // Raised before the text is set, because QLineEdit cuts text off at its limit.
        m_edits[i]->setMaxLength(std::max(m_edits[i]->maxLength(), static_cast<int>(text->size())));
        m_edits[i]->setText(ToQt(*text));
    }
    if (HasFocus()) platform::FocusAndSelect(*window()->focusWidget());
    // setText does not emit textEdited, so the change has to be told here.
    m_changed();
}

bool CLxDsplyFieldCtrl::AllRequiredFilled() const {
    std::vector<std::string> values;
    for (size_t i = 0; i < m_edits.size(); ++i) values.push_back(TextOf(i));
    return AllRequiredFieldsFilled(m_names, values);
}

void CLxDsplyFieldCtrl::CollectValues(std::vector<std::string>& values) const {
    size_t field = 0;
    for (std::string& value : values)
        if (IsBlank(value) && field < m_edits.size()) value = TextOf(field++);
}

}  // namespace display
