#pragma once

#include <string>
#include <string_view>

namespace eng {
class Object;
}

namespace lumivex {

struct BattleState;
class PdeSkeletonAnimator;

/// Plays the clips with which heroes cast their skills.
class SkillClips {
public:
    explicit SkillClips(BattleState& state) : _state(state) {}

    /// Modes are "skill_eat", "shock_pulse", "skill_tread", "bio_overreaction", "throw_item", "transfer",
    /// "assassin_spurt", "dash_slash", "bow_volley", "roll_left", "roll_right" and "claw"; any other plays
    /// the generic cast. The animator may be none.
    void PlayHumanPcSkillAnimation(PdeSkeletonAnimator* anim, std::string_view mode, bool recordForPlayer);
    /// Any clip on the local hero.
    void PlayAuthenticSkillAnim(std::string_view animPath, bool fullBody, float speedMultiplier,
                                bool lockLegsWhenMoving);

private:
    std::string PlayBowVolley(PdeSkeletonAnimator* anim) const;
    const eng::Object* WeaponSocketOf(const PdeSkeletonAnimator& actorAnimator) const;

    BattleState& _state;
};

/// The dash clip of the weapon in the hands. The animator may be none.
std::string ResolveLxChibiSpurtAnimPath(const PdeSkeletonAnimator* anim, std::string_view activeModelId);
/// The clip of the animator's own knife set where there is one, else that of the first knife.
std::string ResolveKnifeSpurtAnimPath(const PdeSkeletonAnimator* anim, std::string_view clipName);

} // namespace lumivex
