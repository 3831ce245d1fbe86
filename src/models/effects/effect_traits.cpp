/*
 * Turns substrings of an effect's path and of an emitter's texture and name into flags that decide
 * how the emitter is rendered. The effect's flags are worked out first, and EmitterTraits combines
 * them with the emitter's own strings. The flags have no initial values, so the constructors must
 * assign each one, and combined flags have to follow those they use.
 */
#include "models/effects/effect_traits.h"

#include "engine/text.h"

#include <algorithm>
#include <initializer_list>

namespace lumivex {

EffectTraits::EffectTraits(std::string_view path) : Path(path) {
    const auto has = [&](std::initializer_list<std::string_view> parts) {
        return std::any_of(parts.begin(), parts.end(),
                           [&](std::string_view part) { return Path.find(part) != std::string::npos; });
    };
    trailLike = has({"trail", "mzflash", "backfire", "bullets_out", "atomizing", "bullet_"});
    skill7Cast = has({"vfx_skill_7_cast_effect"});
    selfBomb = has({"bomself"});
    shieldLike = selfBomb || skill7Cast || has({"shield", "crack_energy", "p_transfer", "p_tenacity"});
    aureoleDefense = has({"aureole_defense"});
    aureoleFire = has({"aureole_fire"});
    aureole = aureoleDefense || aureoleFire;
    lavaShield = has({"shield_rongyan"});
    halo = has({"halo_defend"});
    vitality = has({"vfx_s_huoli_"});
    samurai = has({"vfx_samurai_"});
    concussion = has({"concuss_head"});
    magneticField = has({"magnetic_field"});
    smoke = has({"smoke_cover", "smoke_arrow"});
    ringFilter = has({"_88", "hachau"});
    skill19Cast = has({"skill_19_cast_effect"});
    shockReceive = has({"s_shock_receive"});
    trail = has({"trail"});
    wing = has({"wing"});
    // Paths caught by the ring filter count as quick casts too, unless they are trails or contain
    // "star_exp".
    quickCast = has({"ichigo", "vfx_q_"}) || (ringFilter && !trail && !has({"star_exp"}));
    keepsHeight = trailLike || shieldLike || halo || samurai || quickCast || wing || concussion || smoke ||
                  magneticField || has({"explosion", "explosino", "mephitis", "pestilence", "decelerate"});
    muzzle = has({"bullets_out", "bullout", "mzflash", "muzzle_flash"});
}

// `Texture` is a view of the emitter's path, so the emitter must outlive its traits and keep that
// string unchanged.
EmitterTraits::EmitterTraits(const EffectTraits& effect, const ParsedPdeVfxEmitter& emitter)
    : Texture(emitter.TexturePath), Name(eng::lower(emitter.Name)) {
    const bool defense = effect.aureoleDefense && TextureHas("vfx_dun01_defense");
    ground = emitter.IsGroundHorizontal;
    defenseDisc = defense && ground;
    defenseColumn = defense && !ground;
    aureoleGround = effect.aureole && ground;
    aureoleParticles = effect.aureole && NameHas("particle");
    aureoleFireBurst = effect.aureole && emitter.IsOneShotU107 &&
                       (TextureHas("new_0105") || TextureHas("lbaozha_001_h3") || TextureHas("fire_small"));
    selfBombRing = effect.selfBomb && TextureHas("ciecle_jiejie");
    selfBombFlare = effect.selfBomb && (TextureHas("radial_flare") || TextureHas("glow_flare"));
}

// Without a slash `rfind` gives npos, and adding 1 wraps to 0, so nothing is removed. Likewise a
// name that has run out of dots stays whole.
std::string_view BareEffectName(std::string_view path) {
    path.remove_prefix(path.rfind('/') + 1);
    for (int i = 0; i < 2; ++i) path = path.substr(0, path.rfind('.'));
    return path;
}

} // namespace lumivex
