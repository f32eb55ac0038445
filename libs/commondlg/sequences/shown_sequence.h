// The sequence whose properties a window shows and changes. Files are read and written in the background, one after
// another: what was changed in one file is stored before the next one is read.
#pragma once

#include <QObject>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "libs/commondlg/sequences/file_track.h"
#include "libs/commondlg/sequences/sequence_properties.h"

class ShownSequence : public QObject {
public:
    // Told whenever there is another sequence to be shown, or another picture of it.
    ShownSequence(std::function<void()> sequenceCame, std::function<void()> pictureCame)
        : m_sequenceCame(std::move(sequenceCame)), m_pictureCame(std::move(pictureCame)) {}

    // The file at the path. When others follow quickly, only the last of them is read.
    void Show(std::string_view path);
    void OnFailure(std::function<void()> failed) { m_failed = std::move(failed); }  // a message has told why
    void OnSaved(std::function<void()> saved) { m_saved = std::move(saved); }

    // One that the program itself has open, and stores. It must stay open as long as this is. `bulbsOf` gives the
    // pictures, some of which the file may not have yet.
    using BulbsOf = std::function<std::vector<std::byte>(int frame)>;
    void Show(CLxSequenceFile& file, const CLxCmnSeqFileProperties& properties, BulbsOf bulbsOf);

    const std::string& Path() const { return m_path; }
    bool IsThere() const { return m_isThere; }  // not before the first one came, and not after a failure
    bool IsReadOnly() const { return m_isReadOnly || properties.isPreviewOnly; }
    std::optional<uint64_t> PlayTime() const { return m_playTime; }  // in milliseconds

    CLxCmnSeqFileProperties properties;  // for a person to change
    bool IsChanged() const { return m_isThere && !IsReadOnly() && properties != m_stored; }
    void Save();  // what was changed; a program's own sequence is left to it
    void TakeBack() { properties = m_stored; }

    void ShowPicture(int frame);
    const std::vector<std::byte>& Picture() const { return m_picture; }  // its bulbs; empty for a frame without any

private:
    void Continue();
    void Read();
    void Draw();

    const std::function<void()> m_sequenceCame, m_pictureCame;
    std::function<void()> m_failed = [] {}, m_saved = [] {};

    BulbsOf m_bulbsOf;   // of the program's own sequence
    std::string m_path;  // that is to be shown
    std::shared_ptr<const FileTrack> m_track;
    CLxCmnSeqFileProperties m_stored;
    bool m_isRead = true;  // else it is still to be
    bool m_isThere = false;
    bool m_isReadOnly = false;
    std::optional<uint64_t> m_playTime;
    int m_frame = 0;  // whose picture is to be shown
    int m_drawn = 0;
    std::vector<std::byte> m_picture;
};
