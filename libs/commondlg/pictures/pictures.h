// What the programs have in common that make frames of pictures. A CaptureChoice holds what a person has chosen: which
// part of the picture, how bright, with which effects. The parts of a window show it and change it, wherever the
// program puts them; each follows what was changed in another one:
//
//     CaptureChoice m_choice{sign};
//     Commands m_commands{*this};
//     ...
//     SetContents(Row({{Column({{new SourceView(m_choice), 2}, {new FramePreview(m_choice), 1}}), 1},
//                      new CapturePanel(m_choice)}));
//     AddCaptureCommands(m_commands, m_choice, *this);
//     layout()->setMenuBar(MakeCaptureMenus(m_commands));
//     ...
//     m_choice.SetPicture(source->Picture(source->First()));
//     Store(m_preview->Bulbs());  // the frame as it is seen
#pragma once

#include "libs/commondlg/pictures/capture_choice.h"
#include "libs/commondlg/pictures/capture_commands.h"
#include "libs/commondlg/pictures/capture_panel.h"
#include "libs/commondlg/pictures/frame_preview.h"
#include "libs/commondlg/pictures/source_view.h"
