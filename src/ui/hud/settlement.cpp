/*
 * Presents the result of a match and runs the card game for its rewards. HandleMatchFinished fills
 * in the headline and deals a fresh set of cards onto widgets that were built once. A tap passes
 * through OnClickRewardCard, which checks the card and pays for the flip, to TakeCard, which
 * grants the reward and starts the animation. The flip counters and the Flipped and Animating
 * marks of each card decide together whether a tap still counts.
 */
#include "ui/hud/settlement.h"

#include "audio/sound_synthesizer.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/game_mode.h"
#include "engine/clock.h"
#include "engine/random.h"
#include "progression/game_systems.h"
#include "progression/rewards/vip_pass.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/shell/toast_stack.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex::hud {

namespace {

// The amount is also written out in the header texts and in the toast, which have to change along
// with it.
constexpr int kBonusFlipGold = 500;
constexpr std::string_view kCardBack = "ui/skinf/skin_jiesuan_card1.tga", kTapToFlip = "CHẠM LẬT THẺ";

/// Empty for a raid, in which nobody scores.
std::string ScoreText(const MatchProgress& match, GameMode mode) {
    // The text ends with a separator, so the caller can put the kills directly behind it. The
    // empty text of a raid thus leaves no stray dot in front.
    const auto between = [&](std::string_view own, std::string_view others) {
        return eng::format("Tỉ số: {0} {1} - {2} {3}  •  ", own, match.ScoreBlue, match.ScoreRed, others);
    };
    switch (mode) {
    case GameMode::BossRaid:
        return "";
    case GameMode::FreeForAll:
        return between("BẠN", "ĐỐI THỦ MẠNH NHẤT");
    case GameMode::Zombie:
        return between("CON NGƯỜI", "ZOMBIE");
    default:
        return between("ĐỘI XANH", "ĐỘI ĐỎ");
    }
}

} // namespace

void Settlement::BuildMatchSettlementCardFlipOverlay(eng::Object& panel, const Actions& actions) {
    _root = ObjectOf(Blocking(AddScreenDim("ResultOvl", panel, {0.03f, 0.06f, 0.14f, 0.95f})));
    _banner = AddHudIcon("ResultBanner", _root, {0.25f, 0.77f, 0.75f, 0.98f}, nullptr);
    _mvpBadge = AddHudIcon("MvpBadge", _root, {0.05f, 0.78f, 0.21f, 0.95f},
                           ArchiveSprite("ui/skinf/skin_jiesuan_mvp.tga"));
    _title =
        AddText("RTitle", _root, {0.15f, 0.71f, 0.85f, 0.78f}, "CHIẾN THẮNG!", {.Size = 24, .Tint = InkGold});
    _statistics = AddText("RStats", _root, {0.1f, 0.635f, 0.9f, 0.71f}, "", {.Size = 16});

    eng::Object* header = ObjectOf(Outlined(
        AddHudCard("FlipHdrBar", _root, {0.14f, 0.555f, 0.86f, 0.625f}, ColCardActive), ColGold, 1.6f));
    AddHudIcon("TurnIc", header, {0.02f, 0.08f, 0.09f, 0.92f},
               ArchiveSprite("ui/skinf/skin_jiesuan_icon_month_turnbrand_normal.tga"));
    _flipsHeader = AddText("FlipsLeft", header, {0.1f, 0.05f, 0.98f, 0.95f},
                           "LẬT THẺ BÀI NHẬN THƯỞNG (Còn 1 Lượt Miễn Phí + 1 Lượt Thưởng Vàng)",
                           {.Size = 15, .Tint = InkGold});
    for (int i = 0; i < kMatchCards; ++i) BuildCard(i);

    AddGlossyButton("ViewSb", _root, {0.1f, 0.055f, 0.32f, 0.145f},
                    {ColCardActive, ColCyan, "XEM BẢNG K/D", 15}, actions.ToggleScoreboard);
    AddGlossyButton("RevAll", _root, {0.35f, 0.055f, 0.62f, 0.145f},
                    {ColCardGlass, ColGold, "LẬT TẤT CẢ XEM THẺ", 15},
                    [this] { RevealRemainingMatchCards(); })
        .Button->setSubject("cards");
    // The fight's last taps land here.
    AddGlossyButton("RBack", _root, {0.65f, 0.055f, 0.9f, 0.145f},
                    {ColGoldDark, ColGold, "VỀ SẢNH NHẬN THƯỞNG", 16}, actions.ReturnToLobby)
        .Button->setSubject("rewards");
}

