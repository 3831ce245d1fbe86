/*
 * Draws the tab for training boss skills around one chosen boss and runs the player's actions on
 * it. A tap on a dungeon card sets that boss, and the next build reads it for the stats on the
 * left and for the machine and costs on the right. Each action asks the player's boss mastery for
 * the change and tells the result, and a success leads to a cue and a rebuild. Converting and
 * upgrading then start an effect on hidden widgets that each build makes anew, so the rebuild has
 * to come before the effect.
 */
#include "ui/lobby/depot/boss_reactor.h"

#include "content/data_manager.h"
#include "content/game_mode.h"
#include "content/sprites/sprite_library.h"
#include "engine/clock.h"
#include "engine/task.h"
#include "engine/text.h"
#include "progression/game_systems.h"
#include "progression/growth/boss_mastery.h"
#include "ui/mobile_ui_manager.h"
#include "ui/mode_icons.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/panels.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace lumivex {

using namespace eng;

namespace {

constexpr Color kAttackInk{1, 0.56f, 0.46f, 1}, kDefendInk{0.46f, 0.88f, 1, 1};
constexpr Color kBannerInk{1, 0.9f, 0.24f, 1};
// ShowEffectFrame puts the frame number, from 1 on, after a fixed 0 in one file name, so more than
// nine frames would need another pattern.
constexpr int kFlipbookFrames = 7;

// Tries the sprite library before the archive, under the same path. The result can still be null,
// which BuildArea covers with a text.
Ref<Sprite> LoadPreviewArt(LumivexDataManager& content, std::string_view path) {
    const Ref<Sprite> art = content.Sprites().LoadMapPreviewArtworkSprite(path);
    return art ? art : ArchiveSprite({path});
}

// titleFoot is the lower edge of the title as a fraction of the box, and the caller keeps its
// content below it: BuildArea puts the foot at 0.78 and lets its card reach 0.76.
Object* AddTitledBox(std::string_view name, Object* column, std::string_view title, const Anchors& at,
                     float titleFoot) {
    Object* box = AddDarkBox(name, column, at);
    AddLabel(
        "Title", box, title,
        {.At = {0.03f, titleFoot, 0.97f, 0.98f}, .Size = 12, .Ink = InkGold, .Align = Align::MiddleLeft});
    return box;
}

// The left column

void BuildTotals(const BossMastery& mastery, Object* column) {
    AddLabel(
        "Txt", AddWell("TopCapTTBar", column, {0.025f, 0.915f, 0.975f, 0.985f}),
        format("Cấp T.T   <color=#FF4D38>+{0}</color>      Lực vượt ải tăng   <color=#FF4D38>+{1}</color>",
               mastery.TotalBossMasteryLevels(), mastery.TotalBossMasteryVentureForce()),
        {.At = {0.03f, 0.05f, 0.97f, 0.95f}, .Ink = ColCyan, .Fit = {9, 13}});
}

void BuildArea(LumivexDataManager& content, Object* column) {
    Object* box = AddTitledBox("KhuBox", column, "Khu", {0.025f, 0.675f, 0.975f, 0.902f}, 0.78f);
    Object* card = AddDarkBox("VeTinh1Card", box, {0.03f, 0.08f, 0.4f, 0.76f}, ColGold, 1.6f);
    if (const Ref<Sprite> art = LoadPreviewArt(content, "ui/mapsandbg/previewmaps/area/area_01.tga"))
        CreateV511CleanUncoveredMapArt("Art", card, art, {0.045f, 0.07f, 0.955f, 0.93f}, false);
    else
        AddLabel("Txt", card, "VỆ TINH 1", {.Ink = InkGold});
    AddLabel("Desc", box,
             "4 Phó Bản Đại Boss Vệ Tinh 1:\nNâng cấp Tinh Thông mở khóa Kỹ Năng Bị Động Boss (tự kích hoạt "
             "khi HP "
             "< 30%) & chuyển hóa Công / Thủ.",
             {.At = {0.43f, 0.06f, 0.98f, 0.9f}, .Size = 11, .Align = Align::MiddleLeft, .Fit = {8, 11}});
}

// boss indexes AllBossSkills and the player's lists unchecked, so it must be a valid one. It need
// not be the boss whose skill is equipped.
void BuildStats(const LobbyServices& game, Object* column, int boss) {
    struct Row {
        std::string_view Label;
        std::string Value;
        Color Ink;
    };
    const PlayerState& player = game.Player;
    const BossMastery& mastery = game.Player.Bosses();
    // Marks both bonuses as conditional while another boss is equipped: with boss 0 equipped, the
    // rows of boss 2 get the suffix and those of boss 0 do not.
    const std::string_view condition = player.EquippedBossSkillIndex == boss ? "" : " khi K.Hoạt";
    const std::array<Row, 4> rows{{
        {"P.Bản:", format("{0} • {1}", AllBossSkills[boss].DungeonTitle, AllBossSkills[boss].Name), kWhite},
        {"T.Thông:", format("Lv {0}/{1}", player.BossSkillLevels[boss], kMaxBossMasteryLevel), ColGold},
        {"Công:",
         format("{0} điểm (vũ khí sát thương +{1:0.#}%{2})", player.BossMasteryAttackPoints[boss],
                mastery.GetBossMasteryAttackBonusPercent(boss), condition),
         kAttackInk},
        {"Thủ:",
         format("{0} điểm (thuộc tính thẻ avatar +{1:0.#}%{2})", player.BossMasteryDefendPoints[boss],
                mastery.GetBossMasteryDefendBonusPercent(boss), condition),
         kDefendInk},
    }};
    Object* box = AddDarkBox("TinhThongStatsBox", column, {0.025f, 0.015f, 0.975f, 0.255f});
    constexpr int kCount = rows.size();
    for (int i = 0; i < kCount; ++i) {
        Object* row = AddWell(format("StatRow_{0}", i), box,
                              GridSlot(i, {1, kCount}, {0.02f, 0.05f, 0.98f, 0.95f}, {0, 0.03f}));
        AddLabel("K", row, rows[i].Label,
                 {.At = {0.025f, 0, 0.22f, 1}, .Size = 11, .Align = Align::MiddleLeft, .Fit = {8, 11}});
        AddLabel("V", row, rows[i].Value,
                 {.At = {0.23f, 0, 0.98f, 1},
                  .Size = 11,
                  .Ink = rows[i].Ink,
                  .Align = Align::MiddleLeft,
                  .Fit = {8, 11}});
    }
}

// The right column

void AddTube(std::string_view name, Object* machine, Anchors::Span x, int points, const Color& tint) {
    const std::string prefix(name);
    Object* glass = AddDarkBox(prefix, machine, Anchors::Spans(x, {0.27f, 0.76f}));
    const Ref<Image> fill = CreateSprite(prefix + "Fill", glass, Get3DCylindricalBarSprite());
    SetAnchors(fill, {0.1f, 0.02f, 0.9f, 0.98f});
    fill->setColor(tint);
    // Number keeps this from being an integer division, which would leave the tube empty until it
    // is full. Half of kMaxBossMasteryPoints fills it halfway, and the counter still prints the
    // points unclamped.
    fill->setFill(Image::Fill::FromBottom, clamp01(Number(points) / kMaxBossMasteryPoints));
    Object* counter = AddWell(prefix + "Count", machine, {x.From - 0.03f, 0.18f, x.To + 0.03f, 0.255f});
    AddLabel("Txt", counter, std::to_string(points), {.Ink = MixRgb(tint, kWhite, 0.4f), .Fit = {9, 13}});
}

// What one book box shows. A Need of 0 stands for the highest level, and NameFoot goes up when the
// box must leave room for a button under the name.
struct BookNeed {
    Ref<Sprite> Icon;
    std::string_view Name;
    int Have, Need;
    float NameFoot = 0.08f;
};

Object* AddBookBox(std::string_view name, Object* column, const Anchors& at, const BookNeed& book) {
    Object* box = AddDarkBox(name, column, at);
    AddIcon("Icon", box, book.Icon, {0.04f, 0.3f, 0.36f, 0.94f});
    // With 3 books of 5 this reads 3/5 in red, and with 5 of 5 it is green. At the highest level
    // Need is 0, so a player without books sees a green MAX too.
    AddLabel("Count", box, book.Need < 1 ? "MAX" : format("{0}/{1}", book.Have, book.Need),
             {.At = {0.02f, 0.04f, 0.38f, 0.3f},
              .Ink = book.Have >= book.Need ? ColRarityGreen : kShortageRed,
              .Fit = {8, 12}});
    AddLabel("Name", box, book.Name, {.At = {0.4f, book.NameFoot, 0.97f, 0.92f}, .Size = 11, .Fit = {8, 11}});
    return box;
}

// Hiding changes both alpha and activity, so showing has to restore both. Accepts null, as an
// effect may end after its widgets are gone.
void ShowGraphic(Graphic* graphic, bool shown) {
    if (!graphic) return;
    graphic->setAlpha(shown ? 1 : 0);
    graphic->object().setActive(shown);
}

} // namespace

