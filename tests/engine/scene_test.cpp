#include "engine/object.h"

#include "engine/asset.h"
#include "engine/clock.h"

#include <gmock/gmock.h>

namespace {

using namespace eng;
using testing::ElementsAre;

std::vector<std::string> said;

struct Speaker : Component {
    explicit Speaker(std::string n = "a") : name(std::move(n)) {}
    std::string name;
    void say(const char* what) { said.push_back(name + " " + what); }
    void wake() override { say("wake"); }
    void becameEnabled() override { say("enabled"); }
    void becameDisabled() override { say("disabled"); }
    void start() override { say("start"); }
    void update() override { say("update"); }
    void lateUpdate() override { say("late"); }
    void destroyedNow() override { say("destroyed"); }
};

struct Scene : testing::Test {
    Scene() { said.clear(); }
    ~Scene() override {
        clearScene();
        setPlaying(true);
    }
    static std::vector<std::string> take() { return std::exchange(said, {}); }
};

TEST_F(Scene, CallsBackInOrder) {
    const Ref<Object> object = Object::create("o");
    Ref<Speaker> a = object->add<Speaker>("a");
    EXPECT_THAT(take(), ElementsAre("a wake", "a enabled"));
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a start", "a update", "a late"));
    object->setActive(false);
    EXPECT_THAT(take(), ElementsAre("a disabled"));
    runFrame();
    EXPECT_THAT(take(), ElementsAre());
    destroy(object);
    EXPECT_FALSE(a);
    EXPECT_THAT(take(), ElementsAre());
    runFrame();
    EXPECT_THAT(take(), ElementsAre("a destroyed"));
}

} // namespace
