/*
 * Makes a bitmap with the depth that CalcBulbDIBSize gives for the format and lets Bulb2DIB fill
 * it. Any result but kBulbsConverted discards the picture, so callers need only test for an empty
 * one.
 */
#include "libs/bulbdraw/bulb_picture.h"

#include "libs/bulbconv/bulbconv.h"

platform::Bitmap ShownBulbs(const ConstBulbView& bulbs) {
    const SLxBulbLayout& sign = bulbs.layout;
    platform::Bitmap picture(static_cast<int>(sign.columns), static_cast<int>(sign.rows),
                             static_cast<int>(CalcBulbDIBSize(sign.rows, sign.columns, sign.color).bits));
    const bool isShown =
        !picture.IsEmpty() && Bulb2DIB(bulbs.bulbs, sign.size, sign.rows, sign.columns, sign.color, picture.Info(),
                                       picture.Data(), picture.Size()) == kBulbsConverted;
    return isShown ? std::move(picture) : platform::Bitmap();
}
