/*
 * Builds and checks both halves of the opening handshake. The answer is the filter word, low byte
 * first, then eight random bytes, then the same eight XORed with the key, whose four bytes are
 * used twice. isAnswer repeats the XOR and compares.
 */
#include "net/PublicKey.h"

#include "net/Frame.h"
#include "system/Random.h"

namespace karvo {

namespace {
constexpr size_t randomBytes = PublicKey::VALLIDATE_DATA_LEN / 2;
// 10 - 4 = 6: the key fills the last four bytes of the frame.
constexpr size_t keyPosition = PublicKey::PUBLIC_KEY_RECV_DATA_LEN - PublicKey::PUBLIC_KEY_LEN;
}  // namespace

PublicKey::Answer PublicKey::getConnectionVerifyCode(std::span<const uint8_t, PUBLIC_KEY_RECV_DATA_LEN> verifyFrame) {
  Answer answer{FILTER_WORD & 255, FILTER_WORD >> 8};
  auto* random = Random::instance();
  for (size_t i = 0; i < randomBytes; ++i) {
    const auto byte = static_cast<uint8_t>(random ? random->below(100) : 0);
    answer[2 + i] = byte;
    answer[2 + randomBytes + i] = byte ^ verifyFrame[keyPosition + i % PUBLIC_KEY_LEN];
  }
  return answer;
}

// The frame starts with its length, 10, and its type, each low byte first. The key follows the
// same order: 0x01020304 is stored as 4, 3, 2, 1.
PublicKey::VerifyFrame PublicKey::makeVerifyFrame(uint32_t key) {
  VerifyFrame frame{PUBLIC_KEY_RECV_DATA_LEN, 0, MESSAGE_TYPE_VERIFY, 0};
  for (size_t i = 0; i < PUBLIC_KEY_LEN; ++i) frame[keyPosition + i] = static_cast<uint8_t>(key >> (8 * i));
  return frame;
}

bool PublicKey::isAnswer(const VerifyFrame& verifyFrame, std::span<const uint8_t, ANSWER_LEN> answer) {
  if ((answer[0] | answer[1] << 8) != FILTER_WORD) return false;
  for (size_t i = 0; i < randomBytes; ++i) {
    const int masked = answer[2 + i] ^ verifyFrame[keyPosition + i % PUBLIC_KEY_LEN];
    if (answer[2 + randomBytes + i] != masked) return false;
  }
  return true;
}

}  // namespace karvo
