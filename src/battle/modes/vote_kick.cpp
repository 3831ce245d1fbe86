/*
 * Runs one simulated vote at a time to remove an actor from the match, and takes reports of
 * cheating. A vote opens with its first yes votes, gains more from the local player's choice or
 * from a timer that lets bots agree one by one, and ends in a kick at four yes votes or in failure
 * when the time runs out. Both ends go through the same closing step, which leaves a result banner
 * and raises it as a toast. UpdateTeamVoteKick has to run without a vote too, because it also
 * counts down the banner.
 */
#include "battle/modes/vote_kick.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actor_life.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/game_mode.h"

#include <algorithm>
#include <utility>

namespace lumivex {

namespace {

// The texts below spell out 1/5 and 4/5, so this size and VoteKickRequiredYes can't change without
// them.
constexpr int kTeamSize = 5;
constexpr float kVoteSeconds = 15;
constexpr float kBotVoteInterval = 0.65f;

std::string TrimmedOr(std::string_view text, std::string_view fallback) {
    return eng::blank(text) ? std::string(fallback) : eng::trim(text);
}

void PlayClick() {
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayUiClick();
}

} // namespace

// The whole status goes, so the reported names and the last banner don't reach the next match
// either.
void VoteKick::ResetForMatch() {
    _status = {};
    _nextBotVoteTimer = 0;
    _pendingBotVotes = 0;
}

// Sets up a fresh vote but leaves the reports and the last result alone. It clears the pending bot
// votes, so a caller that wants some must set them afterwards.
void VoteKick::Open(std::string target, std::string reason, int yesVotes) {
    _status.HasActiveVoteKick = true;
    _status.VoteKickTargetName = std::move(target);
    _status.VoteKickReason = std::move(reason);
    _status.VoteKickYesCount = yesVotes;
    _status.VoteKickNoCount = 0;
    _status.VoteKickTeamSize = kTeamSize;
    _status.VoteKickRemainingSec = kVoteSeconds;
    _status.LocalPlayerVotedInCurrentKick = false;
    _pendingBotVotes = 0;
}

void VoteKick::Close(std::string banner, float bannerSeconds) {
    _status.HasActiveVoteKick = false;
    _pendingBotVotes = 0;
    _status.LastVoteKickResultBanner = std::move(banner);
    _status.LastVoteKickResultTimer = bannerSeconds;
    // The banner has been moved into the status, so the toast must read it from there.
    _state.Events->OnSupplyPickupToast.raise(_status.LastVoteKickResultBanner);
}

Outcome VoteKick::TryStartTeamVoteKick(std::string_view targetName, std::string_view reason) {
    if (!_state.Match->InBattle) return Refused("Chỉ có thể Bỏ Phiếu Kích trong trận đấu!");
    if (_status.HasActiveVoteKick) {
        return Refused(eng::format("Đang có cuộc bỏ phiếu kích [{0}] ({1}/{2} phiếu)!",
                                   _status.VoteKickTargetName, _status.VoteKickYesCount,
                                   _status.VoteKickTeamSize));
    }
    if (eng::blank(targetName)) return Refused("Vui lòng chọn thành viên cần bỏ phiếu kích!");

    const std::string name = eng::trim(targetName);
    for (const BotActor& actor : *_state.Actors) {
        // Bosses can't be voted out. The first actor with the name settles the call, either as a
        // refusal or as a vote.
        if (actor.IsBoss || !eng::equalCaseless(actor.Name, name)) continue;
        if (_state.Setup->SelectedGameMode != GameMode::FreeForAll && !actor.IsAlly()) {
            return Refused("Chỉ được Bỏ Phiếu Kích đồng đội cùng Team (cần 4/5 phiếu)! Với đối thủ [" +
                           actor.Name + "], hãy dùng [TỐ CÁO HACK].");
        }
        Open(actor.Name, TrimmedOr(reason, "AFK / Phá trận / Gian lận"), 1);
        // This and the pending votes must follow Open, which has just cleared both.
        _status.LocalPlayerVotedInCurrentKick = true;
        _nextBotVoteTimer = kBotVoteInterval;
        _pendingBotVotes = VoteKickRequiredYes - 1;
        PlayClick();
        std::string message =
            eng::format("Đã mở Bỏ Phiếu Kích [{0}] (1/5 phiếu — Cần {1}/{2} phiếu đồng ý của Team)!",
                        actor.Name, VoteKickRequiredYes, _status.VoteKickTeamSize);
        _state.Events->OnSupplyPickupToast.raise(message);
        return Done(std::move(message));
    }
    return Refused("Không tìm thấy [" + std::string(targetName) + "] trong trận!");
}

// Queues no bot votes, so after the opening the count moves by the local player's vote alone. The
// initial count is held to 1..3: from 3 his yes makes four and kicks at once, from 1 it makes two
// and the vote runs out.
bool VoteKick::StartTeammateInitiatedVoteKick(std::string_view targetName, std::string_view reason,
                                              int initialTeammateYesVotes) {
    if (!_state.Match->InBattle || _status.HasActiveVoteKick) return false;
    const std::string name = eng::trim(targetName);
    for (const BotActor& actor : *_state.Actors) {
        if (actor.IsBoss || !actor.IsAlly()) continue;
        if (!name.empty() && !eng::equalCaseless(actor.Name, name)) continue;
        Open(actor.Name, TrimmedOr(reason, "Đồng đội đề xuất kích"),
             std::clamp(initialTeammateYesVotes, 1, VoteKickRequiredYes - 1));
        return true;
    }
    return false;
}

bool VoteKick::CastLocalVoteOnActiveKick(bool approve) {
    if (!_status.HasActiveVoteKick || _status.LocalPlayerVotedInCurrentKick) return false;
    _status.LocalPlayerVotedInCurrentKick = true;
    ++(approve ? _status.VoteKickYesCount : _status.VoteKickNoCount);
    PlayClick();
    // Four yes votes kick at once. The other branch needs more than 5 - 4 = 1 noes, for then at
    // most three of the five could still agree.
    if (_status.VoteKickYesCount >= VoteKickRequiredYes)
        ExecuteKickPlayerFromMatch(_status.VoteKickTargetName);
    else if (_status.VoteKickNoCount > _status.VoteKickTeamSize - VoteKickRequiredYes)
        CancelVoteKickFailed();
    return true;
}

void VoteKick::UpdateTeamVoteKick(float dt) {
    // Comes before the early return, because the banner is shown after its vote has closed.
    _status.LastVoteKickResultTimer = std::max(0.0f, _status.LastVoteKickResultTimer - dt);
    if (!_status.HasActiveVoteKick) return;

    _status.VoteKickRemainingSec -= dt;
    // One update adds at most one bot vote, and the timer starts afresh instead of carrying the
    // rest over, so a long frame doesn't bring several votes at once.
    if (_pendingBotVotes > 0) {
        _nextBotVoteTimer -= dt;
        if (_nextBotVoteTimer <= 0) {
            --_pendingBotVotes;
            _nextBotVoteTimer = kBotVoteInterval;
            ++_status.VoteKickYesCount;
        }
    }
    // The yes count is tested before the time, so a fourth vote that falls in the last frame still
    // kicks.
    if (_status.VoteKickYesCount >= VoteKickRequiredYes)
        ExecuteKickPlayerFromMatch(_status.VoteKickTargetName);
    else if (_status.VoteKickRemainingSec <= 0)
        CancelVoteKickFailed();
}

// Removes the first match from the end of the list and closes the vote. It checks neither for a
// running vote nor for an ally; that is up to the caller. If nobody bears the name any more, the
// banner appears all the same.
void VoteKick::ExecuteKickPlayerFromMatch(std::string_view kickedName) {
    if (kickedName.empty()) return;
    // The name may be the kicked actor's own string.
    const std::string name(kickedName);
    for (int i = _state.Actors->Count() - 1; i >= 0; --i) {
        BotActor& actor = _state.Actors[i];
        if (actor.IsBoss || !eng::equalCaseless(actor.Name, name)) continue;
        _life.Remove(actor);
        break;
    }
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayFlagEvent(true);
    // A direct call may come with fewer yes votes counted; the banner still shows at least four.
    Close(eng::format("ĐÃ KÍCH [{0}] KHỎI TRẬN ({1}/{2} PHIẾU ĐỒNG Ý)!", name,
                      std::max(VoteKickRequiredYes, _status.VoteKickYesCount), _status.VoteKickTeamSize),
          4.5f);
}

void VoteKick::CancelVoteKickFailed() {
    Close(eng::format("Bỏ phiếu kích [{0}] thất bại ({1}/{2} phiếu — chưa đủ 4/5)!",
                      _status.VoteKickTargetName, _status.VoteKickYesCount, _status.VoteKickTeamSize),
          3.6f);
}

// The name isn't looked up among the actors, and no battle has to be running. It is kept, trimmed,
// in the status until ResetForMatch.
Outcome VoteKick::SubmitHackReport(std::string_view targetName, std::string_view reason) {
    if (eng::blank(targetName)) return Refused("Vui lòng chọn người chơi cần tố cáo!");
    const std::string name = eng::trim(targetName);
    _status.ReportedPlayerNames.add(name);
    PlayClick();
    std::string message = "Đã gửi Tố Cáo Hack [" + name +
                          "] — Lý do: " + TrimmedOr(reason, "Nghi vấn Hack / Gian lận") +
                          ". Hệ thống Anti-Cheat đang ghi nhận & kiểm tra!";
    _state.Events->OnSupplyPickupToast.raise(message);
    return Done(std::move(message));
}

} // namespace lumivex
