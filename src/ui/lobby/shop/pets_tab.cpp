/*
 * Builds the tab from the catalog's pets and the player's current state, either as a grid of pet
 * cards or with the chest machine in its place. The tab itself keeps just the chosen page and the
 * scroll; whatever the buttons change lives in the player's state, whose listeners are told
 * afterwards. A card's look is fixed when it is built, but buying, summoning and trying a skill
 * test ownership again at the press, so an outdated card still acts on the current state.
 */
#include "ui/lobby/shop/pets_tab.h"

#include "avatar/companions/pet_companion.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/growth/skill_ids.h"
#include "progression/shop/purchases.h"
#include "ui/lobby/shop/chest_machine_panel.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <string>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// The equipped id alone is not enough: a pet that is not owned never counts as summoned, even if
// its id is still set.
bool IsSummoned(const PlayerState& player, const ModelCatalogItem& pet) {
    return player.OwnedPets.contains(pet.Id) && equalCaseless(player.EquippedPetId, pet.Id);
}

/// An empty id dismisses the pet.
void Summon(const LobbyServices& game, std::string petId) {
    // The id is set before the stage is refreshed and the listeners are told, so that both steps
    // run on the new pet. The services are const, but the player behind them is shared and does
    // change.
    game.Player.EquippedPetId = std::move(petId);
    game.Showroom.Stage.RefreshShowroomHero();
    game.Player.NotifyChanged();
}

/// The catalog's name is that of the mesh file; this is the one that the shop shows.
std::string TitleOf(const ModelCatalogItem& pet) {
    return TryResolveCanonicalPetVietnameseName(pet.Id, pet.Name);
}

// One button with three results, chosen from the state at the press: a summoned pet is dismissed,
// an owned one is summoned, any other is bought and summoned at once. A failed purchase leaves the
// companion as it was and shows just the message.
void BuyOrSummon(const LobbyServices& game, const ModelCatalogItem& pet) {
    if (game.Player.OwnedPets.contains(pet.Id)) {
        Summon(game, IsSummoned(game.Player, pet) ? "" : pet.Id);
        PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
        return;
    }
    const Outcome outcome = TryBuyPet(game.Player, pet.Id, TitleOf(pet));
    if (outcome) {
        Summon(game, pet.Id);
        PlayCue(&MobileSoundSynthesizer::PlayUiBuy);
    }
    ShowToast(outcome.Message);
}

void TrySkill(const LobbyServices& game, const ModelCatalogItem& pet) {
    if (!game.Player.OwnedPets.contains(pet.Id)) {
        ShowToast("Cần mua Pet trước khi dùng chiêu!");
        return;
    }
    // Summoning comes before the search for companions, which would otherwise run on a stage with
    // the former pet or none.
    if (!IsSummoned(game.Player, pet)) Summon(game, pet.Id);
    for (const auto& companion : findComponents<PetCompanionController>(false)) companion->TriggerHelpSkill();
    if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance()) sound->PlaySkillById(kSkillCure);
    ShowToast(TitleOf(pet) + " thi triển Hồi Máu Trợ Chiến!");
}

// Feeding does not summon the pet. Listeners are told only when it succeeds, while the message is
// shown either way.
void Feed(const LobbyServices& game, const ModelCatalogItem& pet) {
    const Outcome outcome = TryFeedPet(game.Player, pet.Id);
    if (outcome) {
        PlayCue(&MobileSoundSynthesizer::PlayUiRankUp);
        game.Player.NotifyChanged();
    }
    ShowToast(outcome.Message);
}

