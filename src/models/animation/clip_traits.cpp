/*
 * Sorts a clip by searching its lower-cased path for known folder and name parts, and stores each
 * match as one bit. The tests are independent, so one clip can carry several traits: a name with
 * "throwdropitem" gets SkillOrThrow, Throw, FreesLeftHand and HidesWeapon. Search parts must be
 * written in lower case, or they can never match.
 */
#include "models/animation/clip_traits.h"

#include "engine/text.h"

#include <algorithm>
#include <initializer_list>

namespace lumivex {

ClipTraits::ClipTraits(std::string_view clipName) {
    const std::string name = eng::lower(clipName);
    const auto has = [&](std::string_view part) { return name.find(part) != std::string::npos; };
    const auto hasAny = [&](std::initializer_list<std::string_view> parts) {
        return std::any_of(parts.begin(), parts.end(), has);
    };
    const auto mark = [&](ClipTrait trait, bool when) {
        if (when) _bits |= static_cast<std::uint32_t>(trait);
    };

    const bool chibi = has("/lx_chibi/");
    mark(ClipTrait::Chibi, chibi);
    // The second test catches a bare name without a folder. "spin" counts as a roll only among
    // chibi clips.
    mark(ClipTrait::Roll, hasAny({"/stdroll"}) || name.starts_with("stdroll") || (chibi && has("spin")));
    // Chibi clips for the upper body alone are left out, even when their path contains "_run".
    mark(ClipTrait::Running, has("/stdrun") || (chibi && !hasAny({"upbody", "_up_run_"}) &&
                                                hasAny({"/lx_run8_", "/run", "_run"})));
    mark(ClipTrait::Shoot, has("stdshoot") || (chibi && has("shoot")));
    mark(ClipTrait::Gesture, hasAny({"/gesture/", "/dance"}));
    mark(ClipTrait::Spurt, hasAny({"spurt", "phidot", "pt_transfer", "samurai_"}));
    mark(ClipTrait::SkillOrThrow, hasAny({"skill_anim", "throwdropitem"}));
    mark(ClipTrait::Change, has("change"));
    mark(ClipTrait::Reload, has("reload"));
    mark(ClipTrait::Throw, has("throw"));
    mark(ClipTrait::FreesLeftHand, hasAny({"reload", "throw", "shoot_sniper", "skill"}));
    mark(ClipTrait::HidesWeapon, hasAny({"throwdropitem", "stdeat", "stdoutcry", "stdcatch", "knives_sh0"}));
    mark(ClipTrait::ThirdPerson, has("/thirdperson/male/"));
    mark(ClipTrait::Avatar, has("/character/avatar/"));
    mark(ClipTrait::AvatarIdle, has("/character/avatar/idle"));
    mark(ClipTrait::Card, has("/character/card/"));
    mark(ClipTrait::Fly, has("/fly/"));
    mark(ClipTrait::Gaddi, has("gaddi"));
    // Matches the end of the path, so that longer names such as "stdidlemenu" don't count.
    mark(ClipTrait::StandingIdle, name.ends_with("/stdidle.anim.cache"));
    mark(ClipTrait::Lobby, hasAny({"lobby", "stdidlemenu"}));
    mark(ClipTrait::Turn, has("/stdturn"));
    mark(ClipTrait::Death, chibi && hasAny({"/dead_by_", "/death_"}));
}

} // namespace lumivex