void Settlement::BuildCard(int index) {
    CardFlipSlotUi& card = _cards[index];
    // Cards are 0.164 wide at steps of 0.178, which leaves gaps of 0.014. The fifth runs from
    // 0.772 to 0.936, so the row is nearly centred on the screen.
    const float left = 0.06f + 0.178f * Number(index);
    // The art has a sign in its middle, which a wide screen must not stretch.
    constexpr float kAspect = 0.83f;
    // This outer panel holds the place in the row, while the fitter sizes the card inside it. The
    // spacing therefore doesn't depend on the shape of the card.
    const eng::Ref<eng::Object> place = CreateFullscreenPanel(eng::format("FlipPlace_{0}", index), _root);
    SetAnchors(place, {left, 0.185f, left + 0.164f, 0.538f});
    card.CardBg = AddImage(eng::format("FlipCard_{0}", index), place, {}, kWhite, ArchiveSprite(kCardBack));
    card.CardBg->object().add<eng::AspectFitter>(eng::AspectFitter::Mode::FitInParent, kAspect);
    Outlined(card.CardBg, ColGold, 2);
    // The index is captured by value, because the tap comes long after this call has returned.
    card.Btn = MakeButton(*card.CardBg, [this, index] { OnClickRewardCard(index); });
    // A flipped card takes no more taps, but must not look greyed out.
    eng::ButtonColors colors = card.Btn->colors();
    colors.disabled = kWhite;
    card.Btn->setColors(colors);

    eng::Object* face = ObjectOf(card.CardBg);
    card.StarImg = Hidden(AddHudIcon("Stars", face, {0.16f, 0.78f, 0.84f, 0.95f}, nullptr));
    card.ItemIcon = Hidden(AddHudIcon("ItemIc", face, {0.14f, 0.3f, 0.86f, 0.76f}, nullptr));
    card.TitleTxt =
        AddText("Title", face, {0.06f, 0.13f, 0.94f, 0.3f}, kTapToFlip, {.Size = 13, .Tint = InkGold});
    card.SubTxt = AddText("Sub", face, {0.06f, 0.03f, 0.94f, 0.14f}, eng::format("Thẻ #{0}", index + 1),
                          {.Size = 11, .Align = eng::Align::UpperCenter});
}

void Settlement::HandleMatchFinished(const BattleState& state, bool win) {
    const MatchProgress& match = *state.Match;
    _root->setActive(true);
    _toasts.Hide(); // They would cover the headline.
    SetIcon(_banner, ArchiveSprite(win ? "ui/ingamef/skin_jiesuan_shengli.tga"
                                       : "ui/ingamef/skin_jiesuan_shibai.tga"));
    // A win is enough for the badge; after a defeat it takes at least two kills.
    Show(_mvpBadge, win || match.Kills > 1);
    _title.Set(win ? "CHIẾN THẮNG VINH QUANG!" : "THẤT BẠI — CỐ GẮNG LẦN SAU!");
    _title.SetColor(win ? ColGold : ColCrimson);
    // The separator belongs to the rank, so that a missing summary leaves none at the end of the
    // line.
    const std::string rank = match.LastMatchRankSummary.empty() ? "" : "  •  " + match.LastMatchRankSummary;
    _statistics.Format("{0}K / D / A: {1} / {2} / {3}  •  +{4:N0} Vàng{5}",
                       ScoreText(match, state.Setup->SelectedGameMode), match.Kills, match.Deaths,
                       match.Assists, match.LastMatchGainedGold, rank);
    SetupMatchCardFlipPool(state.Setup->SelectedOccupation, win);
}

