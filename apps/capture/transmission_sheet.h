// The pages on which a transmission is edited: what it is called, by which bytes it is found, and what is done then.
#pragma once

#include "apps/capture/item_list.h"
#include "libs/datafile/capture_file.h"
#include "platform/window/commands.h"
#include "platform/window/property_sheet.h"

namespace captureeditor {

class CLxCRtdPSTransSetup : public platform::PropertySheet {
public:
    explicit CLxCRtdPSTransSetup(const CLxFileCRtdTrans& transmission, QWidget* parent = nullptr);

    const CLxFileCRtdTrans& Transmission() const { return m_transmission; }  // after OK

private:
    CLxFileCRtdTrans m_transmission;
};

bool EditTransmission(CLxFileCRtdTrans& transmission, QWidget* parent);  // false when the person cancelled

class CLxCRtdPPTransGeneral : public platform::Page {
public:
    enum { kEnabled = 1002, kDescription = 1004 };

    explicit CLxCRtdPPTransGeneral(CLxFileCRtdTrans& transmission);

    void Enter() override;
    bool SaveData() override;

private:
    CLxFileCRtdTrans& m_transmission;
    bool m_isEnabled = false;
    std::string m_description;
};

class CLxCRtdPPTransCapture : public platform::Page {
public:
    enum { kAdd = 1006, kRemove, kEdit = 1009, kRules = 1013 };

    explicit CLxCRtdPPTransCapture(CLxFileCRtdTrans& transmission);

    void Enter() override;
    bool Leave() override;

private:
    bool EditRule(CLxFileCRtdSync& rule);
    void EditSelected();
    void Remove();

    CLxFileCRtdTrans& m_transmission;
    ItemList<CLxFileCRtdSync>* m_rules;
    platform::Commands m_commands;
};

class CLxCRtdPPTransCmd : public platform::Page {
public:
    enum { kInsert = 1008, kAdd = 1010, kRemove, kEdit = 1014, kList = 1069 };

    explicit CLxCRtdPPTransCmd(CLxFileCRtdTrans& transmission);

    void Enter() override;
    bool Leave() override;

private:
    void AddNew(int before);
    void EditSelected();
    void Remove();

    CLxFileCRtdTrans& m_transmission;
    ItemList<CLxFileCRtdCmd>* m_list;
    platform::Commands m_commands;
};

}  // namespace captureeditor
