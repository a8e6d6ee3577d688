#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace karvo {

// The handshake that opens every connection: the server sends a frame with a key, the client answers
// with random bytes and the same bytes under the key.
struct PublicKey {
  static constexpr size_t PUBLIC_KEY_RECV_DATA_LEN = 10;
  static constexpr size_t PUBLIC_KEY_LEN = 4;
  static constexpr size_t VALLIDATE_DATA_LEN = 16;
  static constexpr size_t ANSWER_LEN = 2 + VALLIDATE_DATA_LEN;
  static constexpr uint16_t FILTER_WORD = 24395;  // both ends must have the same

  using VerifyFrame = std::array<uint8_t, PUBLIC_KEY_RECV_DATA_LEN>;
  using Answer = std::array<uint8_t, ANSWER_LEN>;

  // The client's half.
  static Answer getConnectionVerifyCode(std::span<const uint8_t, PUBLIC_KEY_RECV_DATA_LEN> verifyFrame);
  // The server's.
  static VerifyFrame makeVerifyFrame(uint32_t key);
  static bool isAnswer(const VerifyFrame& verifyFrame, std::span<const uint8_t, ANSWER_LEN> answer);
};

}  // namespace karvo
