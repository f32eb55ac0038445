#include "platform/window/grid_list.h"

#include <QApplication>
#include <QCalendarWidget>
#include <QDialog>
#include <QHeaderView>
#include <QMouseEvent>
#include <QPainter>
#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/list_delegate.h"
#include "platform/window/qt_text.h"

namespace platform {

// Draws the cells, and tells Qt of the editors that the grid has made.
class GridDelegate : public ListDelegate {
public:
    explicit GridDelegate(CGridListCtrl& grid) : ListDelegate(grid.Model(), &grid), m_grid(grid) {}

    void SetNext(QWidget* editor, int width) {
        m_next = editor;
        m_width = width;
    }

    void paint(QPainter* painter, const QStyleOptionViewItem& base, const QModelIndex& index) const override {
        QStyleOptionViewItem cell = base;
        initStyleOption(&cell, index);
        const GridRules& rules = m_grid.m_rules;
        const bool isTitle = index.column() == 0 && rules.Has(GLS_ROWHEADER);
        if (isTitle) {
            cell.backgroundBrush = cell.palette.button();
            cell.palette.setBrush(QPalette::Text, cell.palette.buttonText());
        }
        const bool isFlag = rules.Has(GLS_CHECKBOXES) && !isTitle && IsFlag(cell.text);
        const bool isOn = isFlag && cell.text.compare(kTrue, Qt::CaseInsensitive) == 0;
        if (isFlag) cell.text.clear();
        if (index.column() == 0 && rules.Has(GLS_ROWMARKER)) {
            const bool isSelected = cell.state & QStyle::State_Selected;
            painter->fillRect(cell.rect, isSelected ? cell.palette.highlight() : cell.backgroundBrush);
            if (index.row() == m_grid.currentIndex().row()) DrawMarker(*painter, cell);
            cell.rect.adjust(0, 0, -kMarkerRoom, 0);
        }
        m_grid.style()->drawControl(QStyle::CE_ItemViewItem, &cell, painter, &m_grid);
        if (isFlag) DrawBox(*painter, cell, isOn);
        cell.rect = base.rect;
        DrawLines(*painter, cell, index);
    }

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        const bool hasMarker = index.column() == 0 && m_grid.m_rules.Has(GLS_ROWMARKER);
        return ListDelegate::sizeHint(option, index) + QSize(hasMarker ? kMarkerRoom : 0, 0);
    }

private:
    static constexpr int kMarkerRoom = 8;
    static constexpr QLatin1String kTrue{"TRUE"}, kFalse{"FALSE"};

