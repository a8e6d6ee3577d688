#pragma once

#include "base/Application.h"
#include "entry/Options.h"

namespace karvo {

// The application from its start to its end. What it makes first ends last.
class KarvoMobile {
 public:
  explicit KarvoMobile(const Options& options);
  int run();

 private:
  void createServices();
  void configure();
  void createStage();
  void onStage();
  void createConsole();
  void downloadUntilNextFrame();

  const Options& options_;
  Application application_;
};

}  // namespace karvo
