/*
 * Builds one line of text from two tables: the achievement's row gives its level and its type, and
 * the row of that type gives the name. If either row is missing, the text is empty.
 */
#include "screens/progress/AchievementTip.h"

#include "lobby/GameTables.h"
#include "lobby/account/PlayerAccount.h"

namespace karvo {

StyledText achievementTip(const char* key, const char* size, uint32_t achievement, uint32_t day) {
  if (achievement == 0 || !PlayerAccount::instance().hasUnlockedAchievement()) return {};
  const auto row = GameTables::NEW_ACHIEVEMENT().find("id", achievement);
  const auto kind = GameTables::NEW_ACHIEVEMENT_TYPE().find("type", row["type"]);
  if (!row || !kind) return {};
  return LT(LTString(key), size, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER},
            {{"achievement", LTString(kind["type_name"].text()), size, LTOption::COLOR_WHITE},
             {"level", row["level"].text(), size, LTOption::COLOR_LIGHTKHAKI},
             {"day", day, size, LTOption::COLOR_WHITE}});
}

}  // namespace karvo
