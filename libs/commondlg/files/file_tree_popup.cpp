#include "libs/commondlg/files/file_tree_popup.h"

#include <QMouseEvent>
#include <QScreen>
#include <algorithm>

#include "libs/commondlg/files/file_place.h"
#include "libs/commondlg/files/file_rows.h"
#include "libs/commondlg/files/sign_folders.h"
#include "libs/commondlg/icons.h"
#include "libs/datafile/registry_key.h"
#include "platform/window/layout.h"

namespace {

constexpr int kTree = 1277;
constexpr char kHeight[] = "Quick_Tree_Size";
constexpr int kLeastWidth = 240, kLeastHeight = 100;

FilePlace PlaceOf(TreeWay way) {
    way.resize(4);
    return {way[0], way[1], way[2], way[3], "SQX"};
}

std::vector<Branch> Sequences(const TreeWay& above) {
    std::vector<Branch> files;
    for (const FileRow& file : ReadFiles(PlaceOf(above).Folder(), "SQX")) files.push_back({file.name, file.name});
    return files;
}

}  // namespace

CLxCmnDlgLxFileTree::CLxCmnDlgLxFileTree(QWidget* parent, std::string_view settingsKey)
    : QFrame(parent, Qt::Popup), m_settingsKey(settingsKey), m_tree(new BranchTree(kTree)), m_edge(new QWidget) {
    setFrameShape(StyledPanel);
    m_tree->setFrameShape(NoFrame);
    m_edge->setFixedHeight(5);
    m_edge->setCursor(Qt::SizeVerCursor);
    m_edge->installEventFilter(this);
    auto* column = platform::Column({{m_tree, 1}, m_edge});
    column->setContentsMargins({});
    column->setSpacing(0);
    setLayout(column);
    setFocusProxy(m_tree);
    connect(m_tree, &QTreeWidget::itemActivated, this, [this] { Choose(); });
    SetSelectedFile({});
}

void CLxCmnDlgLxFileTree::SetSignDirectory(int rows, int columns, tag_LX_SIGN_COLOR color,
                                           tag_LX_PIXEL_TECH pixelTech) {
    m_filter.signType = SignFolder{rows, columns, color, pixelTech}.Type();
    SetSelectedFile(GetSelectedFile());
}

void CLxCmnDlgLxFileTree::SetSelectedFile(std::string_view path) {
    auto signs = [filter = m_filter](const TreeWay& above) { return SignFolders(above[0], filter); };
    auto libraries = [](const TreeWay& above) { return Libraries(above[0], above[1]); };
    std::vector<Branch> servers;
    for (const std::string& server : LocalServers()) servers.push_back({server, server});
    const FilePlace place = FilePlace::Parse(path);
    TreeWay way = {place.server, place.signType, place.library, place.name};
    way.erase(std::ranges::find(way, ""), way.end());
    m_tree->Show({{"No Servers", Always(FileIcon::Server)},
                  {"No signs", Always(FileIcon::SignFolder), Aside(signs)},
                  {"No Libraries", Always(FileIcon::Library), Aside(libraries)},
                  {"No Sequences", [](const Branch&) { return IconOfKind("SQX"); }, Aside(Sequences)}},
                 servers, true, way);
    if (way.empty() && m_tree->topLevelItem(0)) m_tree->topLevelItem(0)->setExpanded(true);
}

std::string CLxCmnDlgLxFileTree::GetSelectedFile() const {
    const TreeWay way = m_tree->Selected();
    return way.size() == 4 ? PlaceOf(way).Path() : std::string();
}

void CLxCmnDlgLxFileTree::Choose() {
    const std::string path = GetSelectedFile();
    if (path.empty()) return;
    hide();
    m_chosen(path);
}

int CLxCmnDlgLxFileTree::StoredHeight() const {
    int height = 0;
    CLxRegistryKey key;
    if (!m_settingsKey.empty() && key.OpenRegistryKey(platform::Hive::User, m_settingsKey))
        key.GetRegistryDword(kHeight, height);
    return height;
}

void CLxCmnDlgLxFileTree::ShowBelow(const QWidget& control) {
    const QRect room = control.screen()->availableGeometry();
    const QPoint place = control.mapToGlobal(control.rect().bottomLeft() + QPoint(0, 1));
    const int width = std::max({control.width(), room.width() / 5, kLeastWidth});
    const int wanted = StoredHeight() ? StoredHeight() : room.height() / 3;
    const int height = std::max(kLeastHeight, std::min(wanted, room.bottom() - place.y()));
    const int left = std::clamp(place.x(), room.left(), std::max(room.left(), room.right() - width));
    setGeometry(left, std::min(place.y(), room.bottom() - height), width, height);
    show();
}

void CLxCmnDlgLxFileTree::hideEvent(QHideEvent* event) {
    CLxRegistryKey key;
    if (!m_settingsKey.empty() && key.CreateRegistryKey(platform::Hive::User, m_settingsKey))
        key.SetRegistryDword(kHeight, static_cast<uint32_t>(height()));
    QFrame::hideEvent(event);
}

bool CLxCmnDlgLxFileTree::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::MouseMove) {
        const int bottom = static_cast<QMouseEvent*>(event)->globalPosition().toPoint().y();
        resize(width(), std::clamp(bottom - y(), kLeastHeight,
                                   std::max(kLeastHeight, screen()->availableGeometry().bottom() - y())));
    }
    return QFrame::eventFilter(object, event);
}
