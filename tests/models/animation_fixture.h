#pragma once

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/object.h"
#include "models/animation/skeleton_animator.h"
#include "tools/sample_content/formats/cache_file.h"
#include "tools/sample_content/formats/skeleton_file.h"
#include "tools/sample_content/hero/hero_skeleton.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

/// A content store whose only archive lies in memory, and heroes without clips but those that a test adds.
class AnimationTest : public testing::Test {
protected:
    AnimationTest() {
        eng::Object::create("content")->add<lumivex::LumivexDataManager>();
        Put("skeleton/basemodel.skel.cache", sample::SkeletonFile(sample::HeroBones()));
    }
    ~AnimationTest() override {
        lumivex::ClearHotfixAnimRedirects();
        lumivex::PdeSkeletonAnimator::ClearAllCaches();
        eng::clearScene();
    }

    static void Put(const std::string& path, eng::ByteView payload) {
        auto& archive = lumivex::LumivexDataManager::Instance()->Archives().EnsureVirtualPdeMounted();
        archive.MountVirtualRaw("check", path, sample::StoredCache(payload));
    }
    /// A clip that holds the root still and moves one bone from 0 to `reach` along x in `frames` frames.
    static void PutClip(const std::string& path, int frames = 31, const std::string& bone = "chest",
                        float reach = 0.3f) {
        sample::Track root{"skel_origin", {}}, moving{bone, {}};
        for (int i = 0; i < frames; ++i) {
            root.frames.emplace_back();
            moving.frames.push_back(
                {{reach * static_cast<float>(i) / static_cast<float>(std::max(frames - 1, 1)), 0, 0}});
        }
        Put(path, sample::ClipFile({root, moving}));
    }
    static void PutWeaponClip(const std::string& set, const std::string& name, int frames = 31) {
        PutClip(lumivex::WeaponClipPath(set, name), frames);
    }

    static eng::Ref<lumivex::PdeSkeletonAnimator>
    MakeHero(const std::string& skeleton = "skeleton/basemodel.skel.cache") {
        const auto animator = eng::Object::create("hero")->add<lumivex::PdeSkeletonAnimator>();
        EXPECT_TRUE(animator->InitializeFromPde(skeleton));
        return animator;
    }
    /// Lets time pass in steps of a 60th of a second.
    static void Step(lumivex::PdeSkeletonAnimator& animator, float seconds) {
        for (; seconds > 0.0001f; seconds -= 1 / 60.0f) animator.StepAnimation(std::min(seconds, 1 / 60.0f));
    }
};