void BossReactor::BuildV531PcTinhThongBossReactorTab(const LobbyServices& game, Object& panel) {
    const Ref<Object> root = CreateFullscreenPanel("V531PcTinhThongRoot", &panel);
    SetAnchors(root.get(), {0.012f, 0.014f, 0.988f, 0.884f});

    Object* left = AddDarkBox("TinhThongLeftCol", root, {0.012f, 0.01f, 0.468f, 0.99f});
    BuildTotals(game.Player.Bosses(), left);
    BuildArea(game.Content, left);
    BuildDungeonCards(game, left);
    BuildStats(game, left, _boss);

    Object* right = AddDarkBox("TinhThongReactorCol", root, {0.478f, 0.01f, 0.988f, 0.99f});
    BuildMachine(game, right);
    BuildCosts(game, right);
}

// A grid of two by two has room for four cards, so a larger kBosses would need another layout
// here.
void BossReactor::BuildDungeonCards(const LobbyServices& game, Object* column) {
    Object* box = AddTitledBox("PBanBox", column, "P.Bản", {0.025f, 0.268f, 0.975f, 0.662f}, 0.87f);
    for (int boss = 0; boss < kBosses; ++boss) {
        const BossSkillDef& def = AllBossSkills[boss];
        const bool selected = boss == _boss;
        Object* card = AddDarkBox(format("TinhThongDungeon_{0}", boss), box,
                                  GridSlot(boss, {2, 2}, {0.03f, 0.04f, 0.97f, 0.86f}, {0.03f, 0.04f}),
                                  selected ? ColGold : kItemBronze, selected ? 2.4f : 1.1f);
        CreateV511CleanUncoveredMapArt("Art", card, LoadPreviewArt(game.Content, def.PreviewMapTexturePath),
                                       {0.03f, 0.3f, 0.97f, 0.93f}, true);
        Object* bar = AddWell("Bar", card, {0, 0, 1, 0.3f});
        AddIcon("Mode", bar, ResolveCoreModeIconSprite(&game.Content, GameMode::BossRaid),
                {0.02f, 0.1f, 0.15f, 0.9f});
        AddLabel(
            "Txt", bar, format("{0} (Lv.{1})", def.DungeonTitle, game.Player.BossSkillLevels[boss]),
            {.At = {0.16f, 0, 0.99f, 1}, .Size = 10, .Ink = selected ? InkGold : InkWhite, .Fit = {7, 10}});
        // Choosing a boss changes the view alone; equipping its skill is left to Activate.
        MakeTappable(*card->get<Image>(), [this, boss] {
            PlayUiClick();
            _boss = boss;
            RebuildLobbyRightContent();
        });
    }
}

