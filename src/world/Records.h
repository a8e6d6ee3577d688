#pragma once

namespace karvo {

// Fills the registries of tanks, patterns, decals and maps from the static tables, as far as those are loaded.
void readWorldRecords();

}  // namespace karvo
