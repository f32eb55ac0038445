// The list in which the sign is chosen whose video unit a tool speaks with: services, and below each its signs. It is
// looked up anew each time it opens.
#pragma once

#include <QComboBox>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commondlg/signs/known_services.h"

namespace video {

struct UnitSign {
    std::string service;
    std::string name;

    bool operator==(const UnitSign&) const = default;
};

class SignBox : public QComboBox {
public:
    explicit SignBox(int number, std::function<void()> chosen);

    const UnitSign& Sign() const { return m_sign; }
    void Forget();  // no sign is chosen then

    // What the person chose last in this program; the first sign that is found when that was none.
    void Remember() const;
    void Recall();

    void showPopup() override;

private:
    struct Row {
        std::string text;
        UnitSign sign;  // without a name where there is none to choose

        bool operator==(const Row&) const = default;
    };
    std::vector<Row> FindRows();
    void AddServices(const std::vector<ServiceSigns>& services, std::vector<Row>& rows);
    void Fill();
    void ShowSign();

    const std::function<void()> m_chosen;
    UnitSign m_sign;
    bool m_takesFirst = false;
    std::vector<Row> m_rows;
    std::vector<ServiceSigns> m_known;  // as they answered last
    ServiceSearch m_search;
};

}  // namespace video
