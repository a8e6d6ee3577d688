/*
 * Ignores SIGPIPE and opens /dev/null, which takes the lowest free number, until 0 to 2 are
 * filled.
 */
#include "system/Outputs.h"

#include <fcntl.h>
#include <unistd.h>

#include <csignal>

namespace karvo {

void secureOutputs() {
  std::signal(SIGPIPE, SIG_IGN);
  int file = 0;
  do file = ::open("/dev/null", O_RDWR);
  while (file >= 0 && file <= STDERR_FILENO);
  if (file >= 0) ::close(file);
}

}  // namespace karvo
