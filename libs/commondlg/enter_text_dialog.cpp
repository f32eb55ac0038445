/*
 * Puts a prompt above a line of text and runs the dialog. DoGetString binds the line to m_strText,
 * so the text and m_nMaxChars must be set before it is called. An empty result can also mean that
 * an empty line was accepted.
 */
#include "libs/commondlg/enter_text_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <cstdint>

namespace {

constexpr int kPrompt = 1052;

}  // namespace

CLxCmnDlgGetString::CLxCmnDlgGetString(QWidget* parent) : CLxCmnDlgDllBase(139, "Enter Text", parent) {
    auto* prompt = platform::Make<QLabel>(kPrompt);
    auto* text = platform::Make<QLineEdit>(kText);
    prompt->setBuddy(text);
    SetContents(platform::Column({prompt, text, platform::Stretch()}));
    resize(380, sizeHint().height());
}

std::string CLxCmnDlgGetString::DoGetString(const std::string& prompt) {
    setWindowTitle(platform::ToQt("Enter " + prompt));
    Control<QLabel>(kPrompt)->setText(platform::ToQt(prompt));
    Bind(kText, m_strText, m_nMaxChars ? static_cast<size_t>(m_nMaxChars) : SIZE_MAX);
    return exec() == Accepted ? m_strText : std::string();
}