void BossReactor::BuildMachine(const LobbyServices& game, Object* column) {
    const PlayerState& player = game.Player;
    const BossSkillDef& def = AllBossSkills[_boss];
    const int attack = player.BossMasteryAttackPoints[_boss], defend = player.BossMasteryDefendPoints[_boss];
    const bool learnt = player.BossSkillLevels[_boss] > 0;
    // The equipped index alone is not enough: it could name a boss still at level 0, whose button
    // must not read as active.
    const bool active = learnt && player.EquippedBossSkillIndex == _boss;

    Object* machine = AddWell("ReactorMachine", column, {0.02f, 0.31f, 0.98f, 0.985f});
    CreateAspectCoverRawImage("ReactorMachineArt", machine,
                              LoadV508UiSprite("ui_v513_tinhthong_reactor_mobile"));

    // Attack and defence share this readout, so their sum is clamped, while each tube gets its own
    // points against the same maximum.
    AddLabel("Txt", AddDarkBox("ReactorLed", machine, {0.35f, 0.85f, 0.65f, 0.95f}),
             format("{0}/5000", std::clamp(attack + defend, 0, kMaxBossMasteryPoints)),
             {.Size = 15, .Ink = ColRarityGreen, .Fit = {10, 15}});
    AddTube("LeftAtkTube", machine, {0.115f, 0.215f}, attack, {0.98f, 0.26f, 0.18f, 1});
    AddTube("RightDefTube", machine, {0.785f, 0.885f}, defend, {0.2f, 0.62f, 1, 1});
    // The buttons name the boss they were built for. Their handlers read _boss at the tap, which
    // agrees because choosing another one asks for a rebuild.
    const std::string boss = std::to_string(_boss);
    AddButton("BtnConvertAttack", machine, "ĐỔI TẤN CÔNG",
              {.At = {0.02f, 0.04f, 0.31f, 0.16f}, .Fill = ColCrimson, .Fit = {8, 11}, .Subject = boss},
              [this, game] { Convert(game, true); });
    AddButton("BtnConvertDefend", machine, "ĐỔI PHÒNG THỦ",
              {.At = {0.69f, 0.04f, 0.98f, 0.16f}, .Fill = ColRarityBlue, .Fit = {8, 11}, .Subject = boss},
              [this, game] { Convert(game, false); });

    Object* frame = &AddSquare("BossPassiveFrame", machine, nullptr, {0.38f, 0.39f, 0.62f, 0.67f})->object();
    AddOutline(frame, active ? ColGold : kItemBronze, active ? 2.4f : 1.2f);
    // An unlearnt skill prefers its disabled icon and falls back on the normal one; for a learnt
    // skill both paths are the same.
    AddIcon("BossPassiveIcon", frame,
            ArchiveSprite({learnt ? def.IconPath : def.DisabledIconPath, def.IconPath}),
            {0.08f, 0.08f, 0.92f, 0.92f});
    // The button stays tappable for an unlearnt skill, because Activate then tells the player how
    // to unlock it.
    AddButton("BtnReactorKichHoat", machine, active ? "✓ Đang K.Hoạt" : "K.Hoạt",
              {.At = {0.345f, 0.14f, 0.655f, 0.26f},
               .Fill = active   ? ColEmerald
                       : learnt ? ColGoldDark
                                : ColCardGlass,
               .Fit = {8, 12},
               .Subject = boss},
              [this, game] { Activate(game); });
    BuildEffectObjects(machine);
}

