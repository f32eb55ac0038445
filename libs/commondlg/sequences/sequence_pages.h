// The pages on which the properties of a sequence stand: in a sheet, and in a pane beside a list.
#pragma once

#include "libs/commondlg/sequences/shown_sequence.h"
#include "platform/window/pages.h"

class SequencePage : public platform::Page {
public:
    SequencePage(int number, ShownSequence& sequence) : Page(number), m_sequence(sequence) {}
    virtual void ShowPicture() {}
    void Accept() override { m_sequence.Save(); }

protected:
    ShownSequence& m_sequence;
};

class CLxCmnPPFileInfo : public SequencePage {
public:
    explicit CLxCmnPPFileInfo(ShownSequence& sequence);
    void Enter() override;
};

class BulbView;

class CLxCmnPPThumbnail : public SequencePage {
public:
    explicit CLxCmnPPThumbnail(ShownSequence& sequence);
    void Enter() override;
    void ShowPicture() override;

protected:
    void resizeEvent(QResizeEvent*) override { ShowPicture(); }  // with bulbs as large as there is room for

private:
    BulbView* m_view;
};

class CLxCmnPPAdvanced : public SequencePage {
public:
    explicit CLxCmnPPAdvanced(ShownSequence& sequence);
    void Enter() override;
    bool Leave() override;
    void Accept() override;

private:
    int m_compression = 0;  // a row of the list
};