    static bool IsFlag(const QString& text) {
        return text.compare(kTrue, Qt::CaseInsensitive) == 0 || text.compare(kFalse, Qt::CaseInsensitive) == 0;
    }

    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
        ListDelegate::initStyleOption(option, index);
        const bool isTitle = index.column() == 0 && m_grid.m_rules.Has(GLS_ROWHEADER);
        if (!m_grid.IsCellSelected(index.row(), index.column()) || (isTitle && !m_grid.m_rules.Has(GLS_COL0SELECTSROW)))
            option->state &= ~QStyle::State_Selected;
    }

    // Between the colours of cells and texts: the lines of many desktops vanish on dark cells.
    static QColor LineColour(const QPalette& colours, double strength) {
        QColor line = colours.color(QPalette::Text);
        line.setAlphaF(static_cast<float>(strength));
        return line;
    }

    void DrawBox(QPainter& painter, const QStyleOptionViewItem& cell, bool isOn) const {
        QStyleOptionViewItem box = cell;
        const QStyle& style = *m_grid.style();
        const QSize size(style.pixelMetric(QStyle::PM_IndicatorWidth, &cell, &m_grid),
                         style.pixelMetric(QStyle::PM_IndicatorHeight, &cell, &m_grid));
        box.rect = QStyle::alignedRect(cell.direction, Qt::AlignCenter, size, cell.rect);
        box.state = (cell.state & ~(QStyle::State_Selected | QStyle::State_HasFocus)) |
                    (isOn ? QStyle::State_On : QStyle::State_Off);
        style.drawPrimitive(QStyle::PE_IndicatorItemViewItemCheck, &box, &painter, &m_grid);
        painter.save();
        painter.setPen(QPen(LineColour(cell.palette, 0.5), 0));
        painter.drawRect(QRectF(box.rect).adjusted(0.5, 0.5, -0.5, -0.5));
        painter.restore();
    }

    static void DrawMarker(QPainter& painter, const QStyleOptionViewItem& cell) {
        const double half = cell.rect.height() / 4.0, right = cell.rect.right() - 3.0;
        const double middle = cell.rect.top() + cell.rect.height() / 2.0;
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(
            cell.palette.brush(cell.state & QStyle::State_Selected ? QPalette::HighlightedText : QPalette::Text));
        painter.drawPolygon(QPolygonF({{right - half, middle - half}, {right, middle}, {right - half, middle + half}}));
        painter.restore();
    }

    void DrawLines(QPainter& painter, const QStyleOptionViewItem& cell, const QModelIndex& index) const {
        const RowModel& rows = m_grid.Model();
        const auto lines =
            m_grid.m_rules.LinesOf(index.row() == rows.rowCount() - 1, index.column() == rows.columnCount() - 1);
        painter.save();
        painter.setPen(QPen(LineColour(cell.palette, 0.2), 0));
        if (lines.below) painter.drawLine(cell.rect.bottomLeft(), cell.rect.bottomRight());
        if (lines.right) painter.drawLine(cell.rect.topRight(), cell.rect.bottomRight());
        painter.restore();
    }

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&, const QModelIndex&) const override {
        QWidget* editor = std::exchange(m_next, nullptr);
        if (editor) editor->setParent(parent);
        return editor;
    }
    void setEditorData(QWidget*, const QModelIndex&) const override {}  // it has them

    // Over the cell, and as wide as its contents need.
    void updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& cell, const QModelIndex&) const override {
        QRect place = cell.rect.adjusted(-1, -1, 0, 0);
        if (qobject_cast<QPushButton*>(editor)) {
            place.setLeft(place.right() - (m_width ? m_width : editor->sizeHint().width()));
        } else {
            place.setWidth(m_width ? m_width : std::max(place.width(), editor->minimumSizeHint().width()));
            place.moveRight(std::min(place.right(), std::max(cell.rect.right(), m_grid.viewport()->width() - 1)));
        }
        editor->setGeometry(place);
    }

    void setModelData(QWidget* editor, QAbstractItemModel*, const QModelIndex& index) const override {
        m_grid.EndEditCell(index.row(), index.column(), TextOf(*editor));
    }

    static std::optional<std::string> TextOf(QWidget& editor) {
        if (auto* combo = qobject_cast<QComboBox*>(&editor)) return FromQt(combo->currentText());
        if (auto* line = qobject_cast<QLineEdit*>(&editor)) return FromQt(line->text());
        if (auto* spin = qobject_cast<QAbstractSpinBox*>(&editor)) return FromQt(spin->text());
        return {};
    }

    CGridListCtrl& m_grid;
    mutable QWidget* m_next = nullptr;
    int m_width = 0;
};

CGridListCtrl::CGridListCtrl(int number, RowModel& rows) : ListView(number, rows), m_delegate(new GridDelegate(*this)) {
    setItemDelegate(m_delegate);
    setAllColumnsShowFocus(false);
    setTabKeyNavigation(true);
    setEditTriggers(NoEditTriggers);
    setSortingEnabled(false);
    for (int column = 0; column < rows.columnCount(); ++column) rows.EditInPlace(column);
}

void CGridListCtrl::SetGridStyle(uint32_t bits) {
    m_rules.SetStyle(bits);
    setAllColumnsShowFocus(m_rules.Has(GLS_ROWSELECT));
    viewport()->update();
}

bool CGridListCtrl::IsCellSelected(int item, int column) const {
    return m_rules.IsSelected(selectionModel()->isSelected(Model().index(item, 0)), column);
}

void CGridListCtrl::SelectCell(int item, int column) {
    m_rules.Select(column);
    SelectOnly(Model().index(item, column));
    EnsureCellVisible(item, column);
    viewport()->update();
}

