/*
 * Takes screenshots that double as layout checks, queries what the local service received, and
 * waits for toasts.
 */
#include "tests/support/game_fixture.h"

#include <algorithm>

eng::Bitmap GameTest::picture(const std::string& name, int width, int height) {
    return drawPicture(name, width, height, [&] {
        for (const std::string& fault : visualFaults()) ADD_FAILURE() << name << ": " << fault;
    });
}

void GameTest::pictures(const std::string& name) {
    picture(name + "_16x9", 1280, 720);
    picture(name + "_20x9", 1600, 720);
    picture(name + "_4x3", 1024, 768);
}

int GameTest::received(std::string_view pathOrPartOfMessage) const {
    // An HTTP item must match the whole path; on other channels it is enough that the body
    // contains the text.
    const auto matches = [&](const local_service::ReceivedItem& item) {
        if (item.channel == local_service::Channel::Http) return item.path == pathOrPartOfMessage;
        return item.body.find(pathOrPartOfMessage) != std::string::npos;
    };
    return static_cast<int>(std::ranges::count_if(service.Received(), matches));
}

testing::AssertionResult GameTest::toastSays(std::string_view part) {
    std::string last;
    const auto says = [&] {
        // Frames without a toast keep the previous text, so one that has faded still matches and
        // is quoted on failure.
        if (const std::string now = toast(); !now.empty()) last = now;
        return last.find(part) != std::string::npos;
    };
    if (runUntil(says, 10)) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "the last toast was \"" << last << '"';
}