// Each build replaces these three and leaves them hidden until CoPlayTinhThongLvUpVfx shows them,
// so the members refer to the widgets of the latest machine.
void BossReactor::BuildEffectObjects(Object* machine) {
    constexpr std::string_view kStampPath = "ui/skinf/skin_hecheng_success_01.tga";
    _flipbook = AddIcon("TinhThongLvUpFlipbook", machine, nullptr, {0.26f, 0.25f, 0.74f, 0.81f});
    // Without art the flip-book is a plain tinted image.
    _flipbook->setEnabled(true);
    Ref<Sprite> stamp = LumivexDataManager::Instance()->Sprites().LoadTrimmedUiSprite(kStampPath);
    if (!stamp) stamp = ArchiveSprite({kStampPath, "ui/skinf/skin_hecheng_shengji_01.tga"});
    _stamp = AddIcon("TinhThongLvUpStamp", machine, stamp, {0.26f, 0.36f, 0.74f, 0.64f});
    _banner = AddLabel("TinhThongLenBannerTxt", machine, "LÊN!",
                       {.At = {0.3f, 0.64f, 0.7f, 0.8f}, .Size = 28, .Ink = kBannerInk});
    AddOutline(&_banner->object(), {0.16f, 0.06f, 0.01f, 0.96f}, 2.2f);
    ShowGraphic(_flipbook, false);
    ShowGraphic(_stamp, false);
    ShowGraphic(_banner, false);
}

