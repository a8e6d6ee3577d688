#pragma once

#include <filesystem>

#include "content/program/Drawing.h"
#include "content/program/Output.h"

namespace karvo {

// Reads the lists `drawings/*.txt`, which say which pictures are made of which drawing:
//
//   [atlas ui/MainUI/ui]                      one picture and its description; size=1 draws at design size
//   [atlas B with=A]                          the pictures of A, which stands above, and more
//   Energy_{n}.png   energy  n=1..10          a frame for each n; the drawing `energy` is told n
//   [folder baseui/dialog]                    a picture of its own for each line
//   [texture image/tank/pattern]              the same, in the format of textures
//   {name}.png  pattern  each=pattern_model   one for each row of a table, which the drawing is told,
//                                             and with when=FORMULA only for some
//
// Pictures have two pixels a design unit unless the heading gives another `size`.
void addPictures(const std::filesystem::path& content, Drawings& drawings, Output& output);

}  // namespace karvo
