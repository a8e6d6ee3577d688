/*
 * Gives the tutorial steps as text constants, so that code which reads or reports a step need not
 * spell it out. The current names come first, those starting with TECH after the others; older
 * names follow, marked OLD_ and V1 to V3. Changing a text here breaks the match with steps already
 * kept under it. These are char arrays, so == between two of them compares addresses; compare the
 * text through std::string_view or std::string.
 */
#pragma once

namespace karvo::GAMESTEP {

// The steps of the two lobby tutorials. The server keeps the rookie's by these names.
inline constexpr char START[] = "none";  // a role that never began
inline constexpr char WELCOME[] = "NEW_GAMESTEP_WELCOME";
inline constexpr char FIRSTBATTLE[] = "NEW_GAMESTEP_FIRSTBATTLE";
inline constexpr char TO_BUYTANK[] = "NEW_GAMESTEP_TO_BUYTANK";
inline constexpr char BUYTANK[] = "NEW_GAMESTEP_BUYTANK";
inline constexpr char TO_BATTLE[] = "NEW_GAMESTEP_TO_BATTLE";
inline constexpr char BATTLE[] = "NEW_GAMESTEP_BATTLE";
inline constexpr char TO_TASK[] = "NEW_GAMESTEP_TO_TASK";
inline constexpr char TASK[] = "NEW_GAMESTEP_TASK";
inline constexpr char SECONDBATTLE[] = "NEW_GAMESTEP_SECONDBATTLE";
inline constexpr char UPGRADE_ENTER[] = "NEW_GAMESTEP_UPGRADE_ENTER";
inline constexpr char UPGRADE_BUY[] = "NEW_GAMESTEP_UPGRADE_BUY";
inline constexpr char UPGRADE_DELIVER[] = "NEW_GAMESTEP_UPGRADE_DELIVER";
inline constexpr char UPGRADE_COMPLETE[] = "NEW_GAMESTEP_UPGRADE_COMPLETE";
inline constexpr char NAME[] = "NEW_GAMESTEP_NAME";
inline constexpr char FINISHED[] = "NEW_GAMESTEP_FINISHED";
// This text alone among the numbered ones ends in _NEW, so they cannot be built from a number:
// TUTORIAL_TECHNOLOGY_STEP_1 matches nothing here.
inline constexpr char TECH_1[] = "TUTORIAL_TECHNOLOGY_STEP_1_NEW";
inline constexpr char TECH_2[] = "TUTORIAL_TECHNOLOGY_STEP_2";
inline constexpr char TECH_3[] = "TUTORIAL_TECHNOLOGY_STEP_3";
// Lacks the TUTORIAL_ prefix of the three before it, so a test for that prefix misses this one.
inline constexpr char TECH_FINISHED[] = "TECH_FINISHED";

// What earlier versions of the game called theirs, and the server may still tell.
inline constexpr char OLD_WELCOME_V1[] = "GAMESTEP_WELCOME";
// Compare V1 texts whole: GAMESTEP_WELCOME also occurs inside NEW_GAMESTEP_WELCOME, so a substring
// search would take a current step for an old one. Nor does adding NEW_ convert them: apart from
// WELCOME, no result, such as NEW_GAMESTEP_GET_MONEY, is a current step.
inline constexpr char OLD_GET_MONEY_V1[] = "GAMESTEP_GET_MONEY";
inline constexpr char OLD_JOIN_BATTLE_V1[] = "GAMESTEP_JOIN_BATTLE";
inline constexpr char OLD_INPUT_NAME_V1[] = "GAMESTEP_INPUT_NAME";
inline constexpr char OLD_ENTER_UPGRADE_V1[] = "GAMESTEP_ENTER_UPGRADE";
inline constexpr char OLD_DEVELOP_UPGRADE_V1[] = "GAMESTEP_DEVELOP_UPGRADE";
inline constexpr char OLD_FINISH_UPGRADE_V1[] = "GAMESTEP_FINISH_UPGRADE";
inline constexpr char OLD_COMPLETED_UPGRADE_V1[] = "GAMESTEP_COMPLETED_UPGRADE";
inline constexpr char OLD_COMPLETE_V1[] = "GAMESTEP_COMPLETE";

// The same care holds here, as AVATAR_TUTORIAL_WELCOME is part of the V3 text
// NEW_AVATAR_TUTORIAL_WELCOME.
inline constexpr char OLD_WELCOME_V2[] = "AVATAR_TUTORIAL_WELCOME";
inline constexpr char OLD_COMPLIMENT_V2[] = "AVATAR_TUTORIAL_COMPLIMENT";
inline constexpr char OLD_NAME_V2[] = "AVATAR_TUTORIAL_NAME";
inline constexpr char OLD_BUYTANK_V2[] = "AVATAR_TUTORIAL_BUYTANK";
inline constexpr char OLD_SECONDBATTLE_V2[] = "AVATAR_TUTORIAL_SECONDBATTLE";
// Also the beginning of the next two texts, so a prefix test for this step matches those as well.
inline constexpr char OLD_UPGRADE_V2[] = "AVATAR_TUTORIAL_UPGRADE";
inline constexpr char OLD_UPGRADE_DIERBU_V2[] = "AVATAR_TUTORIAL_UPGRADE_DIERBU";
inline constexpr char OLD_UPGRADE_DISANBU_V2[] = "AVATAR_TUTORIAL_UPGRADE_DISANBU";
// Written without the underscore that V3 and the current names have in TO_BATTLE.
inline constexpr char OLD_TOBATTLE_V2[] = "AVATAR_TUTORIAL_TOBATTLE";
inline constexpr char OLD_FIRSTBATTLE_V2[] = "AVATAR_TUTORIAL_FIRSTBATTLE";
inline constexpr char OLD_FINISHED_V2[] = "AVATAR_TUTORIAL_FINISHED";

// Every V3 ending also exists among the current steps, so swapping NEW_AVATAR_TUTORIAL_ for
// NEW_GAMESTEP_ gives a current text. The reverse fails for UPGRADE_COMPLETE, which V3 does not
// have.
inline constexpr char OLD_WELCOME_V3[] = "NEW_AVATAR_TUTORIAL_WELCOME";
inline constexpr char OLD_FIRSTBATTLE_V3[] = "NEW_AVATAR_TUTORIAL_FIRSTBATTLE";
inline constexpr char OLD_NAME_V3[] = "NEW_AVATAR_TUTORIAL_NAME";
inline constexpr char OLD_TO_BUYTANK_V3[] = "NEW_AVATAR_TUTORIAL_TO_BUYTANK";
inline constexpr char OLD_BUYTANK_V3[] = "NEW_AVATAR_TUTORIAL_BUYTANK";
inline constexpr char OLD_UPGRADE_ENTER_V3[] = "NEW_AVATAR_TUTORIAL_UPGRADE_ENTER";
inline constexpr char OLD_UPGRADE_BUY_V3[] = "NEW_AVATAR_TUTORIAL_UPGRADE_BUY";
inline constexpr char OLD_UPGRADE_DELIVER_V3[] = "NEW_AVATAR_TUTORIAL_UPGRADE_DELIVER";
inline constexpr char OLD_TO_BATTLE_V3[] = "NEW_AVATAR_TUTORIAL_TO_BATTLE";
inline constexpr char OLD_BATTLE_V3[] = "NEW_AVATAR_TUTORIAL_BATTLE";
inline constexpr char OLD_TO_TASK_V3[] = "NEW_AVATAR_TUTORIAL_TO_TASK";
inline constexpr char OLD_TASK_V3[] = "NEW_AVATAR_TUTORIAL_TASK";
inline constexpr char OLD_SECONDBATTLE_V3[] = "NEW_AVATAR_TUTORIAL_SECONDBATTLE";
inline constexpr char OLD_FINISHED_V3[] = "NEW_AVATAR_TUTORIAL_FINISHED";

}  // namespace karvo::GAMESTEP