void BossReactor::BuildCosts(const LobbyServices& game, Object* column) {
    constexpr std::string_view kCommonBookPath = "ui/skinf/lobby/skillbook_currency.tga";
    const PlayerState& player = game.Player;
    const BossSkillDef& def = AllBossSkills[_boss];
    const int level = player.BossSkillLevels[_boss];
    const bool maxed = level >= kMaxBossMasteryLevel;
    // At the highest level there is no next one to price, so the cost functions aren't asked and
    // both costs are 0. That 0 turns into the MAX of the book boxes and the text in the fee box.
    const int books = maxed ? 0 : GetBossBooksNeededForDungeon(_boss, level);
    const int gold = maxed ? 0 : GetBossUpgradeGoldCostForDungeon(_boss, level);

    // Both boxes show the same need: if the level takes 5 books, that is 5 common ones and 5 of
    // the boss's own. The foot of 0.5 lifts the name clear of the button below it, which reaches
    // up to 0.47.
    Object* common = AddBookBox("ReqCommonBookBox", column, {0.02f, 0.128f, 0.492f, 0.297f},
                                {.Icon = ArchiveSprite({kCommonBookPath, def.BookIconPath}),
                                 .Name = "Hành Trình Viễn Chinh",
                                 .Have = player.CommonBossBookCount,
                                 .Need = books,
                                 .NameFoot = 0.5f});
    AddButton("BtnBuyBossBooks", common, "Mua",
              {.At = {0.46f, 0.08f, 0.91f, 0.47f},
               .Fill = ColCrimson,
               .Size = 11,
               .Subject = std::to_string(_boss)},
              [this, game] { BuyBooks(game); });
    AddBookBox("ReqBossBookBox", column, {0.508f, 0.128f, 0.98f, 0.297f},
               {.Icon = ArchiveSprite({def.BookIconPath, kCommonBookPath}),
                .Name = def.BookName,
                .Have = player.BossSkillBookCounts[_boss],
                .Need = books});

    constexpr Anchors::Span kFootRow{0.02f, 0.112f};
    AddLabel("FeeLbl", column, "Phí", {.At = Anchors::Spans({0.02f, 0.13f}, kFootRow)});
    AddFeeBox("TinhThongFeeBox", column, gold < 1 ? "TỐI ĐA" : format("{0:N0}", gold),
              Anchors::Spans({0.14f, 0.492f}, kFootRow), player.LocalGold < gold ? kShortageRed : ColGold);
    // At the highest level the button changes its text and color but still calls Upgrade, which
    // shows the message of the outcome.
    AddButton("BtnTinhThongUpgrade", column, maxed ? "Đã Tối Đa" : "Tinh Thông",
              {.At = Anchors::Spans({0.508f, 0.98f}, kFootRow),
               .Fill = maxed ? ColCardGlass : ColGoldDark,
               .Size = 14,
               .Subject = std::to_string(_boss)},
              [this, game] { Upgrade(game); });
}

// The message is shown for success and refusal alike, and a refusal ends there, without cue,
// rebuild or effect.
void BossReactor::Convert(const LobbyServices& game, bool toAttack) {
    const Outcome outcome = game.Player.Bosses().TryConvertBossMasteryPolarity(_boss, toAttack);
    ShowToast(outcome.Message);
    if (!outcome) return;
    PlayCue(&MobileSoundSynthesizer::PlayUiSkillUpgrade);
    RebuildLobbyRightContent();
    // Must follow the rebuild, which replaces the flip-book: an effect started before would begin
    // on the old one. True asks for the pulse, without stamp and banner.
    _ui.run(CoPlayTinhThongLvUpVfx(true));
}

// Words its own messages instead of showing the outcome's, and takes a refusal to mean that the
// skill is not learnt yet.
void BossReactor::Activate(const LobbyServices& game) const {
    if (!game.Player.Bosses().TryEquipBossSkill(_boss)) {
        ShowToast("Hãy bấm [Tinh Thông] ở dưới để mở khóa Kỹ năng Boss Lv.1 trước!");
        return;
    }
    PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
    ShowToast(format("Đã kích hoạt bị động: {0} (tự bật khi HP < 30%)!", AllBossSkills[_boss].Name));
    RebuildLobbyRightContent();
}

void BossReactor::BuyBooks(const LobbyServices& game) const {
    const Outcome outcome = game.Player.Bosses().TryBuyBossBookSet(_boss);
    ShowToast(outcome.Message);
    if (!outcome) return;
    PlayCue(&MobileSoundSynthesizer::PlayUiBuy);
    RefreshHeaderAndPanel();
}

