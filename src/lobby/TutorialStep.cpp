/*
 * Gives the newcomer's tutorial steps an order, so that TutorialStep can answer "at", "after" and
 * "at least" by comparing two numbers.
 */
#include "lobby/TutorialStep.h"

#include <array>

namespace karvo {

namespace {

struct Rank {
  std::string_view step;
  int rank;
};
// Only the order of the ranks counts, so the unused 3 does no harm. A new step needs a rank
// between its neighbours and a larger array size.
constexpr std::array<Rank, 15> ranks{{{GAMESTEP::WELCOME, 0},
                                      {GAMESTEP::FIRSTBATTLE, 1},
                                      {GAMESTEP::TO_BUYTANK, 2},
                                      {GAMESTEP::BUYTANK, 4},
                                      {GAMESTEP::TO_BATTLE, 5},
                                      {GAMESTEP::BATTLE, 6},
                                      {GAMESTEP::TO_TASK, 7},
                                      {GAMESTEP::TASK, 8},
                                      {GAMESTEP::SECONDBATTLE, 9},
                                      {GAMESTEP::UPGRADE_ENTER, 10},
                                      {GAMESTEP::UPGRADE_BUY, 11},
                                      {GAMESTEP::UPGRADE_DELIVER, 12},
                                      {GAMESTEP::UPGRADE_COMPLETE, 13},
                                      {GAMESTEP::NAME, 14},
                                      {GAMESTEP::FINISHED, 15}}};

}  // namespace

int TutorialStep::rankOf(std::string_view step) {
  for (const auto& row : ranks) {
    if (row.step == step) return row.rank;
  }
  // Lower than the rank of the first step, so an unknown step counts as before all of them.
  return -1;
}

}  // namespace karvo
