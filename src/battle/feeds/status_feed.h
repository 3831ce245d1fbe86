#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

struct BattleState;
struct OfficialSkillDef;
class HeroBuffs;

// The views in these entries are valid until the battle's next step.

struct PassiveHudSkillEntry {
    int SkillId = 0;
    bool IsBossSkill = false;
    std::string_view IconPath, DisabledIconPath;
    std::string_view Name;
    int Level = 0;
    bool IsTriggeredOrActive = false;
    std::string StatusTag; ///< "Lv.3", "BẬT" or "12s"
};

struct ActiveBuffHudEntry {
    std::string_view IconPath, Label;
    float RemainingSeconds = 0;
    bool IsHighlightProc = false; ///< a harmful condition
};

/// The HUD's two strips of icons. The lists are cleared first and keep their capacity.
class StatusFeed {
public:
    StatusFeed(const BattleState& state, const HeroBuffs& buffs) : _state(state), _buffs(buffs) {}

    /// The boss skill, then the learned passive skills, then the special ones. Returns their number.
    int GetPassiveHudSkillEntries(std::vector<PassiveHudSkillEntry>& results);
    /// Buffs, then medicine heals, then conditions.
    void GetActiveHudBuffEntries(std::vector<ActiveBuffHudEntry>& results) const;

private:
    struct IconPaths {
        std::string Lit, Disabled;
    };

    PassiveHudSkillEntry EntryFor(const OfficialSkillDef& skill, int level);
    bool IsOfficialPassiveLit(const OfficialSkillDef& skill) const;
    void ApplySpecialRule(PassiveHudSkillEntry& entry) const;

    const BattleState& _state;
    const HeroBuffs& _buffs;
    std::map<std::string, IconPaths> _iconPaths; ///< by icon name
};

} // namespace lumivex
