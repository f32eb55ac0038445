// An edit line for the address of a machine on a network, "192.168.1.10". It takes nothing that could not become one.
#pragma once

#include <QLineEdit>
#include <string>

namespace platform {

class AddressBox : public QLineEdit {
public:
    explicit AddressBox(QWidget* parent = nullptr);

    std::string Address() const;  // four numbers, those left out as 0; empty when there are none

    QSize sizeHint() const override;
};

}  // namespace platform
