// What an import dialog asks about a film: the picture on show, those that become frames, and what happens to the
// sound.
#pragma once

#include <QWidget>
#include <cstdint>
#include <functional>

#include "libs/import/import_source.h"
#include "platform/window/data_exchange.h"

namespace designer {

class FilmPanel : public QWidget {
public:
    enum Number {
        kFrame = 2783,
        kLastFrame = 1024,
        kFrom = 1022,
        kTo = 1023,
        kSaveSound = 2858,
        kAddTransmitFrame = 2860,
    };

    // `show` hears the number of the picture that the person wants to see.
    explicit FilmPanel(std::function<void(uint32_t)> show);

    void SetFilm(const ImportSource& film);

    uint32_t First() const { return m_from; }  // may be behind the last: then they come backwards
    uint32_t Last() const { return m_to; }
    bool SavesSound() const;
    bool AddsTransmitFrame() const;
    void LeaveOutTransmitFrame();

private:
    void LeaveFrom();
    void LeaveTo();

    const std::function<void(uint32_t)> m_show;
    uint32_t m_first = 0, m_last = 0;  // of the film
    uint32_t m_from = 0, m_to = 0;
};

}  // namespace designer
