#pragma once

#include "engine/object.h"
#include "engine/texture.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

#include <string>

/// Ends the platform that a fixture has started. Later tests in this process rely on frames that draw
/// nothing.
void stopPlatformOfTest();

/// Writes it into the pictures folder, for people to look at. Throws if that fails, or if nothing was drawn.
void savePicture(const eng::Bitmap& picture, const std::string& name);

/// Tests that draw: a platform without a display, the built-in resources, an empty scene and frames of 1/60
/// s.
class PictureTest : public testing::Test {
protected:
    static constexpr int kWidth = 640, kHeight = 360;

    void SetUp() override;
    void TearDown() override;
    static void setSize(int width, int height);
    /// One whole frame, which is also written into the pictures folder.
    static eng::Bitmap frame(const std::string& name);
    /// One whole frame through `savePicture`, for tests that check no pixels.
    static void picture(const std::string& name);

private:
    TempFolder _data;
};