void BossReactor::Upgrade(const LobbyServices& game) {
    const Outcome outcome = game.Player.Bosses().TryUpgradeBossSkill(_boss);
    ShowToast(outcome.Message);
    if (!outcome) return;
    PlayCue(&MobileSoundSynthesizer::PlayUiSkillUpgrade);
    RefreshHeaderAndPanel();
    // Started after the refresh for the same reason as in Convert; false adds the stamp and the
    // banner.
    _ui.run(CoPlayTinhThongLvUpVfx(false));
}

// Runs in two parts: seven flip-book frames of 0.06 s, 0.42 s in all, then a fade of 0.45 s for
// the stamp and banner. A pulse ends after the first part. Widgets can vanish during a wait, so
// the flip-book is checked before each frame and the other two before each step of the fade.
Routine BossReactor::CoPlayTinhThongLvUpVfx(bool polarityPulseOnly) {
    constexpr float kFrameSeconds = 0.06f, kFadeSeconds = 0.45f, kRiseSpeed = 22;
    if (!_flipbook) co_return;
    ShowGraphic(_flipbook, true);
    if (!polarityPulseOnly) {
        ShowGraphic(_stamp, true);
        ShowGraphic(_banner, true);
    }
    for (int frame = 1; frame <= kFlipbookFrames; ++frame) {
        if (!_flipbook) co_return;
        ShowEffectFrame(frame, polarityPulseOnly);
        co_await waitSeconds(kFrameSeconds);
    }
    ShowGraphic(_flipbook, false);
    if (polarityPulseOnly) co_return;

    float remaining = kFadeSeconds;
    // After 0.09 s there are 0.36 s left, so alpha is 0.8 and the banner has risen by 22 * 0.09 =
    // 1.98. The last step can take the time left below 0, hence the clamps.
    while (remaining > 0 && _stamp && _banner) {
        const float dt = unscaledDeltaTime();
        remaining -= dt;
        _stamp->setAlpha(clamp01(remaining / kFadeSeconds));
        _banner->setAlpha(clamp01(remaining / kFadeSeconds));
        Rectangle& banner = _banner->rectangle();
        // Adds to the current position, because the frames have already lifted the banner to 7 *
        // 2.2 = 15.4; the fade takes it to about 25.
        banner.setAnchoredPosition(banner.anchoredPosition() + glm::vec2(0, kRiseSpeed * dt));
        co_await nextFrame();
    }
    // Also reached when one of the two is gone, and then hides the other.
    ShowGraphic(_stamp, false);
    ShowGraphic(_banner, false);
}

// frame runs from 1 to kFlipbookFrames. Scales and positions are computed from it rather than
// added up, so a frame looks the same whatever came before.
void BossReactor::ShowEffectFrame(int frame, bool polarityPulseOnly) {
    constexpr int kSettleFrames = 3;
    const Ref<Sprite> sprite = ArchiveSprite({format("ui/skinf/skin_hecheng_icon10_0{0}.tga", frame),
                                              format("ui/skinf/skin_hecheng_light{0}.tga", frame)});
    _flipbook->setSprite(sprite);
    // A sprite keeps nearly its own colors, while the plain image without one gets a more
    // see-through gold.
    _flipbook->setColor(sprite ? Color(1, 0.96f, 0.78f, 0.96f) : Color(1, 0.85f, 0.3f, 0.55f));
    // The sine swells the image and brings it back: about 1.10 at frame 1, 1.23 at frames 3 and 4,
    // and 1 again at frame 7.
    _flipbook->object().setLocalScale(1 + 0.24f * std::sin(Number(frame) / kFlipbookFrames * kPi));
    if (polarityPulseOnly) return;
    // Reaches 1 at frame 3 and stays there: the stamp shrinks through 1.25 and 1.13 to 1, and the
    // banner through 1.30 and 1.17 to 1.05.
    const float settled = Number(std::min(frame, kSettleFrames)) / kSettleFrames;
    _stamp->object().setLocalScale(1.38f - 0.38f * settled);
    _banner->object().setLocalScale(1.42f - 0.37f * settled);
    _banner->rectangle().setAnchoredPosition({0, 2.2f * Number(frame)});
}

} // namespace lumivex
