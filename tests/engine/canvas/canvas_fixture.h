#pragma once

#include "engine/canvas/cached_mesh.h"
#include "engine/input.h"
#include "engine/ui_layout.h"
#include "engine/ui_widgets.h"
#include "tests/support/pictures.h"

/// A canvas of 640 x 360 units, one unit a pixel, with helpers that touch it.
class CanvasTest : public PictureTest {
protected:
    eng::Ref<eng::Canvas> canvas;

    void SetUp() override {
        PictureTest::SetUp();
        canvas = eng::Object::create("Canvas")->add<eng::Canvas>();
        canvas->setReference({kWidth, kHeight}, 0.5f);
    }

    void TearDown() override {
        eng::clearScene();
        eng::runFrame(); // a field that still has the focus raises its end-edit event
    }

    /// An image by its lower left corner within the parent, which is the canvas unless another is given.
    eng::Ref<eng::Image> box(const char* name, const glm::vec2& corner, const glm::vec2& size,
                             eng::Object* parent = nullptr, const eng::Color& color = {}) const {
        const auto object = eng::Object::create(name, parent ? parent : &canvas->object());
        const auto image = object->add<eng::Image>(color);
        image->rectangle().setAnchors({0, 0}, {0, 0});
        image->rectangle().setPivot({0, 0});
        image->rectangle().setAnchoredPosition(corner);
        image->rectangle().setSizeDelta(size);
        return image;
    }

    /// Each of these takes a frame.
    static void touch(eng::TouchPhase phase, const glm::vec2& at, int finger = 0) {
        eng::feed::touch(finger, phase, at);
        eng::runFrame();
    }
    static void press(const glm::vec2& at, int finger = 0) { touch(eng::TouchPhase::Began, at, finger); }
    static void move(const glm::vec2& at, int finger = 0) { touch(eng::TouchPhase::Moved, at, finger); }
    static void lift(const glm::vec2& at, int finger = 0) { touch(eng::TouchPhase::Ended, at, finger); }
    static void tap(const glm::vec2& at) {
        press(at);
        lift(at);
    }
};
