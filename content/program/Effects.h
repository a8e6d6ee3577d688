#pragma once

#include <filesystem>

#include "content/program/Output.h"

namespace karvo {

// Makes the battle's effects. `effects/NAME.xml` is the short form of an effect file:
//
//   <effect file="demo_baozha_01" scale="1">
//     <emitter name="smoke" emit_time="6" emit_interval="2" emit_volumn="0:3">
//       <particle texture="smoke_2.png" color="0:FFAA33 10:402810" color_alpha="0:0 6:200 50:0" life_time="50"/>
//       <affector type="Accelerate" strength="0.94"/>
//     </emitter>
//   </effect>
//
// Attributes are named like the elements that they become. What changes is a list of FRAME:VALUE at 30 frames a
// second, or one value for good; a vector's value is X,Y,Z. What is left out is white, opaque, of size and scale 1;
// flags are set, the rest is 0. `color` stands for color_red, color_green and color_blue, `scale` and `base_size` for
// both sides. The file is a template (Template.h). Textures are the pictures in `effects/frames/ATLAS/`, which become
// an atlas each.
void addEffects(const std::filesystem::path& folder, Output& output);

}  // namespace karvo
