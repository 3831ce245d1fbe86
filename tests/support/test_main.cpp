#include <gtest/gtest.h>

#ifdef __SANITIZE_ADDRESS__
/// What the graphics driver keeps in its own variables would count as lost once they are unloaded.
extern "C" int dlclose(void*) { return 0; }
#endif

int main(int argc, char** argv) {
    ::testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
