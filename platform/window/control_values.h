// What controls of all kinds show, as values. Those that can't hold a kind of value show nothing, and give none.
#pragma once

#include <QAbstractItemView>
#include <QString>
#include <functional>
#include <optional>
#include <vector>

namespace platform {

void ShowNumber(QWidget* control, int value);
std::optional<int> ReadNumber(QWidget* control);  // nothing as long as what is typed is none
void LimitSteps(QWidget* control, int low, int high);

void ShowDecimal(QWidget* control, double value);
std::optional<double> ReadDecimal(QWidget* control);

void ShowText(QWidget* control, const QString& text, size_t length);  // of which no more can be typed
QString ReadText(QWidget* control);

void ShowRows(QAbstractItemView* list, const std::vector<int>& rows);  // selected
std::vector<int> ReadRows(const QAbstractItemView* list);

// Calls `run` whenever the value changes, as long as there is an `owner`.
void OnChange(QWidget* control, QWidget* owner, const std::function<void()>& run);

}  // namespace platform
