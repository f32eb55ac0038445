// A text that opens a link or a file when it is clicked or keyed.
#pragma once

#include <QLabel>
#include <string>

class CLxCmnLinkStatic : public QLabel {
    Q_OBJECT

public:
    explicit CLxCmnLinkStatic(QWidget* parent = nullptr);

    // An empty text shows the target itself.
    void SetLinkTarget(std::string target);
    const std::string& GetLinkTarget() const { return m_target; }

    void SetVisitedState(bool visited) { m_isVisited = visited; }
    bool IsVisited() const { return m_isVisited; }

    void Open();

protected:
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void SetColour(const QColor& colour);

    std::string m_target;
    bool m_isVisited = false;
};
