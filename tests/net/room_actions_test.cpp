/*
 * Sends sample room actions through a room that keeps the outgoing text, and compares that JSON
 * character by character. An action converts to RoomActionVfx, leaves through one of two send
 * calls depending on whether it has a position, and ends up in TextRoom's Text. Action types that
 * can be read back are also parsed and serialised again, which must give the same JSON. The kinds
 * share one small set of fields, so the same field carries different things from one kind to the
 * next.
 */
#include "net/room_actions.h"

#include "progression/growth/skill_ids.h"
#include "tests/support/recording_room.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

namespace lumivex {
namespace {

struct TextRoom : RecordingRoom {
    std::string Text;

private:
    void SendRoomText(std::string json) override { Text = std::move(json); }
};

// The expected text starts inside the kind string, because the fixed prefix ends with an open
// quote. Callers therefore begin with the bare kind and its closing quote, and leave out the final
// brace.
template <class Action> void ExpectMessage(const Action& action, const std::string& fields) {
    TextRoom room;
    const bool hasPlace = RoomActionVfx(action).pos.has_value();
    if (hasPlace)
        room.SendRoomWorldActionVfx(action);
    else
        room.Send<RoomActionVfx>(action);
    EXPECT_EQ(room.Text, R"({"type":"action_vfx","kind":")" + fields + "}");
    // Decided at compile time: a type without a static Of skips the read-back and is checked by
    // its text alone.
    if constexpr (requires { Action::Of({}); }) {
        const auto read = ReadAction<Action>(action);
        ASSERT_TRUE(read);
        EXPECT_EQ(ClientMessageJson(RoomActionVfx(*read)), ClientMessageJson(RoomActionVfx(action)));
    }
}

TEST(RoomActions, HaveTheFormThatEveryClientReads) {
    const glm::vec3 there{1, 2, 3}, way{0, 0, 1};
    // Positions print with two decimals and directions with three, so a change of precision alone
    // fails these comparisons.
    const std::string at = R"(,"posX":1.00,"posY":2.00,"posZ":3.00)",
                      ahead = R"(,"dirX":0.000,"dirY":0.000,"dirZ":1.000)",
                      still = R"(,"dirX":0.000,"dirY":0.000,"dirZ":0.000)";
    ExpectMessage(SwapAction{2}, R"(swap","skillId":0,"wpnSlot":2)");
    ExpectMessage(ReloadAction{2}, R"(reload","skillId":0,"wpnSlot":2)");
    ExpectMessage(RollAction{2, way}, R"(roll","skillId":0,"wpnSlot":2)" + ahead);
    ExpectMessage(GestureAction{7, 2}, R"(gesture","skillId":7,"wpnSlot":2)");
    ExpectMessage(AssistsAction{7, 2}, R"(assists","skillId":7,"wpnSlot":2)");
    LaunchAction launch{.WeaponSlot = 2,
                        .Model = "grenade_04",
                        .Start = there,
                        .Velocity = way,
                        .Explosion = LaunchAction::kGrenade,
                        .Radius = 5};
    ExpectMessage(launch, R"(grenade","skillId":0,"wpnSlot":2,"extra":"grenade_04")" + at + ahead +
                              R"(,"explosion":0,"gravity":0,"radius":5,"poisons":false)");
    // Explosion selects the kind. With kGrenade the message is a grenade with weapon slot 2; with
    // 1 it is a bot_buff with skill 500 and slot -1, and the slot set above is not sent.
    launch.Explosion = 1;
    ExpectMessage(launch, R"(bot_buff","skillId":500,"wpnSlot":-1,"extra":"grenade_04")" + at + ahead +
                              R"(,"explosion":1,"gravity":0,"radius":5,"poisons":false)");
    // Level 4 and detail 2 share the extra field as "4+2". The arrow rain below puts its bow's
    // name there instead.
    ExpectMessage(SkillAction{.SkillId = kSkillHealingBeacon,
                              .WeaponSlot = 1,
                              .Level = 4,
                              .Detail = 2,
                              .Position = there,
                              .Direction = way},
                  R"(skill","skillId":14,"wpnSlot":1,"extra":"4+2")" + at + ahead);
    ExpectMessage(
        SkillAction{.SkillId = kSkillArrowRain, .Bow = "bow_02", .Position = there, .Direction = way},
        R"(skill","skillId":9,"wpnSlot":0,"extra":"bow_02")" + at + ahead);
    // A field has no weapon, so wpnSlot carries the team: Red is sent as 2.
    ExpectMessage(FieldAction{kSkillTrap, RoomTeam::Red, 3, there},
                  R"(field","skillId":13,"wpnSlot":2,"extra":"3")" + at + still);
    // The direction fields carry state here: life 40.5 in dirX, hit points 120 in dirY and number
    // 8 in dirZ.
    ExpectMessage(StandingAction{.SkillId = kSkillTrap,
                                 .BotTeam = RoomTeam::Red,
                                 .Level = 3,
                                 .Number = 8,
                                 .Life = 40.5f,
                                 .Hp = 120,
                                 .Position = there},
                  R"(standing","skillId":13,"wpnSlot":2,"extra":"3")" + at +
                      R"(,"dirX":40.500,"dirY":120.000,"dirZ":8.000)");
    ExpectMessage(DeployableHitAction{{kSkillTrap, 5, there}, 80},
                  R"(field_hit","skillId":13,"wpnSlot":5,"extra":"80")" + at + still);
    ExpectMessage(DeployableDestroyedAction{{kSkillTrap, 5, there}},
                  R"(field_destroyed","skillId":13,"wpnSlot":5,"extra":"0")" + at + still);
    // The -1 does not reach the message: wpnSlot is 0 and extra is empty.
    ExpectMessage(BlastAction{3, -1, there}, R"(blast","skillId":3,"wpnSlot":0,"extra":"")" + at + still);
    ExpectMessage(VisibleAction{kSkillShield, 4},
                  R"(bot_buff","skillId":1,"wpnSlot":4,"extra":"","posX":0.00,"posY":0.00,"posZ":0.00)" +
                      still);
    ExpectMessage(BossSkillAction{2, there},
                  R"(boss_skill","skillId":2,"wpnSlot":0,"extra":"")" + at + still);
    ExpectMessage(BossRocketAction{there}, R"(boss_rocket","skillId":0,"wpnSlot":0,"extra":"")" + at + still);
}

} // namespace
} // namespace lumivex
