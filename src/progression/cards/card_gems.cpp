/*
 * Moves gems between the player's bag and the sockets of avatar cards, opens sockets, and adds up
 * what the gems give. A socket holds one number, colour * 10 + level, with 0 for empty, and a bit
 * mask per card says which sockets are open. The operations that change something follow one
 * order: check, pay, change the state, then notify, so a refusal costs nothing. The two sums at
 * the end read the same sockets, one for combat values and one for display.
 */
#include "progression/cards/card_gems.h"

#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "progression/growth/boss_mastery.h"
#include "progression/wallet.h"

#include <algorithm>

namespace lumivex {
namespace {

// The position is the colour index, in the same order as `kWords` and as the colour tests in both
// sums below.
constexpr std::string_view kNames[] = {"Ngọc Hồng (+HP/VIT)", "Hoàng Ngọc (+DEF Giáp)", "Lục Bảo (+Hồi Phục)",
                                       "Lam Ngọc (+Xuyên/Bạo Kích)"};
constexpr std::string_view kWords[] = {"red", "yellow", "green", "blue"};

constexpr int kDrillGold = 5000;

// An index out of range becomes the last colour. That suits names and icons; operations that
// change the bag check the index themselves.
int ValidColor(int colorIdx) { return colorIdx >= 0 && colorIdx < kGemColors ? colorIdx : kGemColors - 1; }
bool IsSocket(int socketIdx) { return socketIdx >= 0 && socketIdx < kCardSockets; }

} // namespace

// 23 is colour 2, level 3. The level is raised to at least 1, so an empty socket would come out as
// a real gem of colour 0: callers must test for 0 first. Thanks to the clamping, colour and level
// - 1 can index the bag directly.
Gem GemIn(int socketValue) {
    return {std::clamp(socketValue / 10, 0, kGemColors - 1), std::clamp(socketValue % 10, 1, kGemLevels)};
}

std::string_view GetGemColorName(int colorIdx) { return kNames[ValidColor(colorIdx)]; }

std::string ResolveGemIconPath(int colorIdx, int level) {
    const std::string_view word = kWords[ValidColor(colorIdx)];
    // Level 1 has one icon for all colours. Above that the colour word counts: blue at level 3
    // gives gem_blue03.tga.
    if (level <= 1) return "ui/skinf/lobby/gem_01.tga";
    if (level >= kGemLevels) return eng::format("ui/skinf/lobby/gem_{0}05_01.tga", word);
    return eng::format("ui/skinf/lobby/gem_{0}0{1}.tga", word, level);
}

// Without a worn card, the first card of the list stands in for it. If there is no list either,
// the argument is returned as it came.
int GemCardOf(int wornCardSid) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (wornCardSid > 0 || !content || content->Cards().AvatarCards.empty()) return wornCardSid;
    return content->Cards().AvatarCards.front()->Sid;
}

// Not a pure query: the first call for a card stores the default mask, on which drilling relies.
int CardGems::GetCardUnlockedSocketMask(int cardSid) {
    return _player.CardUnlockedSocketMasks.try_emplace(cardSid, DefaultUnlockedCardSocketMask).first->second;
}

bool CardGems::IsCardSocketUnlocked(int cardSid, int socketIdx) {
    // The index is tested first, which keeps the shift in range. With mask 5, sockets 0 and 2 are
    // open and 1 is closed.
    return IsSocket(socketIdx) && (GetCardUnlockedSocketMask(cardSid) >> socketIdx & 1) != 0;
}

// Leaves the socket itself alone. The caller has to empty or overwrite it, or the gem would exist
// twice.
void CardGems::ReturnToBag(int socketValue) {
    const Gem gem = GemIn(socketValue);
    Earn(_player.OwnedGems[gem.Color][gem.Level - 1], 1);
}

