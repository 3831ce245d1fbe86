#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Plain questions about the battle that every folder may ask.
namespace lumivex {

class BattleRoom;
struct BattleState;
struct HeroLoadout;
struct MapLevelRecord;
struct MatchSetup;
struct PlayerStateFrame;
enum class BattleTeam;
enum class RoomTeam;

/// The numbers name the bosses' model folders.
enum class BossFamily { DurableSlayer = 1, HeatSlayer = 2, EnergyCore = 3, LavaLord = 4, DepotLeader = 6 };

inline constexpr float kHeroSpawnProtectionSeconds = 3;
/// The time in the park that earns one reward.
inline constexpr float kParkPeriodSeconds = 1800;
inline constexpr std::string_view kStartMapCode = "LEVEL13";

// The mode and the map.

/// A boss raid: by its mode, or by a boss map in any mode.
bool IsBossMode(const MatchSetup& setup);
bool IsSocialParkMode(const MatchSetup& setup);
BossFamily ResolveActiveBossFamilyIndex(const MatchSetup& setup);
/// The score that wins the match, for tools: the game's rules ask `ScoreToWin`.
int TargetWinScore(const BattleState& state);
/// None without a content store or with an index outside its list.
const MapLevelRecord* SelectedMapRecord(const MatchSetup& setup);
/// In upper case; the start map's without a map record.
std::string SelectedMapCode(const MatchSetup& setup);
/// The first map of that code, in any case.
std::optional<int> FindMapIndexByCode(std::string_view code);
/// The index wraps both ways. A mode that the map doesn't support becomes the map's official one.
void SelectMapByIndex(MatchSetup& setup, int index);

// The room.

/// The room while its socket is connected, else null.
BattleRoom* ConnectedRoom(const BattleState& state);
/// Connected, and with at least one other member.
bool IsSharedRoom(const BattleState& state);
/// Whether somebody else has taken part in this match lately, and may play on if this client loses its line.
bool HadCompany(const BattleState& state);
/// Cut off from a match that others may play on. They decide how it ends.
bool AwaitsRoom(const BattleState& state);
/// Whether this client decides over bots and objectives; always true offline.
bool IsRoomAuthority(const BattleState& state);
/// The local side starts from the red base. Its score is still `ScoreBlue`.
bool IsLocalPlayerOnRedMapSide(const BattleState& state);
/// The room team that plays on that side. In a boss raid the players are blue.
RoomTeam RoomTeamOfSide(const BattleState& state, BattleTeam team);
/// The living hero as the others are to see him, standing still.
PlayerStateFrame FrameOfStandingHero(const BattleState& state);

// The local player.

/// The name of the character being played, or a default one.
std::string LocalPlayerName();
/// Of the card that the hero wears; -1 without one.
int SelectedCardSid(const MatchSetup& setup);
/// The active slot if it holds a bow, else the first that does, else -1.
int FindBowWeaponSlot(const HeroLoadout& loadout);
/// The first slot with a knife or stick, else -1.
int FindKnifeOrMeleeWeaponSlot(const HeroLoadout& loadout);
/// 0 to 5, of the active class; 0 without game systems.
int LearnedSkillLevel(int skillId);
/// The level of a special skill that the selected class may use and has learned, else 0.
int LearnedSpecialSkillLevel(const MatchSetup& setup, int specialSkillId);
/// The mastery level of that boss skill when it is the equipped one, else 0.
int EquippedBossSkillLevel(int bossSkillIndex);
/// Empty without wings.
std::string EquippedWingMeshId();

} // namespace lumivex