void CGridListCtrl::SelectColumn(int column) {
    m_rules.Select(column);
    const QModelIndex cell = currentIndex().siblingAtColumn(column);
    selectionModel()->setCurrentIndex(cell, QItemSelectionModel::NoUpdate);
    EnsureCellVisible(cell.row(), column);
    viewport()->update();
}

bool CGridListCtrl::GoByKey(const QKeyEvent& event, int skipped) {
    const bool hasCtrl = event.modifiers() & Qt::ControlModifier;
    const int column = std::max(SelectedColumn(), 0), columns = Model().columnCount();
    const auto goToColumn = [&](int by) {
        int next = hasCtrl ? (by < 0 ? 0 : columns - 1) : (column + by + columns) % columns;
        if (next == skipped) next += by;
        if (currentIndex().isValid()) SelectColumn(next);
        return true;
    };
    const auto goToRow = [&](int row) {
        if (RowCount() > 0) SelectCell(row, hasCtrl ? 0 : column);
        return true;
    };
    const auto rowAt = [this](int y) { return indexAt({0, y}).row(); };
    switch (event.key()) {
        case Qt::Key_Left:
        case Qt::Key_Backtab:
            return goToColumn(-1);
        case Qt::Key_Right:
        case Qt::Key_Tab:
            return goToColumn(1);
        case Qt::Key_Home:
            return goToRow(hasCtrl ? 0 : rowAt(0));
        case Qt::Key_End: {
            const int bottom = rowAt(viewport()->height() - 1);
            return goToRow(hasCtrl || bottom < 0 ? RowCount() - 1 : bottom);
        }
        default:
            return false;
    }
}

void CGridListCtrl::EnsureCellVisible(int item, int column) {
    scrollTo(Model().index(item, column));
    if (column == m_rules.FirstColumn()) scrollTo(Model().index(item, 0));  // with the title of the row
}

void CGridListCtrl::EndEditCell(int item, int column, const std::optional<std::string>& text) {
    if (text) Model().Write(item, column, *text);
}

void CGridListCtrl::ToggleCell(int item, int column) {
    EndEditCell(item, column, EqualNoCase(GetCellText(item, column), "TRUE") ? "FALSE" : "TRUE");
}

template <class Editor>
Editor* CGridListCtrl::Open(Editor* editor, int item, int column, int width) {
    const QPersistentModelIndex cell = Model().index(item, column);
    if (m_editor) Close(m_editor);
    m_edited = cell;
    m_editor = editor;
    m_delegate->SetNext(editor, width);
    edit(m_edited, AllEditTriggers, nullptr);
    return editor;
}

void CGridListCtrl::Close(QWidget* editor) {
    if (editor != m_editor) return;  // closed already
    commitData(editor);
    closeEditor(editor, QAbstractItemDelegate::SubmitModelCache);
}

QLineEdit* CGridListCtrl::CreateEditIPE(int item, int column, int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* line = new QLineEdit(ToQt(GetCellText(item, column)));
    return Open(line, item, column, width);
}

SpinBox* CGridListCtrl::CreateSpinnerIPE(int item, int column, int low, int high, int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* spinner = new SpinBox;
    spinner->SetStepRange(low, high);
    spinner->setValue(LeadingInt(GetCellText(item, column)));
    return Open(spinner, item, column, width);
}

QComboBox* CGridListCtrl::CreateComboBoxIPE(int item, int column, const std::vector<std::string>& texts, int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* combo = new QComboBox;
    for (const std::string& text : texts) combo->addItem(ToQt(text));
    combo->setCurrentIndex(combo->findText(ToQt(GetCellText(item, column)), Qt::MatchFixedString));
    combo->view()->window()->installEventFilter(this);
    return Open(combo, item, column, width);
}

QDateTimeEdit* CGridListCtrl::CreateDateTimeIPE(int item, int column, const QDateTime& value, std::string_view format,
                                                int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* edit = new QDateTimeEdit(value);
    edit->setDisplayFormat(ToQt(format));
    edit->setCalendarPopup(true);
    edit->calendarWidget()->window()->installEventFilter(this);
    return Open(edit, item, column, width);
}

QPushButton* CGridListCtrl::CreateButtonIPE(int item, int column, std::string_view caption, int width) {
    if (!m_rules.Has(GLS_EDITABLE)) return nullptr;
    auto* button = new QPushButton(ToQt(caption));
    connect(
        button, &QPushButton::clicked, this, [=, this] { Close(button); }, Qt::QueuedConnection);
    return Open(button, item, column, width);
}

