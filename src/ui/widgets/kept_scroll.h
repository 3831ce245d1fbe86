#pragma once

#include "engine/ui_widgets.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace lumivex {

/// Preserves a list's scroll position across rebuilds of its panel.
class KeptScroll {
public:
    /// `content` is what `CreateScrollVertical` or `CreateScrollGrid` returned.
    void Attach(eng::Object& content) {
        eng::Object& view = *content.parent();
        view.get<eng::ScrollView>()->setPosition(*_position);
        view.add<Recorder>(_position);
    }
    /// The next list starts at the top.
    void Reset() { _position = std::make_shared<float>(1.0f); }

private:
    class Recorder final : public eng::Component {
    public:
        explicit Recorder(std::shared_ptr<float> position) : _position(std::move(position)) {}
        void lateUpdate() override {
            *_position = std::clamp(object().get<eng::ScrollView>()->position(), 0.0f, 1.0f);
        }

    private:
        std::shared_ptr<float> _position;
    };

    std::shared_ptr<float> _position = std::make_shared<float>(1.0f);
};

} // namespace lumivex
