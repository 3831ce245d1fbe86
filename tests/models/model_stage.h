#pragma once

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/mesh.h"
#include "engine/store.h"
#include "models/animation/animation_library.h"
#include "tests/support/pictures.h"
#include "tools/sample_content/formats/cache_file.h"
#include "tools/sample_content/formats/image_file.h"
#include "tools/sample_content/formats/mesh_file.h"

#include <string>

namespace lumivex {

/// An empty stage with a sun over the content that a test brings.
class ModelStage : public PictureTest {
protected:
    /// Skeletons and clips are cached by path, and the next test brings other files.
    ~ModelStage() override { ClearAnimationFiles(); }

    void SetUp() override {
        PictureTest::SetUp();
        eng::Object::create("Content")->add<LumivexDataManager>();
        const auto sun = eng::Object::create("Sun")->add<eng::Light>();
        sun->color = {1, 0.96f, 0.88f};
        sun->intensity = 1.1f;
        sun->shadows = eng::ShadowKind::Soft;
        sun->object().setRotation(eng::euler({48, -35, 0}));
    }

    /// Looks from a point at another.
    static eng::Camera& Look(const glm::vec3& from, const glm::vec3& at, float fieldOfView = 50) {
        eng::Ref<eng::Camera> camera = eng::mainCamera();
        if (!camera) {
            const auto object = eng::Object::create("Camera");
            object->setTaggedMainCamera(true);
            camera = object->add<eng::Camera>();
            camera->clear = eng::Clear::Color;
            camera->background = {0.62f, 0.83f, 0.97f, 1};
        }
        camera->fieldOfView = fieldOfView;
        camera->object().setPosition(from);
        camera->object().lookAt(at);
        return *camera;
    }
};

/// The same over an archive in memory that holds nothing but what a test adds.
class OwnModels : public ModelStage {
protected:
    void SetUp() override {
        ModelStage::SetUp();
        Archive();
    }
    static PdeArchiveReader& Archive() {
        return LumivexDataManager::Instance()->Archives().EnsureVirtualPdeMounted();
    }
    static void Entry(const std::string& path, eng::ByteView payload) {
        Archive().MountVirtualRaw("", path, sample::StoredCache(payload));
    }
    static void Mesh(const std::string& id, const sample::MeshFile& mesh) {
        Entry(id + ".mesh.cache", mesh.Bytes());
    }
    static void Bitmap(const std::string& path, const eng::Bitmap& picture) {
        Archive().MountVirtualRaw("", path, sample::TgaFile(picture));
    }
};

} // namespace lumivex
