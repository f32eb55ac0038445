// A sound file that a thread beside opens and reads ahead: its folder may take long, or not answer at all.
#pragma once

#include <memory>
#include <string>

#include "platform/files/slow_folders.h"
#include "platform/sound/sound_source.h"

namespace platform {

class SoundAhead : public SoundSource {
public:
    explicit SoundAhead(const std::string& path);
    ~SoundAhead() override;

    enum class State { Opening, Ready, Failed };
    State Opened() const;

    const SoundFormat& Format() const override;  // once it is ready
    size_t Read(std::span<float> samples) override;
    bool IsLate() const override;

private:
    struct Ahead;

    const std::string m_path;
    const std::shared_ptr<Ahead> m_ahead;
    int64_t m_lastRead = 0;  // the moment of the last samples
    FileWorker m_worker;
};

}  // namespace platform
