// Asks for a day:
//
//     CLxCmnDlgDate dialog(this);
//     dialog.SetStartDate(day, month, year);
//     dialog.SetStartLocation(m_date->mapToGlobal(m_date->rect().bottomLeft()));
//     if (dialog.exec() == QDialog::Accepted) Show(dialog.GetDay(), dialog.GetMonth(), dialog.GetYear());
#pragma once

#include <QDate>
#include <QPoint>
#include <optional>

#include "platform/window/dialog.h"

class CLxCmnDlgDate : public platform::Dialog {
public:
    explicit CLxCmnDlgDate(QWidget* parent = nullptr);

    void SetStartDate(int day, int month, int year);                // else it is today
    void SetStartLocation(QPoint topLeft) { m_topLeft = topLeft; }  // on the screen

    int GetDay() const { return Date().day(); }
    int GetMonth() const { return Date().month(); }
    int GetYear() const { return Date().year(); }

    void setVisible(bool visible) override;

private:
    QDate Date() const;

    std::optional<QPoint> m_topLeft;
};
