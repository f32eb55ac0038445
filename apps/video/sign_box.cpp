/*
 * Keeps a list of services and their signs in step with a search that has Fill as its callback.
 * Fill builds the rows anew, replaces the model when they differ, and has ShowSign select the
 * current sign again. A sign picked by the person, or taken as the first one found, is stored and
 * then reported through the callback; Forget and Recall change it silently. Nothing is saved until
 * Remember is called.
 */
#include "apps/video/sign_box.h"

#include <QAbstractItemView>
#include <algorithm>
#include <utility>

#include "libs/commondlg/signs/sign_rows.h"
#include "platform/window/controls.h"
#include "platform/window/program.h"

namespace video {

using platform::ToQt;

namespace {

constexpr char kIndent[] = "    ";
constexpr char kSection[] = "Preferences", kService[] = "Service", kName[] = "Sign";

}  // namespace

// The search is the last member, so the rows and known services that its callback uses are made
// before it and outlive it.
SignBox::SignBox(int number, std::function<void()> chosen) : m_chosen(std::move(chosen)), m_search([this] { Fill(); }) {
    platform::SetNumber(*this, number);
    // The width comes from 24 characters and not from the rows, so it stays the same while signs
    // are found.
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(24);
    setMaxVisibleItems(30);
    // Qt emits this for a person's choice and not for setCurrentIndex, so ShowSign can select a
    // row without reporting it.
    connect(this, &QComboBox::activated, this, [this](int row) {
        m_sign = m_rows.at(row).sign;
        m_takesFirst = false;
        m_chosen();
    });
    m_search.Start();
    Fill();
}

void SignBox::Forget() {
    m_sign = {};
    m_takesFirst = false;
    ShowSign();
}

void SignBox::Remember() const {
    platform::Profile().SetText(kSection, kService, m_sign.service);
    platform::Profile().SetText(kSection, kName, m_sign.name);
}

void SignBox::Recall() {
    m_sign = {platform::Profile().GetText(kSection, kService), platform::Profile().GetText(kSection, kName)};
    // With no saved name the choice is left to a later Fill.
    m_takesFirst = m_sign.name.empty();
    ShowSign();
}

void SignBox::showPopup() {
    m_search.Start();
    QComboBox::showPopup();
}

// A service that is asked again keeps its signs until it has answered.
void SignBox::AddServices(const std::vector<ServiceSigns>& services, std::vector<Row>& rows) {
    for (const ServiceSigns& found : services) {
        auto known = std::ranges::find(m_known, found.service, &ServiceSigns::service);
        // The insertion can move the elements, so the iterator is taken anew from it.
        if (known == m_known.end()) known = m_known.insert(m_known.end(), found);
        if (found.isKnown) *known = found;
        rows.push_back({known->service, {}});
        // A service that has not answered yet has its heading and nothing below it.
        if (!known->isKnown) continue;
        if (!known->signs || known->signs->empty()) rows.push_back({std::string(kIndent) + "<No Signs>", {}});
        for (const std::string& sign : known->signs.value_or(std::vector<std::string>()))
            rows.push_back({kIndent + sign, {known->service, sign}});
    }
}

std::vector<SignBox::Row> SignBox::FindRows() {
    std::vector<Row> rows;
    AddServices(m_search.Found().local, rows);
    // Has to come before the remote services are added, while the rows still hold local ones
    // alone.
    if (rows.empty()) rows.push_back({"No Local Signs available", {}});
    AddServices(m_search.Found().remote, rows);
    return rows;
}

void SignBox::Fill() {
    std::vector<Row> rows = FindRows();
    // An open list is left undisturbed when the search brings nothing new.
    if (rows == m_rows) return;
    m_rows = std::move(rows);
    auto* items = new SignRows(this);
    for (const Row& row : m_rows) {
        auto* item = new QStandardItem(ToQt(row.text));
        // Headings and notices cannot be chosen, so a chosen row has a sign with a name.
        item->setEnabled(!row.sign.name.empty());
        items->appendRow(item);
    }
    setModel(items);  // the former one goes
    const auto first = std::ranges::find_if(m_rows, [](const Row& row) { return !row.sign.name.empty(); });
    const bool takesIt = m_takesFirst && first != m_rows.end();
    if (takesIt) m_sign = first->sign;
    // Has to follow setModel, which can select a row of its own.
    ShowSign();
    if (view()->isVisible()) QComboBox::showPopup();  // it has another size now
    if (!takesIt) return;
    // Cleared before the callback, which might lead back here and choose once more.
    m_takesFirst = false;
    m_chosen();
}

// A sign that is not in the list, or not yet, is named all the same.
void SignBox::ShowSign() {
    const auto row = std::ranges::find(m_rows, m_sign, &Row::sign);
    // Headings have an empty sign too, so without the check of the name, no choice would match the
    // first heading.
    const bool isListed = !m_sign.name.empty() && row != m_rows.end();
    setPlaceholderText(ToQt(m_sign.name.empty() ? " " : m_sign.name));
    setCurrentIndex(isListed ? static_cast<int>(row - m_rows.begin()) : -1);
}

}  // namespace video
