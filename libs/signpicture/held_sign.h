// A sign that shows a program's own pictures, outside any sequence, while somebody stands before it.
//
//     HeldSign sign("Local", "Main", [this, post = platform::Post(this)](const HeldSign::News& news) {
//         post([=, this] { Log(news); });
//     });
//     sign.SelectFace(3);
//     sign.Show(canvas.Bulbs());
//
// Nobody who calls this waits. The sign is told one thing after another, as fast as it takes them: of the pictures that
// wait only the newest goes. While it applies corrections nothing else goes: older services would drop them. A sign
// that was away is dark on its return, gets the face that was selected with its last corrections, and shows the last
// picture again; so it does when its schedule has shown something else.
//
// When the object goes, all faces are switched on, each with its own corrections, and the sign goes on with what
// somebody has played there meanwhile, or with what it played before. That happens in the background, too; a program
// that ends waits for it, for some seconds. The service does the same for programs that are killed.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "common/sign_types.h"

class HeldSign {
public:
    struct News {
        enum What {
            Blanked,
            FacesSwitched,  // to `face`
            Corrected,      // has applied what it was sent
            NotShown,       // pictures and dimming are told of only when they fail
            NotDimmed,
            Silent,  // has not answered for some seconds; everything waits
            Lost,    // nobody is there
            Back,    // after either
        };
        What what;
        int face = 0;              // 1 to 8; 0 for all
        std::string failure = {};  // for the user to read; empty when it went well

        std::string Trouble() const;  // what is wrong with the sign since then, for the user to read; empty for nothing
    };
    // Called by other threads, one at a time, and not once the object has gone. It must not wait for anybody.
    using Hear = std::function<void(const News&)>;

    // Faces that are left alone stay as they are, at the end too, until one is selected.
    enum class Faces { Switched, LeftAlone };

    // The service as CLxCmnSS takes it.
    HeldSign(std::string_view service, std::string_view sign, Hear hear, Faces faces = Faces::Switched);
    ~HeldSign();
    HeldSign(const HeldSign&) = delete;
    HeldSign& operator=(const HeldSign&) = delete;

    void Show(std::span<const std::byte> bulbs);

    void Blank();  // dark
    void GoOn();   // with what it plays, until the next of these

    // From now on this face alone is seen and corrected, 1 to 8; 0 is all of them. The sign gets dark, and takes a
    // second or two.
    void SelectFace(int face);

    // Blue, green and red for each lamp, as CLxFileCalibration has them. The last picture follows when they are
    // applied. Who selects another face gives this one back what it had: the corrections of its file, or none without
    // one.
    static constexpr int kTimeToApply = 4000;                                    // milliseconds at least
    static constexpr char kNoCorrections[] = "This sign takes no corrections.";  // see HasCalibration
    static constexpr char kNotKeptHere[] = "This sign's corrections cannot be kept from here.";  // another computer's
    void Correct(std::span<const std::byte> corrections, int timeToApply = kTimeToApply);

    // These are the face's own from now on, since its file has them. It is sent them unless it was before.
    void KeepCorrections(std::span<const std::byte> corrections);

    // Gives a face what it has by its file, which may be another one by now. What was tried out there is gone.
    void CorrectByFile(int face);

    void SetDimming(tag_LX_SIGN_DIM_MODE mode, int32_t level);  // until the sign goes on

private:
    class Line;
    std::shared_ptr<Line> m_line;
};
