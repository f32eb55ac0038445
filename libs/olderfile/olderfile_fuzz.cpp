// Feeds bytes to all that reads sequences of the older generation.
#include <cstdlib>

#include "libs/olderfile/lw_converter.h"
#include "platform/testing/test_root.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // One root serves all calls, as the function runs many times in one process.
    static platform::TestRoot root;
    constexpr char kPath[] = "C:\\x.seq";
    if (platform::WriteWhole(kPath, std::string_view(reinterpret_cast<const char*>(data), size))) std::abort();
    CLwSeq older;
    // Input that Open refuses ends the run here. A failed write or create aborts instead, since it
    // says nothing about the bytes.
    if (older.Open(kPath)) return 0;

    CLxSequenceFile current;
    if (!current.OpenCreate("C:\\x.SQX", 16, 80, LX_RGB64, LX_LED)) std::abort();
    const SignSize& sign = older.GetSeqStats();
    const BulbRect whole{0, 0, static_cast<int>(sign.columns), static_cast<int>(sign.rows)};
    // The second target runs from column -5 to 100 on a sign of 80, so what lies outside has to be
    // cut.
    for (const LwPlacement& where : {LwPlacement{}, LwPlacement{whole, {-5, 3, 100, 9}, {}}}) {
        CLwSeqConverter converter(older, current);
        FrameBatch batch(current);
        batch.Make(converter.ConvertLwFrames(1, older.GetNFrames(), where));
        batch.Insert(-1);
    }
    return 0;
}
