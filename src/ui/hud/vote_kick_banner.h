#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <string>

namespace lumivex {
struct VoteKickStatus;
}

namespace lumivex::hud {

/// The running vote to remove a teammate, and then its result.
class VoteKickBanner {
public:
    void Build(eng::Object& panel);
    void UpdateVoteKickHudBanner(const Frame& frame);
    eng::Object& Root() const { return *_root; }

private:
    void ShowVote(const VoteKickStatus& vote);
    void ShowResult(const std::string& result);

    ObjectRef _root;
    Label _title, _subject, _tally;
    ImageRef _fill;
    ButtonRef _yes, _no;
    std::string _lastResult;
    bool _kicked = false;
};

} // namespace lumivex::hud
