/*
 * Builds the window of the player's military rank: a box with progress, record and salary, and
 * below it one card for each rank of the ladder. Everything is read from the player's state once,
 * while the window is built, and no widget is updated afterwards. That is why claiming the salary
 * ends by opening the window again. The open flag is set after the shell has been created and
 * cleared by the shell's close callback.
 */
#include "ui/lobby/ranking/rank_modal.h"

#include "engine/text.h"
#include "progression/game_systems.h"
#include "progression/growth/military_rank.h"
#include "progression/player_limits.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/modal_shell.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <string>

namespace lumivex {

using namespace eng;

namespace {

// Groups the tiers into four throne levels: up to 3 gives 1, 4 to 7 gives 2, 8 to 11 gives 3, and
// from 12 on 4.
int ThroneLevel(int tier) { return tier <= 3 ? 1 : tier <= 7 ? 2 : tier <= 11 ? 3 : 4; }

void BuildProgress(Object& box, const MilitaryRankInfo& rank, int honor) {
    const std::vector<MilitaryRankInfo>& ladder = MilitaryRankLadder();
    // A full bar and the top rank's text are the defaults, which stay when no higher rank exists.
    float progress = 1;
    std::string text = format("ĐẠI NGUYÊN SOÁI TỐI THƯỢNG ({0:N0} Điểm Chiến Công)", honor);
    if (rank.Tier < std::ssize(ladder)) {
        // Tiers count from 1 and the vector from 0, so the own tier used as an index gives the
        // next rank: tier 3 reads element 3, the fourth rank. The check above keeps the last tier
        // from reading past the end.
        const MilitaryRankInfo& next = ladder[rank.Tier];
        const auto from = static_cast<float>(rank.RequiredHonor);
        // The bar measures the way between two ranks, while the text gives the totals. With
        // thresholds of 1000 and 3000, 1500 honor fills a quarter although the text says 1500 /
        // 3000. The minimum of 1 prevents a division by zero when both thresholds are equal, and
        // the clamp keeps honor below the own threshold at an empty bar.
        progress = clamp01((static_cast<float>(honor) - from) /
                           std::max(1.0f, static_cast<float>(next.RequiredHonor) - from));
        text =
            format("Tiến độ lên {0}: {1:N0} / {2:N0} Điểm Chiến Công", next.Name, honor, next.RequiredHonor);
    }
    Object* track =
        &AddCard("RankTrack", &box, {.At = {0.17f, 0.1f, 0.655f, 0.36f}, .Fill = {0.07f, 0.08f, 0.1f, 0.96f}})
             ->object();
    AddBarFill("RankFill", track, progress, ColGold);
    // A full bar lies golden behind the whole text, so the ink changes from white to dark brown to
    // stay readable.
    const TextInk ink = progress < 1 ? InkWhite : TextInk(0.2f, 0.12f, 0.03f);
    AddLabel("RankProgress", track, text, {.Size = 12, .Ink = ink});
}

void BuildLadderCard(Object& grid, const MilitaryRankInfo& rank, int ownTier) {
    // The own rank also counts as reached, so the outline has to test `own` first or its card
    // would turn emerald instead of gold.
    const bool own = rank.Tier == ownTier, reached = rank.Tier <= ownTier;
    Object* card =
        &AddCard(format("Rk_{0}", rank.Tier), &grid,
                 {.Fill = own ? Color{0.28f, 0.2f, 0.11f, 0.98f} : Color{0.15f, 0.165f, 0.195f, 0.96f},
                  .Outline = own       ? ColGold
                             : reached ? ColEmerald
                                       : Color{0.46f, 0.38f, 0.26f, 0.65f},
                  .Thickness = own ? 2.2f : 1})
             ->object();
    AddIcon("Insignia", card, LoadRankInsignia(rank.Tier), {0.03f, 0.12f, 0.17f, 0.88f});
    AddLabel("Nm", card, format("{0}. {1} {2}", rank.Tier, rank.Name, own ? "[HIỆN TẠI]" : ""),
             {.At = {0.2f, 0.48f, 0.97f, 0.9f},
              .Size = 15,
              .Ink = own ? InkGold : InkWhite,
              .Align = Align::MiddleLeft});
    AddLabel("Req", card,
             format("Yêu cầu: {0:N0} Chiến Công • Lương ngày: {1:N0} Vàng • Ngai Bậc {2}", rank.RequiredHonor,
                    rank.DailyGoldSalary, ThroneLevel(rank.Tier)),
             {.At = {0.2f, 0.1f, 0.97f, 0.46f}, .Size = 12, .Align = Align::MiddleLeft, .Fit = {9, 12}});
}

} // namespace

Ref<Sprite> LoadRankInsignia(int tier) {
    // The number is padded to two digits, so tier 3 loads icon 03, and tier 0 is raised to 01.
    return ArchiveSprite(
        {format("ui/skinf/skin_junxian_icon_{0:00}.tga", std::clamp(tier, 1, kMaxRankTier))});
}

void RankModal::OpenMilitaryRankModal() {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    if (!player) return;
    PlayUiTab();
    const Ref<Object> body = _ui.Modals().CreateModalShell(
        "Quân Hàm", Anchors::Spans({0.1f, 0.9f}, {0.08f, 0.92f}), [this] { _open = false; });
    if (!body) return;
    // Set only now, so that neither a shell that could not be created nor a close callback running
    // during its creation leaves the wrong state behind.
    _open = true;
    Object& panel = AddCard("RankInset", body,
                            {.Fill = {0.11f, 0.125f, 0.15f, 0.98f},
                             .Outline = {0.62f, 0.48f, 0.26f, 0.8f},
                             .Thickness = 1.4f})
                        ->object();
    BuildCurrentRank(panel, *player);
    const Ref<Object> grid = CreateScrollGrid(&panel, {0.025f, 0.03f, 0.975f, 0.6f}, 2, {420, 82}, {12, 10});
    for (const MilitaryRankInfo& rank : MilitaryRankLadder())
        BuildLadderCard(*grid, rank, player->MilitaryRankTier);
}

void RankModal::BuildCurrentRank(Object& panel, LumivexGameSystems& player) {
    const MilitaryRankInfo& rank = player.Rank().GetCurrentRankInfo();
    Object* box = &AddCard("CurrentRankBox", &panel,
                           {.At = {0.025f, 0.62f, 0.975f, 0.965f},
                            .Fill = {0.17f, 0.14f, 0.11f, 0.98f},
                            .Outline = ColGold,
                            .Thickness = 1.8f})
                       ->object();
    AddIcon("Insignia", box, LoadRankInsignia(rank.Tier), {0.02f, 0.12f, 0.15f, 0.88f});
    AddLabel("RankTitle", box, format("Bậc {0}/14: {1}", rank.Tier, rank.Name),
             {.At = {0.17f, 0.66f, 0.66f, 0.94f}, .Size = 20, .Ink = InkGold, .Align = Align::MiddleLeft});
    AddLabel(
        "RankPerks", box,
        format(
            "Danh hiệu & Ngai Vàng BXH Bậc {0} • Không cộng chỉ số chiến đấu • Trận: {1} ({2} Thắng, {3} Hạ)",
            ThroneLevel(rank.Tier), player.MatchesPlayedCount, player.MatchesWonCount,
            player.TotalCombatKills),
        {.At = {0.17f, 0.42f, 0.66f, 0.66f}, .Align = Align::MiddleLeft, .Fit = {10, 13}});
    BuildProgress(*box, rank, player.HonorPoints);

    const bool claimed = player.ClaimedRankSalaryToday;
    // A claimed salary changes only caption and colour. The button still calls ClaimSalary, which
    // shows whatever message the claim returns. The handler keeps a reference to the player, who
    // therefore has to outlive the button.
    AddActionButton("BtnRankSalary", box,
                    claimed ? "ĐÃ NHẬN LƯƠNG" : format("NHẬN LƯƠNG ({0:N0}V)", rank.DailyGoldSalary),
                    {.At = {0.68f, 0.52f, 0.97f, 0.9f}, .Size = 13, .WarmBronze = claimed},
                    [this, &player] { ClaimSalary(player); });
    AddActionButton("BtnRankToArena", box, "VÀO ĐẤU TRƯỜNG",
                    {.At = {0.68f, 0.1f, 0.97f, 0.48f}, .Size = 13, .WarmBronze = true}, [this] {
                        CloseActiveModal();
                        PlayUiTab();
                        // The tab is stored before the highlights and the content are redrawn,
                        // because neither call is given the new tab.
                        _ui.Lobby().Tab = LobbyTab::Arena;
                        UpdateNavTabHighlights();
                        RebuildLobbyRightContent();
                    });
}

// Shows the outcome's message whether the claim succeeded or not, but plays the rank-up sound only
// on success. Opening the window anew makes the button read ClaimedRankSalaryToday again.
void RankModal::ClaimSalary(LumivexGameSystems& player) {
    const Outcome outcome = player.Rank().ClaimDailyRankSalary();
    if (outcome) PlayCue(&MobileSoundSynthesizer::PlayUiRankUp);
    ShowToast(outcome.Message);
    RefreshLobbyHeader();
    OpenMilitaryRankModal();
}

} // namespace lumivex
