/*
 * A validator rewrites text with slashes while it is entered and accepts whatever results, so half
 * a path can stand, too.
 */
#include "platform/window/path_edit.h"

#include <QValidator>

#include "platform/files/path.h"
#include "platform/window/controls.h"
#include "platform/window/qt_text.h"

namespace platform {

namespace {

class StoredForm : public QValidator {
public:
    using QValidator::QValidator;

private:
    State validate(QString& text, int& cursor) const override {
        if (!text.contains(u'/')) return Acceptable;
        const bool isAtEnd = cursor == text.size();
        const bool isFolder = text.size() > 1 && text.endsWith(u'/');
        const auto stored = text.startsWith(u'/') ? StoredPath(text.toStdString()) : std::nullopt;
        text = stored ? ToQt(*stored) : text.replace(u'/', u'\\');
        // StoredPath() may drop the final slash, so it is put back to let typing go on in the
        // folder; a lone "/" stays as StoredPath() gives it.
        if (isFolder && !text.endsWith(u'\\')) text += u'\\';
        if (isAtEnd) cursor = static_cast<int>(text.size());
        return Acceptable;
    }
};

}  // namespace

PathEdit::PathEdit() {
    setValidator(new StoredForm(this));
}

void TakeTypedPath(QComboBox& choices) {
    choices.setLineEdit(new PathEdit);
    TakeTyped(choices);
}

}  // namespace platform