Outcome CardGems::TryEmbedGemOnCard(int cardSid, int slotIdx, int colorIdx, int gemLevel) {
    if (gemLevel < 1 || gemLevel > kGemLevels || !IsSocket(slotIdx) || colorIdx < 0 || colorIdx >= kGemColors)
        return Refused("Thông số khảm ngọc không hợp lệ!");
    if (!IsCardSocketUnlocked(cardSid, slotIdx))
        return Refused(eng::format("Ô ngọc #{0} đang khóa! Hãy bấm [Đục] trước khi khảm.", slotIdx + 1));
    const std::string_view name = GetGemColorName(colorIdx);
    int& inBag = _player.OwnedGems[colorIdx][gemLevel - 1];
    if (inBag < 1) return Refused(eng::format("Không còn {0} Lv.{1} trong túi!", name, gemLevel));
    const int fee = GetGemEmbedFee(gemLevel);
    // The gold is just compared here, because the socket can still turn out to be occupied.
    if (_player.LocalGold < fee) return Refused(eng::format("Không đủ {0:N0} Vàng phí khảm ngọc!", fee));
    int& socket = GetOrCreateCardGems(cardSid)[slotIdx];
    if (socket != 0) return Refused("Ô ngọc này đã được khảm! Hãy gỡ ngọc cũ trước.");

    // All checks are done; from here on gold, bag and socket change together.
    Earn(_player.LocalGold, -fee);
    --inBag;
    socket = colorIdx * 10 + gemLevel;
    _changes.NotifyChanged();
    return Done(eng::format("Đã khảm {0} Lv.{1} vào khe #{2}!", name, gemLevel, slotIdx + 1));
}

Outcome CardGems::TryRemoveGemFromCard(int cardSid, int slotIdx) {
    if (!IsSocket(slotIdx)) return Refused("Khe ngọc không hợp lệ!");
    int& socket = GetOrCreateCardGems(cardSid)[slotIdx];
    if (socket == 0) return Refused("Khe ngọc đang trống!");
    // Comes after the test for an empty socket, so no remover is used up for nothing.
    if (!TrySpend(_player.UnbindCardCount, 1)) return Refused("Hết Thuốc Gỡ Ngọc!");
    // Decoded before the socket is cleared, as the message still needs it.
    const Gem gem = GemIn(socket);
    ReturnToBag(socket);
    socket = 0;
    _changes.NotifyChanged();
    return Done(eng::format("Đã gỡ {0} Lv.{1} về túi!", GetGemColorName(gem.Color), gem.Level));
}

Outcome CardGems::TryCompoundGem(int colorIdx, int sourceLevel) {
    // The top level is excluded as a source, which also keeps `counts[sourceLevel]` within the
    // array.
    if (colorIdx < 0 || colorIdx >= kGemColors || sourceLevel < 1 || sourceLevel >= kGemLevels)
        return Refused("Ngọc đã đạt cấp tối đa (Lv.5)!");
    const std::string_view name = GetGemColorName(colorIdx);
    auto& counts = _player.OwnedGems[colorIdx];
    if (counts[sourceLevel - 1] < 3)
        return Refused(eng::format("Cần 3 viên {0} Lv.{1} để ghép!", name, sourceLevel));
    const int fee = sourceLevel * 2000;
    if (!TrySpend(_player.LocalGold, fee))
        return Refused(eng::format("Không đủ {0:N0} Vàng phí ghép ngọc!", fee));
    // Level n is stored at n - 1: three gems of level 2 leave `counts[1]`, one of level 3 enters
    // `counts[2]`, and the fee is 4000.
    counts[sourceLevel - 1] -= 3;
    Earn(counts[sourceLevel], 1);
    _changes.NotifyChanged();
    return Done(eng::format("Ghép thành công: Nhận 1 {0} Lv.{1}!", name, sourceLevel + 1));
}

Outcome CardGems::TryDrillCardSocket(int cardSid, int socketIdx) {
    if (!IsSocket(socketIdx)) return Refused("Ô ngọc không hợp lệ!");
    if (IsCardSocketUnlocked(cardSid, socketIdx))
        return Refused(eng::format("Ô ngọc #{0} đã được đục mở rồi!", socketIdx + 1));
    // A drill is used first; gold is touched when there is none.
    if (!TrySpend(_player.SocketDrillCount, 1) && !TrySpend(_player.LocalGold, kDrillGold))
        return Refused(eng::format("Cần 1 Mũi Khoan hoặc {0:N0} Vàng để Đục ô ngọc!", kDrillGold));
    // The check above has already stored the default mask, so the bit is added to it. On a missing
    // entry this would start from 0 and lose the default sockets.
    _player.CardUnlockedSocketMasks[cardSid] |= 1 << socketIdx;
    _changes.NotifyChanged();
    return Done(eng::format("Đã Đục mở khóa lỗ ngọc #{0} trên Thẻ #{1}!", socketIdx + 1, cardSid));
}