// Undoes everything the previous match left on the cards: marks, scale, sprites, colours, texts
// and disabled buttons. The counters must be set before the header is refreshed at the end,
// because its text is chosen from them.
void Settlement::SetupMatchCardFlipPool(Occupation occupation, bool win) {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    // Without the game systems there is still one free flip.
    _cardFlipsRemaining = player ? player->Vip().GetVipTurnbrandFlips() : 1;
    _cardBonusFlipUsed = _allCardsRevealed = false;
    // All rewards are dealt before the first tap. Flipping only uncovers them, and the cards
    // revealed at the end show what the player could have picked.
    _rewards = DealMatchCardRewards(occupation, win, eng::random());
    const SpriteRef back = ArchiveSprite(kCardBack);
    for (int i = 0; i < kMatchCards; ++i) {
        CardFlipSlotUi& card = _cards[i];
        card.Flipped = card.Animating = false;
        SetScale(card.CardBg->object(), 1);
        // If the back cannot be loaded, the card keeps the sprite it has.
        if (back) card.CardBg->setSprite(back);
        card.CardBg->setColor(kWhite);
        Show(card.StarImg, false);
        Show(card.ItemIcon, false);
        card.TitleTxt.Set(kTapToFlip);
        card.TitleTxt.SetColor(ColGold);
        card.SubTxt.Format("Thẻ #{0} • Miễn Phí", i + 1);
        card.SubTxt.SetColor(ColCyan);
        card.Btn->setInteractable(true);
    }
    UpdateCardFlipsHeaderLabel();
}

// Marks each button as free or paid, then picks one header text. The full reveal is tested first
// because free flips may be left over when the player opens all cards at once.
void Settlement::UpdateCardFlipsHeaderLabel() {
    for (const CardFlipSlotUi& card : _cards) card.Btn->setSubject(_cardFlipsRemaining > 0 ? "free" : "paid");
    if (_allCardsRevealed)
        _flipsHeader.Set("ĐÃ MỞ TOÀN BỘ THẺ BÀI CHIẾN TRƯỜNG — CHÚC MỪNG!");
    else if (_cardFlipsRemaining > 0)
        _flipsHeader.Format("LẬT THẺ BÀI NHẬN THƯỞNG — Còn {0} Lượt Miễn Phí (+1 Lượt Thưởng 500 Vàng)!",
                            _cardFlipsRemaining);
    else if (_cardBonusFlipUsed)
        _flipsHeader.Set("ĐÃ NHẬN 2 THẺ THƯỞNG CHIẾN TRƯỜNG!");
    else
        _flipsHeader.Set("HẾT LƯỢT MIỄN PHÍ — Chạm thẻ bất kỳ để Lật Thêm với 500 Vàng!");
}

// Pays for one flip and returns whether the card may be turned. Free flips go first, then a single
// one for gold. With one free flip, the first tap lowers the counter to 0, the second costs 500
// gold, and a third is refused.
bool Settlement::TrySpendFlip() {
    if (_cardFlipsRemaining > 0) {
        --_cardFlipsRemaining;
        return true;
    }
    if (_cardBonusFlipUsed) return false;
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    // Exactly 500 gold is enough. A refusal here changes no state, so the player can try again
    // later.
    if (!player || player->LocalGold < kBonusFlipGold) {
        ShowToast("Cần 500 Vàng để lật thêm thẻ!");
        return false;
    }
    // The price is saved together with the reward that follows.
    player->LocalGold -= kBonusFlipGold;
    _cardBonusFlipUsed = true;
    return true;
}

void Settlement::OnClickRewardCard(int index) {
    if (index < 0 || index >= kMatchCards || _allCardsRevealed) return;
    // The payment has to stay last in this condition: the tests before it end the evaluation
    // early, so a tap on a card that is open or turning costs nothing.
    if (_cards[index].Flipped || _cards[index].Animating || !TrySpendFlip()) return;
    TakeCard(index);
    // The other cards open by themselves only after both the free flips and the gold flip are
    // used. A player who doesn't buy the extra flip keeps them face down until the reveal button
    // is pressed.
    if (_cardFlipsRemaining == 0 && _cardBonusFlipUsed) _owner.run(CoRevealRemainingAfterDelay());
}

// Checks neither the budget nor whether the card is already open, so the caller must do so; a
// second call for the same card would grant its reward again.
void Settlement::TakeCard(int index) {
    // The reward is granted before the animation starts, so it doesn't depend on the routine
    // reaching its end.
    if (LumivexGameSystems* player = LumivexGameSystems::Instance())
        GrantCardReward(*player, _rewards.at(index));
    PlayCue(&MobileSoundSynthesizer::PlayCardFlip);
    _owner.run(CoFlipSingleRewardCard(index, true));
    UpdateCardFlipsHeaderLabel();
    if (_cardFlipsRemaining > 0) return;
    // The next flip costs gold, so no card may still call itself free.
    for (int i = 0; i < kMatchCards; ++i) {
        // The card just taken is still unflipped here, because its mark is set halfway through the
        // animation. Its text is rewritten too, and replaced when the front appears.
        if (!_cards[i].Flipped) _cards[i].SubTxt.Format("Thẻ #{0}", i + 1);
    }
}

