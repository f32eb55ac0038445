#include "platform/window/desktop.h"

#include <QPointer>
#include <QProcess>
#include <QUrl>

#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

// Two letters at least, which tells a link's scheme from a drive.
bool IsLink(std::string_view target) {
    return target.find(':') > 1 && target.find(':') != std::string_view::npos;
}

// What the desktop understands, or why it needs not be asked.
Error UrlOf(const std::string& target, QUrl& url) {
    if (IsLink(target)) {
        url = QUrl(ToQt(target));
        return url.isValid() ? 0 : kErrorPathNotFound;
    }
    const auto native = NativePath(target);
    if (!native) return kErrorPathNotFound;
    url = QUrl::fromLocalFile(QString::fromStdString(native->string()));
    std::error_code unreadable;
    if (std::filesystem::is_directory(*native, unreadable)) return 0;
    return File().Open(target, Access::Read, Share::ReadWrite);
}

}  // namespace

void OpenWithDesktop(QObject* owner, const std::string& target, std::function<void(Error)> done) {
    auto finish = [owner = QPointer(owner), done = std::move(done)](Error error) {
        if (owner) done(error);
    };
    QUrl url;
    if (const Error error = UrlOf(target, url)) return finish(error);

    auto* opener =
        new QProcess;  // outlives the window; some desktops keep it running as long as the program it started
    QObject::connect(opener, &QProcess::finished, opener, [=](int result) {
        finish(result ? kNoProgramForIt : 0);
        opener->deleteLater();
    });
    QObject::connect(opener, &QProcess::errorOccurred, opener, [=](QProcess::ProcessError error) {
        if (error != QProcess::FailedToStart) return;
        finish(kNoProgramForIt);
        opener->deleteLater();
    });
    opener->start(QStringLiteral("xdg-open"), {url.toString(QUrl::FullyEncoded)});
}

}  // namespace platform