Outcome CardGems::TryBuySocketDrill() {
    if (!TrySpend(_player.LocalStars, kDrillStars))
        return Refused(eng::format("Không đủ {0} Sao (LX)!", kDrillStars));
    Earn(_player.SocketDrillCount, 1);
    _changes.NotifyChanged();
    return Done("Đã mua +1 Mũi Khoan đục lỗ thẻ!");
}

Outcome CardGems::TryInheritAvatarCardGems(int sourceCardSid, int targetCardSid) {
    if (sourceCardSid == targetCardSid || sourceCardSid < 1 || targetCardSid < 1)
        return Refused("Hãy chọn 2 Thẻ Avatar khác nhau để Kế thừa!");
    auto& source = GetOrCreateCardGems(sourceCardSid);
    const int sourceMask = GetCardUnlockedSocketMask(sourceCardSid);
    // A source with default sockets and no gems has nothing to pass on, so it is refused before
    // the fee.
    if (sourceMask == DefaultUnlockedCardSocketMask &&
        std::ranges::all_of(source, [](int socket) { return socket == 0; }))
        return Refused("Thẻ nguồn chưa có lỗ ngọc mới hoặc viên ngọc nào để kế thừa!");
    if (!TrySpend(_player.LocalGold, kGemInheritGold))
        return Refused(eng::format("Cần {0:N0} Vàng phí Kế thừa Thẻ Avatar!", kGemInheritGold));

    // `source` is still in use, so adding the target's entry must not invalidate references into
    // the container.
    auto& target = GetOrCreateCardGems(targetCardSid);
    const int targetMask = GetCardUnlockedSocketMask(targetCardSid);
    // The target keeps its own open sockets and gains those of the source: masks 3 and 5 give 7.
    _player.CardUnlockedSocketMasks[targetCardSid] = targetMask | sourceMask;
    _player.CardUnlockedSocketMasks[sourceCardSid] = DefaultUnlockedCardSocketMask;
    for (int socket = 0; socket < kCardSockets; ++socket) {
        if (source[socket] == 0) continue;
        // A gem that is displaced goes back to the bag. Where the source is empty, the target
        // keeps its gem.
        if (target[socket] != 0) ReturnToBag(target[socket]);
        target[socket] = std::exchange(source[socket], 0);
    }
    _changes.NotifyChanged();
    return Done(eng::format("Kế thừa thành công ngọc & lỗ khảm từ Thẻ #{0} sang Thẻ #{1}!", sourceCardSid,
                            targetCardSid));
}

GemBonuses CardGems::GetCardGemStatBonuses(int wornCardSid) const {
    GemBonuses sum;
    // Uses find, so asking for the bonuses creates no entry.
    const auto card = _player.CardEmbeddedGems.find(GemCardOf(wornCardSid));
    if (card == _player.CardEmbeddedGems.end()) return sum;
    for (const int socket : card->second) {
        const float level = static_cast<float>(socket % 10) * (1 + _bosses.CardAttributeBonus());
        // Negative values such as -5 must not get through, as -5 / 10 is 0 and would count as the
        // first colour.
        if (socket <= 0) continue;
        if (socket / 10 == 0) sum.Hp += 42 * level;
        // Socket 13 is level 3 of colour 1 and adds 0.016 * 3 = 0.048 when the boss bonus is 0.
        if (socket / 10 == 1) sum.Defence += 0.016f * level;
        if (socket / 10 == 2) sum.RegenPer2s += 3.2f * level;
        if (socket / 10 == 3) sum.CritChance += 0.015f * level;
    }
    return sum;
}

GemAttributes CardGems::GetCardPcDisplayAttributes(int cardSid) const {
    GemAttributes sum;
    const auto card = _player.CardEmbeddedGems.find(cardSid);
    if (card == _player.CardEmbeddedGems.end()) return sum;
    for (const int socket : card->second) {
        const int level = socket % 10;
        if (socket <= 0) continue;
        if (socket / 10 == 0) sum.Vit += 18 * level;
        if (socket / 10 == 1) sum.Def += 14 * level;
        if (socket / 10 == 2) sum.Regen += 12 * level;
        if (socket / 10 == 3) sum.Sta += 16 * level;
    }
    // The bonus is applied to the finished sums, so rounding happens once per value. Sockets 3 and
    // 2 give 18 * 5 = 90, and a bonus of 0.5 makes that 135.
    for (int* value : {&sum.Sta, &sum.Vit, &sum.Def, &sum.Regen})
        *value = eng::roundEven(static_cast<float>(*value) * (1 + _bosses.CardAttributeBonus()));
    return sum;
}

} // namespace lumivex
