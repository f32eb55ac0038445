/*
 * Answers as for a sign without pictures: none is ever found, no change comes before the limit,
 * and nothing is kept.
 */
#include "services/sign/shown_pictures.h"

bool ShownPictures::ReadAt(int64_t, const std::function<void(const ShownPicture&)>&) const {
    return false;
}
int64_t ShownPictures::NextChange(int64_t, int64_t before) const {
    return before;
}
int64_t ShownPictures::KnownUntil() const {
    return 0;
}
void ShownPictures::Add(int, const ShownPicture&, int64_t) {}
void ShownPictures::Remove(int) {}
void ShownPictures::SetDark() {}