// Whoever has chosen from a list or calendar that dropped down is done with the cell.
bool CGridListCtrl::eventFilter(QObject* object, QEvent* event) {
    auto* popup = qobject_cast<QWidget*>(object);
    if (event->type() == QEvent::Hide && popup && popup->isWindow()) {
        QWidget* editor = popup->parentWidget();
        QMetaObject::invokeMethod(
            editor, [=, this] { Close(editor); }, Qt::QueuedConnection);
    }
    return ListView::eventFilter(object, event);
}

void CGridListCtrl::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) {
    using Delegate = QAbstractItemDelegate;
    if (hint == Delegate::RevertModelCache && m_edited.isValid()) EndEditCell(m_edited.row(), m_edited.column(), {});
    m_editor = nullptr;
    const bool goesOn = hint == Delegate::EditNextItem || hint == Delegate::EditPreviousItem;
    ListView::closeEditor(editor, goesOn ? Delegate::NoHint : hint);
    if (!goesOn) return;
    const auto next =
        m_rules.ColumnAfter(hint == Delegate::EditNextItem ? GridKey::Right : GridKey::Left, Model().columnCount());
    if (next) SelectCell(currentIndex().row(), *next);
}

void CGridListCtrl::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
    ListView::currentChanged(current, previous);
    if (current.isValid() && m_rules.Column() < 0) m_rules.Select(std::max(current.column(), m_rules.FirstColumn()));
    viewport()->update();
}

void CGridListCtrl::mousePressEvent(QMouseEvent* event) {
    const QModelIndex cell = indexAt(event->pos());
    m_clicked = QModelIndex();
    if (!cell.isValid()) return ListView::mousePressEvent(event);
    const bool wasSelected = IsCellSelected(cell.row(), cell.column());
    if (event->button() == Qt::LeftButton) {
        if (m_rules.Select(cell.column())) clearSelection();
        if (event->modifiers() == Qt::NoModifier && m_rules.ClickEdits(wasSelected)) m_clicked = cell;
    } else if (!wasSelected) {
        m_rules.Select(cell.column());
    }
    ListView::mousePressEvent(event);
    viewport()->update();
}

void CGridListCtrl::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && m_rules.ClickEdits(true)) m_clicked = indexAt(event->pos());
    ListView::mouseDoubleClickEvent(event);
}

void CGridListCtrl::mouseReleaseEvent(QMouseEvent* event) {
    const QPersistentModelIndex clicked = std::exchange(m_clicked, {});
    ListView::mouseReleaseEvent(event);
    if (clicked.isValid() && indexAt(event->pos()) == clicked) EditCell(clicked.row(), clicked.column());
}

void CGridListCtrl::keyPressEvent(QKeyEvent* event) {
    if (state() == EditingState && !hasFocus()) return;  // what an editor has no use for
    const int row = currentIndex().row();
    switch (event->key()) {
        case Qt::Key_Left:
        case Qt::Key_Backtab:
        case Qt::Key_Right:
        case Qt::Key_Tab: {
            const bool isLeft = event->key() == Qt::Key_Left || event->key() == Qt::Key_Backtab;
            const auto next = m_rules.ColumnAfter(isLeft ? GridKey::Left : GridKey::Right, Model().columnCount());
            // At the end of a row Tab goes on to the next control.
            const bool isTab = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
            if (row >= 0 && next) SelectCell(row, *next);
            return event->setAccepted(!isTab || (row >= 0 && next));
        }
        case Qt::Key_Return:
        case Qt::Key_Enter:
            // Without the style it presses the button of a dialog.
            if (!m_rules.Has(GLS_RETURNEDITS) && qobject_cast<QDialog*>(window())) return event->ignore();
            if (row >= 0 && m_rules.Has(GLS_EDITABLE) && m_rules.Column() >= 0) EditCell(row, m_rules.Column());
            return;
        case Qt::Key_Escape:
            clearSelection();
            return event->ignore();  // and closes a dialog
        default:
            return ListView::keyPressEvent(event);
    }
}

}  // namespace platform