void BuildPetCard(Object& grid, const LobbyServices& game, const ModelCatalogItem& pet) {
    struct Look {
        std::string Status;
        std::string_view Action;
        Color ActionFill, Outline;
    };
    const bool owned = game.Player.OwnedPets.contains(pet.Id), summoned = IsSummoned(game.Player, pet);
    // Summoned takes precedence over owned. The level is one number on the player, not one for
    // each pet, so it appears only on the summoned card. The price is literal text and the
    // purchase gets no price from here, so a new price has to be written into both strings as
    // well.
    const Look look =
        summoned ? Look{format("(Lv.{0})", game.Player.PetLevel), "ĐANG ĐỒNG HÀNH", ColEmerald, ColGold}
        : owned  ? Look{"(Đã Sở Hữu)", "TRIỆU HỒI PET", ColCardActive, ColCyan}
                 : Look{"(15,000 V)", "MUA PET (15,000 V)", ColGoldDark, ColCyanDark};

    Object* card = &AddCard("Pet_" + pet.Name, &grid,
                            {.Fill = summoned ? ColCardActive : ColCardGlass,
                             .Outline = look.Outline,
                             .Thickness = summoned ? 2.2f : 1.2f})
                        ->object();
    AddIcon("Icon", card, ResolvePetIconSprite(pet.Id), {0.03f, 0.4f, 0.22f, 0.92f})
        ->setColor(owned ? Color{} : Color{0.76f, 0.82f, 0.9f, 0.85f});
    AddLabel("Nm", card, "Pet 3D: " + TitleOf(pet) + " " + look.Status,
             {.At = {0.24f, 0.62f, 0.96f, 0.92f}, .Size = 14, .Align = Align::UpperLeft, .Fit = {10, 14}});
    AddLabel("Skill", card, "Hào Quang Tinh Quang + Hồi Máu Trợ Chiến",
             {.At = {0.24f, 0.42f, 0.96f, 0.64f}, .Size = 11, .Align = Align::MiddleLeft, .Fit = {8, 11}});

    constexpr Anchors::Span kRow{0.08f, 0.38f};
    constexpr BestFit kFit{8, 12};
    AddButton("Main", card, look.Action,
              {.At = Anchors::Spans({0.04f, 0.44f}, kRow),
               .Fill = look.ActionFill,
               .Fit = kFit,
               .Subject = format("{0} {1}", pet.Id, look.Action)},
              [game, pet] { BuyOrSummon(game, pet); });
    AddButton("TrySkill", card, "Thử Chiêu",
              {.At = Anchors::Spans({0.46f, 0.71f}, kRow), .Border = ColCyan, .Fit = kFit},
              [game, pet] { TrySkill(game, pet); });
    AddButton("Feed", card, "Cho Ăn (+Lv)",
              {.At = Anchors::Spans({0.73f, 0.96f}, kRow),
               .Fill = ColGoldDark,
               .Border = ColGold,
               .Fit = kFit,
               .Subject = pet.Id},
              [game, pet] { Feed(game, pet); });
}

} // namespace

void PetsTab::BuildTab5PetsAndChests(Object& panel) {
    const auto game = FindLobbyServices();
    if (!game) return;
    const std::vector<ModelCatalogItem>& pets = game->Content.Models().PetModels;

    // This lambda runs only during the build and may capture by reference. The button's handler
    // runs later, so it takes the page by value and the tab by pointer, which means that the tab
    // must outlive its buttons.
    const auto addSubTab = [&](std::string_view name, std::string_view label, Anchors::Span x, Page page) {
        const bool selected = SubTab == page;
        AddButton(name, &panel, label,
                  {.At = Anchors::Spans(x, {0.905f, 0.985f}),
                   .Fill = selected ? ColGoldDark : ColCardGlass,
                   .Border = selected ? ColGold : ColTextDim,
                   .Size = 14},
                  [this, page] {
                      // Set before the rebuild, which reads it to choose the page.
                      SubTab = page;
                      RebuildLobbyRightContent();
                  });
    };
    addSubTab("SubTabChests", format("MỞ RƯƠNG BÁU ({0} RƯƠNG)", CountListedChests(game->Player)),
              {0.02f, 0.49f}, Page::Chests);
    addSubTab("SubTabPets", format("PET 3D ĐỒNG HÀNH ({0})", pets.size()), {0.51f, 0.98f}, Page::Pets);

    if (SubTab == Page::Chests) {
        const Ref<Object> container = CreateFullscreenPanel("ChestMachineContainer", &panel);
        SetAnchors(container, {0.005f, 0.01f, 0.995f, 0.895f});
        _machine.BuildPcChestMachinePanel(*container, false);
        return;
    }
    const Ref<Object> grid = CreateScrollGrid(&panel, {0.02f, 0.02f, 0.98f, 0.885f}, 2, {368, 118}, {12, 12});
    _scroll.Attach(*grid);
    for (const ModelCatalogItem& pet : pets) BuildPetCard(*grid, *game, pet);
}

} // namespace lumivex
