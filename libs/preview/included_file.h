// What a sequence includes may lie on a share that stops answering. A window must not wait for it.
#pragma once

#include "libs/playback/frame_source.h"

// As FrameSource::OpenForPreview. What doesn't come in time is left out: the file, or the rest of its frames.
std::unique_ptr<FrameSource> OpenInTime(std::string_view path, const SignSize& sign, std::span<std::byte> memory,
                                        uint32_t maxFrameRate);
