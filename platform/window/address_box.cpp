/*
 * Checks each edit of the line and completes the address when it is read. The validator splits the
 * text at its points, refuses what has more than four numbers or one above 255, and writes the
 * rest back with a point added where a number is full. Address relies on this: it only has to fill
 * up with zeros.
 */
#include "platform/window/address_box.h"

#include <QValidator>
#include <algorithm>

#include "platform/window/qt_text.h"

namespace platform {
namespace {

constexpr int kNumbers = 4;

bool CanBeNumber(const QString& text) {
    // Needed besides toInt, which would also take a sign or spaces around the digits.
    const auto isDigit = [](QChar c) { return c >= u'0' && c <= u'9'; };
    return text.size() <= 3 && std::ranges::all_of(text, isDigit) && text.toInt() <= 255;
}

// Sets the points by itself for somebody who types digits alone.
class AddressRule : public QValidator {
public:
    using QValidator::QValidator;

    State validate(QString& text, int& cursor) const override {
        const bool isAtEnd = cursor == text.size();
        QStringList numbers = text.trimmed().split(u'.');
        // Only at the end of the text: "2555" becomes "255.5", and "300" becomes "30.0". A letter
        // is split off as well, and then refused below.
        if (isAtEnd && !CanBeNumber(numbers.last())) {
            const QString typed = numbers.last().right(1);
            numbers.last().chop(1);
            numbers.append(typed);
        }
        if (numbers.size() > kNumbers || !std::ranges::all_of(numbers, CanBeNumber)) return Invalid;
        text = numbers.join(u'.');
        if (isAtEnd) cursor = static_cast<int>(text.size());
        return Acceptable;
    }
};

}  // namespace

AddressBox::AddressBox(QWidget* parent) : QLineEdit(parent) {
    setValidator(new AddressRule(this));
}

std::string AddressBox::Address() const {
    if (text().isEmpty()) return {};
    QStringList numbers = text().split(u'.');
    while (numbers.size() < kNumbers) numbers.append(QString());
    // An empty number gives 0, and leading zeros go: "010" becomes "10".
    for (QString& number : numbers) number = QString::number(number.toInt());
    return FromQt(numbers.join(u'.'));
}

QSize AddressBox::sizeHint() const {
    const int room = fontMetrics().horizontalAdvance(QStringLiteral("255.255.255.255 "));
    return {room + 2 * fontMetrics().averageCharWidth(), QLineEdit::sizeHint().height()};
}

}  // namespace platform
