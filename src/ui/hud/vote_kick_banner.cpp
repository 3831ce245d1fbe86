/*
 * Shows a running kick vote with its tally and two buttons, and for a while afterwards its
 * outcome. UpdateVoteKickHudBanner reads the battle's vote state, decides whether the banner is
 * visible and hands over to ShowVote or ShowResult. A tap goes through CastVote to that same
 * state, and the buttons disappear on an update that finds the local player marked as having
 * voted. Build comes first, as the update uses its widgets unchecked.
 */
#include "ui/hud/vote_kick_banner.h"

#include "battle/battle_controller.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/vote_kick.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/ui_cues.h"

namespace lumivex::hud {

using eng::Align;

namespace {

void CastVote(bool approve) {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    // A refused vote ends here, without sound or toast.
    if (!battle || !battle->Modes().Votes().CastLocalVoteOnActiveKick(approve)) return;
    PlayUiClick();
    // Read after the cast, so the toast shows the count as the vote left it.
    const VoteKickStatus& vote = battle->Modes().Votes().Status();
    const std::string target = eng::literal(vote.VoteKickTargetName);
    ShowToast(approve ? eng::format("Đã bỏ phiếu ĐỒNG Ý kích [{0}] ({1}/{2})!", target, vote.VoteKickYesCount,
                                    vote.VoteKickTeamSize)
                      : eng::format("Đã bỏ phiếu TỪ CHỐI kích [{0}]!", target));
}

} // namespace

void VoteKickBanner::Build(eng::Object& panel) {
    const ImageRef card =
        AddHudCard("VoteKickHudBanner", &panel, At(kTopLeft, {12, -268}, {246, 92}, kTopLeft),
                   {0.05f, 0.12f, 0.24f, 0.94f});
    _root = ObjectOf(Hidden(Blocking(Outlined(card, ColGold, 1.8f))));
    _title = AddText("VkTitle", _root, {0.04f, 0.76f, 0.96f, 0.96f}, "BỎ PHIẾU KÍCH (CẦN 4/5 ĐỒNG Ý)",
                     {.Size = 11, .Tint = InkGold, .Align = Align::MiddleLeft, .FitMin = 8, .FitMax = 11});
    _subject = AddText("VkSub", _root, {0.04f, 0.54f, 0.96f, 0.76f}, "",
                       {.Size = 12, .Align = Align::MiddleLeft, .FitMin = 9, .FitMax = 12});
    eng::Object* track = ObjectOf(
        Blocking(AddHudCard("VkBarTrack", _root, {0.04f, 0.35f, 0.96f, 0.52f}, {0.02f, 0.05f, 0.1f, 0.95f})));
    _fill = Blocking(AddFill("VkBarFill", track, {0.01f, 0.1f, 0.99f, 0.9f},
                             {.Tint = ColEmerald, .Sprite = Get3DCylindricalBarSprite(), .Amount = 0.2f}));
    _tally = AddText("VkTally", track, {}, "1/5 PHIẾU ĐỒNG Ý (CẦN 4/5)", {.Size = 10});
    _yes = AddGlossyButton("VkYesBtn", _root, {0.04f, 0.06f, 0.48f, 0.3f},
                           {ColEmerald, kWhite, "ĐỒNG Ý KÍCH ✓", 11}, [] { CastVote(true); })
               .Button;
    _no = AddGlossyButton("VkNoBtn", _root, {0.52f, 0.06f, 0.96f, 0.3f},
                          {ColCrimson, kWhite, "TỪ CHỐI ✕", 11}, [] { CastVote(false); })
              .Button;
    // It appears under a fighting thumb.
    for (const ButtonRef& button : {_yes, _no}) button->setSubject("vote");
}

void VoteKickBanner::UpdateVoteKickHudBanner(const Frame& frame) {
    const VoteKickStatus& vote = frame.Battle.Modes().Votes().Status();
    // An outcome needs text as well as time left; the last 0.05 of the timer no longer counts.
    const bool hasResult = vote.LastVoteKickResultTimer > 0.05f && !vote.LastVoteKickResultBanner.empty();
    _root->setActive((vote.HasActiveVoteKick || hasResult) && !frame.Scoped);
    if (!_root->active()) return;
    // A running vote takes precedence over the outcome of an earlier one.
    if (vote.HasActiveVoteKick)
        ShowVote(vote);
    else
        ShowResult(vote.LastVoteKickResultBanner);
    const bool mayVote = vote.HasActiveVoteKick && !vote.LocalPlayerVotedInCurrentKick;
    Show(_yes, mayVote);
    Show(_no, mayVote);
}

void VoteKickBanner::ShowVote(const VoteKickStatus& vote) {
    _title.Format("BỎ PHIẾU KÍCH • CẦN {0}/{1} ĐỒNG Ý ({2}s)", VoteKickRequiredYes, vote.VoteKickTeamSize,
                  Ceiling(vote.VoteKickRemainingSec));
    _title.SetColor(ColGold);
    _subject.Format("Mục tiêu: {0} • Lý do: {1}", Untrusted{vote.VoteKickTargetName},
                    Untrusted{vote.VoteKickReason});
    // Measured against the votes needed, not the team's size: with 4 needed, 2 fill half, and a
    // full bar means enough.
    _fill->setFillAmount(Number(vote.VoteKickYesCount) / VoteKickRequiredYes);
    _fill->setColor(ColGold);
    _tally.Format("Đồng ý: {0}/{1} (Cần 4/5) • Từ chối: {2}", vote.VoteKickYesCount, vote.VoteKickTeamSize,
                  vote.VoteKickNoCount);
}

void VoteKickBanner::ShowResult(const std::string& result) {
    // This runs on every update while a result shows, so the text is searched only when it
    // changes. An empty result never gets here, so the initially empty _lastResult cannot hide the
    // first one.
    if (result != _lastResult) {
        _lastResult = result;
        // The outcome is known only from the wording: a result without this phrase is shown as a
        // failed vote, so the two texts must change together.
        _kicked = eng::containsCaseless(result, "ĐÃ KÍCH");
    }
    const Color& tint = _kicked ? ColEmerald : ColCrimson;
    _title.Set(_kicked ? "ĐÃ KÍCH KHỎI TRẬN (ĐỦ 4/5 PHIẾU ĐỒNG Ý)!"
                       : "HỦY BỎ PHIẾU KÍCH (CHƯA ĐỦ 4/5 PHIẾU)");
    _title.SetColor(tint);
    _subject.Format("{0}", Untrusted{result});
    // A failed vote gets a fixed 0.4, whatever its real count was.
    _fill->setFillAmount(_kicked ? 1 : 0.4f);
    _fill->setColor(tint);
    _tally.Set(_kicked ? "4/5 PHIẾU ĐỒNG Ý • ĐÃ LOẠI KHỎI TRẬN" : "KHÔNG ĐẠT 4/5 PHIẾU");
}

} // namespace lumivex::hud