// Fakes a turn by squeezing the card to 2% of its width in 0.13 seconds, swapping the picture and
// widening it again in 0.15. It uses unscaled time, so a slowed or stopped game clock doesn't hold
// it up.
eng::Routine Settlement::CoFlipSingleRewardCard(int index, bool chosenByPlayer) {
    constexpr float kShrinkSeconds = 0.13f, kGrowSeconds = 0.15f, kEdgeOn = 0.02f;
    CardFlipSlotUi& card = _cards[index];
    const auto setWidth = [&card](float fraction) { card.CardBg->object().setLocalScale({fraction, 1, 1}); };
    // Flipped stays false until the picture changes, so this mark is what keeps taps and the
    // general reveal off the card during the first half.
    card.Animating = true;
    for (float elapsed = 0; elapsed < kShrinkSeconds;) {
        elapsed += eng::unscaledDeltaTime();
        setWidth(eng::lerp(1.0f, kEdgeOn, elapsed / kShrinkSeconds));
        co_await eng::nextFrame();
    }
    // This resets the card to full scale, but the loop below narrows it again before the next
    // wait, so no frame shows the front at full width too early.
    ApplyCardFrontVisual(index, chosenByPlayer);
    for (float elapsed = 0; elapsed < kGrowSeconds;) {
        elapsed += eng::unscaledDeltaTime();
        setWidth(eng::lerp(kEdgeOn, 1.0f, elapsed / kGrowSeconds));
        co_await eng::nextFrame();
    }
    // The last step can overshoot the duration, so the exact width is set once more.
    setWidth(1);
    card.Animating = false;
}

// Serves both ways of opening a card: the animated flip of a chosen one and the instant reveal of
// the rest, which are dimmed and marked as not chosen.
void Settlement::ApplyCardFrontVisual(int index, bool chosenByPlayer) {
    CardFlipSlotUi& card = _cards[index];
    const MatchCardRewardData& reward = _rewards[index];
    card.Flipped = true;
    card.Btn->setInteractable(false);
    SetScale(card.CardBg->object(), 1);
    if (const SpriteRef front = ArchiveSprite(reward.Stars > 2 ? "ui/skinf/skin_jiesuan_card3.tga"
                                                               : "ui/skinf/skin_jiesuan_card2.tga"))
        card.CardBg->setSprite(front);
    // The clamp keeps the file name within the three star pictures: 0 stars use the first and 5
    // would use the third.
    SetIcon(card.StarImg, ArchiveSprite(eng::format("ui/skinf/skin_jiesuan_card_{0}star.tga",
                                                    std::clamp(reward.Stars, 1, 3))));
    SetIcon(card.ItemIcon, reward.Icon);
    for (const ImageRef& image : {card.CardBg, card.StarImg, card.ItemIcon}) {
        image->setColor(chosenByPlayer ? kWhite : Color(0.62f, 0.66f, 0.74f, 0.92f));
        Show(image, true);
    }
    card.TitleTxt.Set(reward.Title);
    card.TitleTxt.SetColor(chosenByPlayer ? ColGold : ColTextDim);
    card.SubTxt.Set(chosenByPlayer ? "ĐÃ NHẬN ✓" : "Chưa chọn");
    card.SubTxt.SetColor(chosenByPlayer ? ColEmerald : ColTextDim);
}

eng::Routine Settlement::CoRevealRemainingAfterDelay() {
    // The wait is longer than the 0.28 seconds of a flip, so the last chosen card can finish
    // turning before the others open.
    co_await eng::waitSeconds(0.45f);
    RevealRemainingMatchCards();
}

void Settlement::RevealRemainingMatchCards() {
    // Set first, this ends all further taps, whatever flips are left. Calling the method again is
    // harmless, since cards already open are skipped.
    _allCardsRevealed = true;
    for (int i = 0; i < kMatchCards; ++i) {
        // A card in mid-flip is already the player's, and turns up by itself.
        if (!_cards[i].Flipped && !_cards[i].Animating) ApplyCardFrontVisual(i, false);
    }
    UpdateCardFlipsHeaderLabel();
}

} // namespace lumivex::hud
