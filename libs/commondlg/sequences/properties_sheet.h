// The sheet "Properties for Intro.SQX": facts, thumbnail and texts of a sequence.
//
// A program shows a sequence that it has open, takes the record back and stores it with the file:
//
//     CLxCmnPSProperties sheet(this);
//     sheet.ShowFileProperties(file, properties, bulbsOf);
//     if (sheet.exec() == QDialog::Accepted) properties = sheet.GetFileProperties();
//
// CLxCmnDlgFileProp shows files by their paths and stores what is changed. It may stay open beside a list and follow
// what is selected there.
#pragma once

#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/commondlg/sequences/sequence_pages.h"
#include "platform/window/property_sheet.h"

class CLxCmnPSProperties : public platform::PropertySheet {
public:
    explicit CLxCmnPSProperties(QWidget* parent = nullptr);

    void ShowFileProperties(CLxSequenceFile& file, const CLxCmnSeqFileProperties& properties,
                            ShownSequence::BulbsOf bulbsOf);
    const CLxCmnSeqFileProperties& GetFileProperties() const { return m_sequence.properties; }
    bool GetModifiedFlag() const { return m_sequence.IsChanged(); }

    void reject() override;  // asks what is to become of changes

protected:
    ShownSequence m_sequence;

    virtual void ShowSequence();
};

class CLxCmnDlgFileProp : public CLxCmnPSProperties {
public:
    explicit CLxCmnDlgFileProp(QWidget* parent = nullptr);

    // What was changed in the former file is stored first. The sheet opens once the file was read; when it cannot be,
    // it closes after a message.
    void ShowFileProperties(std::string_view path);
    void OnSaved(std::function<void()> saved) { m_sequence.OnSaved(std::move(saved)); }

private:
    void ShowSequence() override;
};

// The same without tabs and buttons, for a place beside a list of files. Changes are stored when another file is
// selected, and when the pane goes.
class CLxCmnDlgFileSelPrev : public QWidget {
public:
    explicit CLxCmnDlgFileSelPrev(QWidget* parent = nullptr);
    ~CLxCmnDlgFileSelPrev() override;

    void UpdateSelection(std::string_view path);  // an empty one changes nothing
    void OnSaved(std::function<void()> saved) { m_sequence.OnSaved(std::move(saved)); }

private:
    bool LeavePages();

    ShownSequence m_sequence;
    std::vector<SequencePage*> m_pages;
};
