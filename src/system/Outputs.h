#pragma once

namespace karvo {

// For the start of a program: it outlives whoever reads its lines, and where an output was closed, no file of its own
// takes that number and gets the lines.
void secureOutputs();

}  // namespace karvo
