#pragma once

#include "engine/object.h"
#include "engine/texture.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

#include <string>

/// Ends the platform that a fixture has started. Later tests in this process rely on frames that draw
/// nothing.
void stopPlatformOfTest();

/// Tests that draw: a platform without a display, the built-in resources, an empty scene, frames of 1/60 s,
/// and pictures for people to look at.
class PictureTest : public testing::Test {
protected:
    static constexpr int kWidth = 640, kHeight = 360;

    void SetUp() override;
    void TearDown() override;
    static void setSize(int width, int height);
    /// One whole frame; the picture also goes to the pictures folder under that name.
    static eng::Bitmap frame(const std::string& name);
    static void save(const eng::Bitmap& picture, const std::string& name);

private:
    TempFolder _data;
};
