#pragma once

#include <string>

namespace karvo {

// Reports what nobody caught and starts the game again; after five such errors the next one ends it.
class ExceptionManager {
 public:
  static ExceptionManager* instance();  // made on first use

  // "<41.943MB/52.429MB/60.000MB>": used, taken and private memory.
  static std::string memoryInfo();
  void sendExceptionStat(const std::string& type, const std::string& module, const std::string& description,
                         bool isCounted = true);
  void uncaughtErrorHandler(const std::string& error);
  int codeErrorCnt() const { return codeErrorCnt_; }

 private:
  int codeErrorCnt_ = 0;
  bool isReturning_ = false;
};

// The entries that a failed session leaves when the server asks for them.
void pushNetErrorLog(bool isBattle);

}  // namespace karvo
