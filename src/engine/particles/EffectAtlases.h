#pragma once

namespace karvo {

// Loads the pictures of all effects, for a battle that is about to begin. They must have arrived before effects
// are read.
void loadEffectAtlases();
// Frees them. Effects that were read since are of no use any more.
void disposeEffectAtlases();

}  // namespace karvo
