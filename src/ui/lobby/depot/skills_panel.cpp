/*
 * Builds the skill pages of the lobby: a header with the points left, a strip with the active
 * slots or the passive banner, and a scrolling list with a row for each skill. What is drawn comes
 * from the player's state at build time and isn't updated in place. A button's callback holds
 * copies of the services and ids it needs, changes the skill book and then goes through
 * SyncAndRebuild, which has the page built anew. The `special` flag picks the skill list, the
 * point pool and the reset and upgrade calls.
 */
#include "ui/lobby/depot/skills_panel.h"

#include "battle/battle_controller.h"
#include "battle/skills/skill_slots.h"
#include "battle/skills/skills_facade.h"
#include "engine/text.h"
#include "engine/ui_layout.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_book.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/kept_scroll.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <array>

namespace lumivex {

using namespace eng;

namespace {

// Indexed by slot without a bounds check, so GetActiveSkillSlotCount must not return more than
// four for any class.
constexpr std::array<std::string_view, 4> kSlotKeys{"Q", "E", "F", "R"};
constexpr std::string_view kEmptySlotPath = "ui/skinf/lobby/skill_box.tga";
constexpr float kOutline = 1.4f;

std::string IconPathOf(const OfficialSkillDef& skill) { return "ui/skinf/lobby/" + skill.IconName + ".tga"; }

// Actions

void SyncAndRebuild(const LobbyServices& game) {
    // Runs at the end of each action that changed the skills. The battle's slots are synced before
    // the page is rebuilt; refused actions return earlier and do neither.
    game.Showroom.Battle.Skills().Slots().SyncSkillSlotMetadata();
    RebuildLobbyRightContent();
}

// The reset happens inside the toast's arguments: the call gives the points back and returns how
// many there were. It therefore has to stay ahead of the sync, and dropping the toast would drop
// the reset as well.
void ResetSkills(const LobbyServices& game, bool special) {
    const Occupation occ = game.Occupation();
    SkillBook& skills = game.Player.Skills();
    if (special)
        ShowToast(format("Đã hoàn trả {0} Điểm KN Đặc Biệt {1}!", skills.ResetOccupationSpecialSkills(occ),
                         OccNames[occ]));
    else
        ShowToast(format("Đã hoàn trả {0} SP nghề {1}!", skills.ResetOccupationSkills(occ), OccNames[occ]));
    SyncAndRebuild(game);
}

// Special skills are raised per class, job skills by id alone. A refusal doesn't say whether
// points ran out or the level is at its maximum, so one message names both causes and nothing is
// rebuilt.
void Upgrade(const LobbyServices& game, int skillId, bool special) {
    SkillBook& skills = game.Player.Skills();
    if (!(special ? skills.UpgradeSpecialSkill(game.Occupation(), skillId) : skills.UpgradeSkill(skillId))) {
        ShowToast(special ? "Không đủ Điểm KN Đặc Biệt hoặc đã đạt Lv.5!"
                          : "Không đủ SP hoặc đã đạt cấp tối đa!");
        return;
    }
    PlayCue(&MobileSoundSynthesizer::PlayUiSkillUpgrade);
    SyncAndRebuild(game);
}

// The slot buttons are drawn for unlearnt skills too, so the level is checked here: level 0 ends
// with a toast that asks the player to unlock the skill first. An unknown id is ignored without a
// message.
void AssignToSlot(const LobbyServices& game, int slot, int skillId) {
    const OfficialSkillDef* skill = FindSkillDef(skillId);
    if (!skill) return;
    if (game.Player.Skills().GetSkillLevel(skillId, game.Occupation()) < 1) {
        ShowToast("Hãy mở khóa [" + skill->Name + "] lên Lv.1 trước khi gắn ô kỹ năng!");
        return;
    }
    game.Player.Skills().TryAssignActiveSkillSlot(game.Occupation(), slot, skillId);
    PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
    SyncAndRebuild(game);
}

// Above the list

void BuildHeader(const LobbyServices& game, Object& panel, bool special) {
    const std::string_view name = OccNames[game.Occupation()];
    const PlayerState& player = game.Player;
    AddLabel("SP", &panel,
             special ? format("Kỹ Năng Đặc Biệt LX2 ({0}) • Điểm ĐB: {1}", name, player.SpecialSkillPoints)
                     : format("Bảng Kỹ Năng {0} (Chuẩn PC) • SP: {1}", name, player.SkillPoints),
             {.At = {0.025f, 0.815f, 0.72f, 0.885f},
              .Size = 14,
              .Ink = InkGold,
              .Align = Align::MiddleLeft,
              .Fit = {10, 15}});
    // The class isn't captured, so ResetSkills asks for the one selected at the time of the tap.
    AddButton("ResetSP", &panel, special ? "Tẩy Điểm ĐB" : "Tẩy Điểm SP",
              {.At = {0.735f, 0.815f, 0.975f, 0.885f},
               .Border = ColCrimson,
               .Fit = {9, 13},
               .Subject = std::string(name)},
              [game, special] { ResetSkills(game, special); });
}

void BuildSlotCard(const LobbyServices& game, Object& panel, int slot) {
    const Occupation occ = game.Occupation();
    // Null means that the slot is empty or holds an id without a definition; the card looks the
    // same in both cases.
    const OfficialSkillDef* skill = FindSkillDef(game.Player.EquippedActiveSkills[occ][slot]);
    Object* card =
        &AddCard(format("EqPcSk_{0}", slot), &panel,
                 {.At = RailCell(slot, GetActiveSkillSlotCount(occ), {0.025f, 0.705f, 0.975f, 0.802f}, 0.01f),
                  .Fill = skill ? ColCardActive : ColCardGlass,
                  .Outline = skill && skill->IsSpecialSkill() ? ColGold : ColCyan,
                  .Thickness = kOutline})
             ->object();
    const Ref<Image> key = AddCard("K", card, {.At = {0.03f, 0.16f, 0.22f, 0.84f}, .Fill = ColGoldDark});
    AddLabel("KT", &key->object(), kSlotKeys[slot], {.Ink = InkGold});
    const Ref<Image> icon =
        AddIcon("Ic", card,
                skill ? ArchiveSprite({IconPathOf(*skill), kEmptySlotPath}) : ArchiveSprite({kEmptySlotPath}),
                {0.24f, 0.12f, 0.44f, 0.88f});
    // The text of a filled slot stops at 0.85 because the clear button starts at 0.86. An empty
    // slot has no such button, so its text runs on to 0.97.
    AddLabel("Nm", card,
             skill ? format("{0}\nLv.{1}", skill->Name, game.Player.Skills().GetSkillLevel(skill->Id, occ))
                   : "Ô Trống\nChọn gắn",
             {.At = {0.46f, 0.08f, skill ? 0.85f : 0.97f, 0.92f},
              .Size = 11,
              .Align = Align::MiddleLeft,
              .Fit = {8, 11}});
    // An empty slot is finished here with a faded icon. The clear button below reads the skill's
    // id and needs a non-null definition.
    if (!skill) {
        icon->setAlpha(0.22f);
        return;
    }
    AddButton("UnSk", card, "✕",
              {.At = {0.86f, 0.24f, 0.97f, 0.76f},
               .Fill = ColCrimson,
               .Size = 9,
               .Subject = std::to_string(skill->Id)},
              [game, slot] {
                  PlayUiClick();
                  game.Player.Skills().ClearActiveSkillSlot(game.Occupation(), slot);
                  SyncAndRebuild(game);
              });
}

// Takes the place of the slot cards on the special page: both lie between about 0.705 and 0.802 of
// the panel's height, so only one of them may be built.
void BuildPassiveBanner(Object& panel, Occupation occ) {
    const Ref<Image> banner = AddCard("SpecialPassiveBanner", &panel,
                                      {.At = {0.025f, 0.708f, 0.975f, 0.798f},
                                       .Fill = ColCardActive,
                                       .Outline = ColGold,
                                       .Thickness = kOutline});
    AddLabel("Txt", &banner->object(),
             "KỸ NĂNG ĐẶC BIỆT BỊ ĐỘNG HỆ " + upper(OccNames[occ]) + " — TỰ ĐỘNG KÍCH HOẠT TRONG TRẬN ĐẤU",
             {.At = {0.03f, 0.1f, 0.97f, 0.9f}, .Size = 12, .Ink = InkGold, .Fit = {9, 13}});
}

// The rows

std::string_view KindTag(const OfficialSkillDef& skill) {
    if (skill.IsSpecialSkill()) return skill.IsPassive ? "[Đặc Biệt • Bị Động]" : "[Đặc Biệt • Chủ Động]";
    return skill.IsPassive ? "[Bị Động]" : "[Chủ Động]";
}

/// A skill that isn't learnt yet is described at level 1.
std::string Describe(const OfficialSkillDef& skill, int level) {
    level = std::max(level, 1);
    const std::vector<float>& seconds = skill.CooldownByLv;
    // The list may be shorter than the level range, in which case its last entry serves the higher
    // levels: level 4 with three entries reads index min(4, 3) - 1 = 2. The clamp above keeps the
    // index from going below 0, and an empty list gives 0 seconds.
    const float cooldown = seconds.empty() ? 0 : seconds[std::min<std::size_t>(level, seconds.size()) - 1];
    const std::string use = skill.IsPassive ? "Tự động kích hoạt" : format("Hồi: {0:F1}s", cooldown);
    const std::string& effect = skill.GetEffectDescForLevel(level);
    // Without a text of its own for this level the short description is used, so the same sentence
    // isn't printed twice.
    if (effect.empty() || effect == skill.ShortDesc) return skill.ShortDesc + " • " + use;
    return effect + " • (" + use + ")";
}

// Has two forms. With the plus sprite and a level below the maximum it is a tappable icon with a
// caption; otherwise it is a text button, which also covers a missing sprite. The button of a
// maxed skill keeps its callback, so a tap still reaches Upgrade. The 5 in its label and in
// Upgrade's toast is plain text and doesn't follow MaxSkillLevel.
void BuildUpgradeControl(Object* row, int level, Sprite* plus, std::function<void()> upgrade) {
    const bool maxed = level >= MaxSkillLevel;
    if (!plus || maxed) {
        AddButton("Upg", row, maxed ? "MAX LV.5" : "+ NÂNG",
                  {.At = {0.65f, 0.52f, 0.98f, 0.88f},
                   .Fill = ColGoldDark,
                   .Border = ColGold,
                   .Size = 13,
                   .Subject = row->name()},
                  std::move(upgrade));
        return;
    }
    MakeTappable(*AddIcon("Upg", row, plus, {0.88f, 0.5f, 0.97f, 0.9f}), std::move(upgrade))
        ->setSubject(row->name());
    AddLabel("UpgTxt", row, level == 0 ? "MỞ KHÓA" : "NÂNG CẤP",
             {.At = {0.66f, 0.52f, 0.87f, 0.88f}, .Size = 12, .Ink = InkGold, .Align = Align::MiddleRight});
}

// Fills the corner of the row where an active skill has its slot buttons, since a passive skill
// isn't assigned to a slot.
void BuildPassiveState(Object* row, bool learnt) {
    const Ref<Image> box = AddCard("PassiveAuto", row,
                                   {.At = {0.65f, 0.12f, 0.98f, 0.45f}, .Fill = {0.08f, 0.3f, 0.24f, 0.84f}});
    SetTextColor(AddLabel("Lbl", &box->object(),
                          learnt ? "BỊ ĐỘNG • ĐANG HIỆU LỰC" : "BỊ ĐỘNG • CHƯA MỞ KHÓA",
                          {.Size = 10, .Fit = {8, 11}}),
                 learnt ? ColEmerald : ColTextDim);
}

void BuildSlotButtons(const LobbyServices& game, Object* row, int skillId) {
    const Occupation occ = game.Occupation();
    const int slots = GetActiveSkillSlotCount(occ);
    for (int slot = 0; slot < slots; ++slot) {
        // Compared by id, so the tick marks the slot that holds this very skill. That button stays
        // tappable and assigns the skill again.
        const bool holds = game.Player.EquippedActiveSkills[occ][slot] == skillId;
        const std::string key(kSlotKeys[slot]);
        AddButton(format("Q_{0}", slot), row, holds ? key + " ✓" : "Gắn " + key,
                  {.At = RailCell(slot, slots, {0.65f, 0.1f, 0.98f, 0.45f}, 0.005f),
                   .Fill = holds ? ColEmerald : ColCardActive,
                   .Size = 10,
                   .Fit = {8, 11}},
                  [game, slot, skillId] { AssignToSlot(game, slot, skillId); });
    }
}

void BuildSkillRow(const LobbyServices& game, Object* list, const OfficialSkillDef& skill, Sprite* plus) {
    const Occupation occ = game.Occupation();
    const int level = game.Player.Skills().GetSkillLevel(skill.Id, occ);
    const bool special = skill.IsSpecialSkill();
    // The order matters: a special skill that is also passive gets gold, not emerald. The class
    // colour is left for active job skills.
    const Color outline = special ? ColGold : skill.IsPassive ? ColEmerald : OccColors[occ];
    Object* row =
        &AddCard(format("Sk_{0}", skill.Id), list, {.Outline = outline, .Thickness = kOutline})->object();
    row->add<RowHeight>(special ? 112.0f : 104.0f);

    const Ref<Image> icon =
        AddIcon("Icon", row, ArchiveSprite({IconPathOf(skill)}), {0.02f, 0.14f, 0.13f, 0.86f});
    if (special && level == 0) icon->setColor({0.72f, 0.78f, 0.86f, 0.88f});
    AddLabel("Title", row, format("{0} {1} • Lv.{2}/{3}", skill.Name, KindTag(skill), level, MaxSkillLevel),
             {.At = {0.15f, 0.56f, 0.64f, 0.92f},
              .Size = 14,
              .Ink = special ? InkGold : InkWhite,
              .Align = Align::UpperLeft,
              .Fit = {10, 15}});
    AddLabel("Desc", row, Describe(skill, level),
             {.At = {0.15f, 0.08f, 0.64f, 0.56f},
              .Size = 12,
              .Ink = InkWhite.withAlpha(0.95f),
              .Align = Align::UpperLeft,
              .Fit = {9, 12},
              .Font = FontStyle::Normal});
    // The id is copied into the callback, which runs long after the `skill` reference of this call
    // has ended.
    BuildUpgradeControl(row, level, plus, [game, id = skill.Id, special] { Upgrade(game, id, special); });
    if (skill.IsPassive)
        BuildPassiveState(row, level >= 1);
    else
        BuildSlotButtons(game, row, skill.Id);
}

} // namespace

void BuildSkillsPanel(const LobbyServices& game, Object& panel, bool special, KeptScroll& scroll) {
    const Occupation occ = game.Occupation();
    BuildHeader(game, panel, special);
    if (special) {
        BuildPassiveBanner(panel, occ);
    } else {
        for (int slot = 0; slot < GetActiveSkillSlotCount(occ); ++slot) BuildSlotCard(game, panel, slot);
    }
    // Loaded once and shared by all rows. If it is null, each row falls back to the text button.
    const Ref<Sprite> plus = ArchiveSprite({"ui/skinf/skin_common_skill_plus_normal.tga"});
    const Ref<Object> list = CreateScrollVertical(&panel, {0.025f, 0.022f, 0.975f, 0.692f}, 9);
    for (const OfficialSkillDef* skill :
         special ? GetSpecialSkillsForOccupation(occ) : GetSkillsForOccupation(occ))
        BuildSkillRow(game, list, *skill, plus);
    // Attached once the rows are in the list. The scroll belongs to the caller and so outlives the
    // list, which is created again with every build.
    scroll.Attach(*list);
}

} // namespace lumivex
