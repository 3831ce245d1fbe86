#pragma once

#include "engine/space.h"
#include "tools/sample_content/hero/hero_pose.h"

#include <cmath>
#include <initializer_list>

/// Clip authoring helpers: curves over normalized clip time, and the poses that most of them begin from.
namespace sample {

/// One oscillation per clip.
inline float Wave(float t, float shift = 0) { return std::sin(eng::kTwoPi * (t + shift)); }

template <class T> struct Key {
    float t;
    T value;
};
/// Interpolates through all keys, easing in and out at each.
template <class T> T Through(float t, std::initializer_list<Key<T>> keys) {
    const Key<T>* last = keys.begin();
    for (const Key<T>& key : keys) {
        if (t <= key.t) {
            if (key.t <= last->t) return key.value;
            return last->value +
                   (key.value - last->value) * eng::smoothstep((t - last->t) / (key.t - last->t));
        }
        last = &key;
    }
    return last->value;
}
inline float Numbers(float t, std::initializer_list<Key<float>> keys) { return Through<float>(t, keys); }
inline glm::vec3 Positions(float t, std::initializer_list<Key<glm::vec3>> keys) {
    return Through<glm::vec3>(t, keys);
}

/// Ready to shoot, one foot ahead, knees slightly bent.
HeroPose Ready();
/// No weapon, arms hanging, a look around.
HeroPose AtEase(float t);

// A rifle pose with something else in the right hand, held where the player sees it from behind.

/// The blade shows its broad side; the left hand is a guard in front of the chest.
HeroPose WithBlade(HeroPose pose);
/// Ready to throw.
HeroPose WithGrenade(HeroPose pose);
/// The next grenade comes up from the belt.
HeroPose DrawGrenade(float t);

struct ClipRow {
    const char* name; ///< below "animation/character/"
    int frames;
    HeroPose (*pose)(float);
};

} // namespace sample
