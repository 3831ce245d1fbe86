/*
 * Builds the screen that passes progress from one weapon or card to another, with the choices in
 * the outer columns and the transfer between them. A switch at the top selects weapon experience
 * or card gems. In either mode the source and destination are settled first, from stored choices
 * with fallbacks, and the columns and the centre are then drawn from that same pair, so the button
 * acts on what is shown. The weapon source is kept by this class; the weapon destination and both
 * card choices sit in the lobby state, shared with the fusion and gem screens.
 */
#include "ui/lobby/workshop/inherit_workshop.h"

#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "progression/cards/card_gems.h"
#include "progression/game_systems.h"
#include "progression/wallet.h"
#include "progression/weapons/weapon_refit.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/workshop/workshop_widgets.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/avatar_card_tile.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <array>

namespace lumivex {

using namespace eng;

namespace {

constexpr Anchors::Span kColumnHeight{0.026f, 0.974f};
// The three columns stand 0.012 apart: this one ends at 0.3 and the centre begins at 0.312.
// Widening one means moving its neighbour.
constexpr Anchors kSourceColumn = Anchors::Spans({0.02f, 0.3f}, kColumnHeight);
constexpr Anchors kCenterColumn = Anchors::Spans({0.312f, 0.688f}, kColumnHeight);
constexpr Anchors kDestinationColumn = Anchors::Spans({0.7f, 0.98f}, kColumnHeight);
// Across the centre column.
constexpr Anchors::Span kSourceSide{0.04f, 0.41f}, kArrow{0.41f, 0.59f}, kDestinationSide{0.59f, 0.96f};

// Weapons

WeaponRef OrFirst(const WeaponRef& chosen, const WeaponList& weapons) {
    // Stays null only when nothing is chosen and the list is empty.
    return chosen || weapons.empty() ? chosen : weapons.front();
}

// Forecasts the destination's level for the preview. Without a destination the answer is 0;
// without a source, or with nothing to move, it is the present level. RefitExp has to be in step
// with the level beforehand, which BuildWeaponTransfer sees to.
int LevelAfterTransfer(const OwnedWeaponInstance* source, const OwnedWeaponInstance* destination) {
    if (!destination) return 0;
    if (!source || source->RefitExp < 1) return destination->RefitLevel;
    // A local copy, so the forecast leaves the weapon as it is. With 300 held and 200 coming in,
    // the level is looked up for 500, by the destination's grade and not the source's.
    int totalExp = destination->RefitExp;
    Earn(totalExp, source->RefitExp);
    return ResolveRefitLevelFromTotalExp(destination->Grade, totalExp);
}

// Cards

CardList CardsOrSamples(const LobbyServices& game) {
    // Up to ten catalog cards fill in when the player's list is empty. Null entries are skipped,
    // and the result can still be empty, so callers have to check.
    constexpr std::size_t kSamples = 10;
    CardList cards = ListWorkshopCards(game);
    if (!cards.empty()) return cards;
    for (const AvatarCardRef& card : game.Content.Cards().AvatarCards) {
        if (card && cards.size() < kSamples) cards.push_back(card);
    }
    return cards;
}

/// A tap stores the card in `chosenSid`.
void BuildCardColumnPicker(Object* column, const CardList& cards, int shownSid, const Color& accent,
                           int& page, int& chosenSid) {
    constexpr int kRows = 5;
    const int pages = ClampPage(page, static_cast<int>(cards.size()), kRows).PageCount;
    for (int row = 0; row < kRows && page * kRows + row < std::ssize(cards); ++row) {
        const AvatarCardDefinition& card = *cards[page * kRows + row];
        // Compares with the card shown, not with chosenSid: when the stored choice is missing or
        // unusable the caller shows a fallback, and that is the row to highlight.
        const bool chosen = card.Sid == shownSid;
        // Rows go down in steps of 0.154, each 0.138 high. The fifth has its top at 0.89 - 0.616 =
        // 0.274 and its bottom at 0.136, leaving the space below it free.
        const float top = 0.89f - 0.154f * Number(row);
        // The handler writes through chosenSid after this function has returned, so the caller
        // must pass lasting state. The sid itself is copied.
        AddButton(format("CRow_{0}", row), column, literal(card.DisplayName),
                  {.At = {0.05f, top - 0.138f, 0.95f, top},
                   .Fill = chosen ? ColCardActive : ColCardGlass,
                   .Border = chosen ? accent : kWhite,
                   .Size = 11,
                   .Fit = {8, 11}},
                  [&chosenSid, sid = card.Sid] {
                      PlayUiClick();
                      chosenSid = sid;
                      RebuildLobbyRightContent();
                  });
    }
    AddColumnPager(column, page, pages);
}

void TransferGems(const LobbyServices& game, int sourceSid, int destinationSid) {
    // The same rule that the inherit button of the gem panel calls. A refusal leaves the hero
    // alone but is still reported.
    const Outcome outcome = game.Player.Gems().TryInheritAvatarCardGems(sourceSid, destinationSid);
    if (outcome) {
        PlayCue(&MobileSoundSynthesizer::PlayUiGemCompound);
        game.Showroom.Stage.RefreshShowroomHero();
    }
    ReportAndRefresh(outcome);
}

void BuildCardTransfer(const LobbyServices& game, Object* machine, const AvatarCardDefinition& source,
                       const AvatarCardDefinition& destination) {
    constexpr Anchors::Span kTiles{0.44f, 0.885f};
    Object* center = AddTitledColumn("CardInhCenter", machine, kCenterColumn,
                                     {.Text = "KẾ THỪA 5 KHE NGỌC THẺ AVATAR", .Fit = {9, 13}});
    CreateAuthenticAvatarCardWidget("SrcCard", center, &source, {.At = Anchors::Spans(kSourceSide, kTiles)});
    AddLabel("Arrow", center, "══▶", {.At = Anchors::Spans(kArrow, kTiles), .Size = 14, .Ink = InkGold})
        ->setWraps(false);
    CreateAuthenticAvatarCardWidget("DstCard", center, &destination,
                                    {.At = Anchors::Spans(kDestinationSide, kTiles)});
    AddLabel("Caption", center,
             "Chuyển toàn bộ ngọc & khe đã mở từ [" + literal(source.DisplayName) + "] sang [" +
                 literal(destination.DisplayName) + "]",
             {.At = {0.05f, 0.22f, 0.95f, 0.42f}, .Size = 10, .Ink = ColCyan, .Fit = {8, 11}});
    AddFeeBox("CardInhFee", center, format("{0:N0}", kGemInheritGold), {0.035f, 0.045f, 0.38f, 0.15f});
    AddActionButton("DoInheritCardGemsBtn", center, "KẾ THỪA NGỌC",
                    {.At = {0.41f, 0.03f, 0.965f, 0.165f},
                     .Size = 13,
                     .WarmBronze = true,
                     .Subject = format("{0} {1}", source.Sid, destination.Sid)},
                    [game, from = source.Sid, to = destination.Sid] { TransferGems(game, from, to); });
}

} // namespace

void InheritWorkshop::BuildV532SymmetricInheritWorkshop(const LobbyServices& game, Object& panel,
                                                        const WeaponList& classWeapons) {
    BuildModeButtons(panel);
    Object* machine = AddMachineFrame("V532InheritMachine", panel, 0.832f, 0.34f);
    if (_mode == Mode::WeaponLevel)
        BuildWeaponMode(game, machine, classWeapons);
    else
        BuildCardMode(game, machine);
}

void InheritWorkshop::BuildModeButtons(Object& panel) {
    constexpr std::array<std::string_view, 2> kLabels{"KẾ THỪA CẤP SÚNG (DẦU ĂN 100% EXP)",
                                                      "KẾ THỪA NGỌC THẺ AVATAR"};
    constexpr int kCount = kLabels.size();
    for (int i = 0; i < kCount; ++i) {
        // The index is cast straight to the mode, so the labels have to stand in the order of the
        // enumerators.
        const auto mode = static_cast<Mode>(i);
        AddChoiceButton(format("InhMode_{0}", i), &panel, kLabels[i], mode == _mode,
                        {.At = RailCell(i, kCount, {0.016f, 0.842f, 0.984f, 0.898f}, 0.012f), .Fit = {9, 12}},
                        [this, mode] {
                            _mode = mode;
                            PlayUiTab();
                            RebuildLobbyRightContent();
                        });
    }
}

void InheritWorkshop::BuildWeaponMode(const LobbyServices& game, Object* machine,
                                      const WeaponList& classWeapons) {
    // A chosen destination is the enhance machine's target as well. What nobody chose is only shown.
    std::string& targetId = _ui.Lobby().Workshop.TargetInstId;
    // The source column lists weapons with refit progress. If there are none, it lists the whole
    // class so that it does not stay empty.
    WeaponList sources = classWeapons;
    std::erase_if(sources, [](const WeaponRef& weapon) { return !HasRefitProgress(*weapon); });
    if (sources.empty()) sources = classWeapons;
    // Looks in the full class list, not in sources. A weapon just emptied by a transfer drops out
    // of the grid when others still have progress, yet it is still found here and stays the
    // source.
    const WeaponRef source = OrFirst(FindListed(classWeapons, _sourceId), sources);
    WeaponList destinations = classWeapons;
    // A weapon cannot receive from itself. If the stored target is the source, it is no longer
    // found, and the first remaining weapon is shown instead without changing targetId.
    std::erase(destinations, source);
    const WeaponRef destination = OrFirst(FindListed(destinations, targetId), destinations);

    BuildWorkshopWeaponGridPage(
        AddTitledColumn("InhSrcCol", machine, kSourceColumn, {"SÚNG NGUỒN (CÓ +CẤP)", ColCyan}), sources,
        {.SelectedId = InstanceIdOf(source), .SelectedOutline = ColCyan}, _sourcePage,
        [this](const OwnedWeaponInstance& weapon) { _sourceId = weapon.InstanceId; });
    BuildWorkshopWeaponGridPage(
        AddTitledColumn("InhDstCol", machine, kDestinationColumn, {"SÚNG ĐÍCH NHẬN CẤP"}), destinations,
        {.SelectedId = InstanceIdOf(destination)}, _destinationPage,
        [&targetId](const OwnedWeaponInstance& weapon) { targetId = weapon.InstanceId; });
    BuildWeaponTransfer(game, machine, source, destination);
}

void InheritWorkshop::BuildWeaponTransfer(const LobbyServices& game, Object* machine, const WeaponRef& source,
                                          const WeaponRef& destination) {
    constexpr Anchors::Span kPedestals{0.6f, 0.885f};
    // Has to come before the forecast, the preview and the button, which read RefitExp. Source and
    // destination may both be null from here on.
    EnsureWeaponExpSyncedWithLevel(source.get());
    EnsureWeaponExpSyncedWithLevel(destination.get());
    const int reached = LevelAfterTransfer(source.get(), destination.get());

    Object* center = AddTitledColumn("InhCenterCol", machine, kCenterColumn,
                                     {.Text = "CHUYỂN 100% KINH NGHIỆM CƯỜNG HÓA", .Fit = {9, 13}});
    CreateSquareFittedWeaponPedestal("InhSrcSlot", center, source.get(),
                                     {.At = Anchors::Spans(kSourceSide, kPedestals),
                                      .Level = source ? source->RefitLevel : 0,
                                      .Border = ColCyan,
                                      .Selected = source != nullptr});
    AddLabel("Arrow", center, "══▶\n100%",
             {.At = Anchors::Spans(kArrow, kPedestals), .Size = 14, .Ink = InkGreen})
        ->setWraps(false);
    // Shows the level the weapon would reach, not its present one; the preview text gives both.
    CreateSquareFittedWeaponPedestal("InhDstSlot", center, destination.get(),
                                     {.At = Anchors::Spans(kDestinationSide, kPedestals),
                                      .Level = reached,
                                      .Selected = destination != nullptr});

    // Figures appear only when there is something to move. The source's +0 is fixed text, since
    // its whole experience goes over.
    const std::string preview =
        source && destination && HasRefitProgress(*source)
            ? format("Nguồn: {0} (+{1} → +0)\nĐích: {2} (+{3} → +{4} • +{5:N0} EXP)", source->DisplayName,
                     source->RefitLevel, destination->DisplayName, destination->RefitLevel, reached,
                     source->RefitExp)
            : "Hãy chọn Súng Nguồn (có +Cấp) và Súng Đích để kế thừa!";
    AddLabel("Txt", AddDarkBox("InhPreviewBox", center, {0.04f, 0.395f, 0.96f, 0.575f}), literal(preview),
             {.At = {0.03f, 0.05f, 0.97f, 0.95f}, .Size = 10, .Fit = {8, 11}});
    BuildWorkshopMaterialCell(game, center, {0.04f, 0.19f, 0.96f, 0.37f},
                              {.Name = "InhOilMat",
                               .Label = "Dầu Ăn Kế Thừa (Giữ nguyên súng nguồn)",
                               .IconPath = kCookingOilIconPath,
                               .Have = game.Player.TranslationGearCount,
                               .Need = RefitNeedTranslation,
                               .BuyKey = "translation"});
    // The handler keeps ids instead of weapons. A missing weapon is passed on as an empty id,
    // which TransferExp turns down with a message.
    const std::string from = InstanceIdOf(source), to = InstanceIdOf(destination);
    AddActionButton("DoInheritWeaponBtn", center, "KẾ THỪA 100% CẤP SÚNG",
                    {.At = {0.1f, 0.03f, 0.9f, 0.16f},
                     .Size = 13,
                     .Subject = format("{0} {1} {2}", from, source ? source->RefitExp : 0, to)},
                    [this, game, from, to] { TransferExp(game, from, to); });
}

void InheritWorkshop::TransferExp(const LobbyServices& game, const std::string& sourceId,
                                  const std::string& destinationId) {
    // Nothing has changed at this point, so the toast is enough and no refresh follows.
    if (sourceId.empty() || destinationId.empty()) {
        ShowToast("Vui lòng chọn Súng Nguồn và Súng Đích!");
        return;
    }
    const Outcome outcome =
        game.Player.Refit().TryTransferWeaponExpOnlyWithCookingOil(sourceId, destinationId);
    if (outcome) {
        // The emptied weapon stays the source: another one must be chosen before anything moves again.
        _sourceId = sourceId;
        WorkshopViewState& view = _ui.Lobby().Workshop;
        // The source may also be laid in as material on the enhance screen; a successful transfer
        // takes it out there.
        if (view.MatInstId == sourceId) view.RemoveMaterial();
        PlayCue(&MobileSoundSynthesizer::PlayUiRefitSuccess);
        game.Showroom.Stage.RefreshShowroomHero();
    }
    ReportAndRefresh(outcome);
}

void InheritWorkshop::BuildCardMode(const LobbyServices& game, Object* machine) {
    const CardList cards = CardsOrSamples(game);
    // Leaves the machine frame empty; the front() calls below rely on this check.
    if (cards.empty()) return;
    CardChoice& choice = _ui.Lobby().Workshop.Cards;
    const AvatarCardDefinition* destination = FindTargetCard(game, cards, choice.TargetSid);
    if (!destination) destination = cards.front().get();
    const AvatarCardDefinition* source = FindListed(cards, choice.SourceSid);
    // Corrects the local pointer only. With cards 11 and 12 and both choices at 12, card 11 is
    // shown as the source while the stored choice stays 12; the gem panel's inherit view writes
    // its correction back instead.
    if (!source || source == destination) source = FirstOtherCard(cards, destination->Sid);
    // With a single card, source and destination are the same one, and both columns mark it.
    if (!source) source = cards.front().get();

    BuildCardColumnPicker(AddTitledColumn("CardSrcCol", machine, kSourceColumn, {"CHỌN THẺ NGUỒN", ColCyan}),
                          cards, source->Sid, ColCyan, _sourceCardPage, choice.SourceSid);
    // TargetPage is shared with the gem panel's picker, which puts three cards on a page where
    // this column puts five. Each side clamps the number before using it.
    BuildCardColumnPicker(AddTitledColumn("CardDstCol", machine, kDestinationColumn, {"CHỌN THẺ ĐÍCH"}),
                          cards, destination->Sid, ColGold, choice.TargetPage, choice.TargetSid);
    BuildCardTransfer(game, machine, *source, *destination);
}

} // namespace lumivex
