/*
 * Holds the starting data as one JSON text and turns it into a Seed: banner, welcome mails, gift
 * codes, auction lots and rank rows. The top-level keys match the fields that ENG_RECORD lists for
 * Seed, so a field renamed there has to be renamed in the text as well. Nothing is cached: each
 * call parses the text again and gives the caller a Seed of its own.
 */
#include "tools/local_service/seed.h"

namespace local_service {

// Several entries refer to each other and should be edited together. The banner names the gift
// code TET2024, which must also stand in giftCodes. Each lot's sellerName is the playerName of a
// rank row, and that row carries the same weapon under the same resource name. The rows stand in
// falling order of battleForce but not of honorPoints or expeditionScore, so a row's position says
// nothing about those two.
Seed BuiltInSeed() {
    // The result is dereferenced without a check, so the text must stay valid JSON that fits Seed.
    // Entries may leave out keys, as the first rank row does with cardIdx and the second mail with
    // giftItems. Quotes need no escaping inside the raw string.
    return *eng::fromJson<Seed>(R"json({
"config": {"announcementBanner": "Chào mừng Chiến Binh! Nhập mã TET2024 để nhận quà."},
"welcomeMails": [
  {"sender": "Bộ Chỉ Huy", "title": "Tiếp tế chiến trường", "body": "Vài cuộn băng cứu thương cho trận đầu tiên.",
   "giftItems": [{"kind": "medicine", "resource": "bengdai", "name": "Băng Cứu Thương", "grade": 2, "quantity": 5}]},
  {"sender": "Bộ Chỉ Huy", "title": "Chào mừng Chiến Binh", "body": "Một chút Vàng làm vốn. Chúc bạn chiến thắng!",
   "giftGold": 500}],
"giftCodes": [{"code": "TET2024", "reward": {"gold": 20240, "tem": 200, "stars": 100}}],
"lots": [
  {"resource": "smg_06", "displayName": "Tiểu Liên Than Hồng", "subtype": 1, "occupationMask": 1, "grade": 3,
   "refitLevel": 5, "sellerName": "Hổ Vàng", "currentBidTem": 300, "buyoutTem": 900, "minutesLeft": 720},
  {"resource": "machinegun_06", "displayName": "Súng Máy Than Hồng", "subtype": 3, "occupationMask": 2, "grade": 4,
   "refitLevel": 8, "sellerName": "Pháo Đài", "currentBidTem": 800, "buyoutTem": 2000, "minutesLeft": 1440},
  {"resource": "sniperrifle_06", "displayName": "Súng Ngắm Than Hồng", "subtype": 2, "occupationMask": 4, "grade": 5,
   "refitLevel": 12, "sellerName": "Bóng Đêm", "currentBidTem": 2400, "buyoutTem": 6000, "minutesLeft": 2880},
  {"resource": "sprayer_06", "displayName": "Máy Phun Than Hồng", "subtype": 15, "occupationMask": 8, "grade": 3,
   "refitLevel": 3, "sellerName": "Tiến Sĩ Lá", "currentBidTem": 150, "buyoutTem": 500, "minutesLeft": 360}],
"rankRows": [
  {"username": "hovang", "playerName": "Hổ Vàng", "occupation": 0,
   "guildName": "Rồng Việt", "rankTier": 11, "vipLevel": 4,
   "battleForce": 6800, "honorPoints": 5200, "expeditionScore": 9400, "guildContrib": 3100,
   "weapons": [{"res": "smg_06", "name": "Tiểu Liên Than Hồng", "refit": 15, "grade": 4},
               {"res": "shotgun_06", "name": "Shotgun Than Hồng", "refit": 10, "grade": 4},
               {"res": "bow_01", "name": "Hợp Cung", "refit": 6, "grade": 3}]},
  {"username": "phaodai", "playerName": "Pháo Đài", "occupation": 1, "cardIdx": 13,
   "guildName": "Rồng Việt", "rankTier": 9, "vipLevel": 2,
   "battleForce": 6100, "honorPoints": 3900, "expeditionScore": 12800, "guildContrib": 2400,
   "weapons": [{"res": "machinegun_06", "name": "Súng Máy Than Hồng", "refit": 12, "grade": 4},
               {"res": "rpg_02", "name": "RPG Ngà Voi", "refit": 9, "grade": 3},
               {"res": "grenade_01", "name": "Lựu Đạn Mỏ Vịt", "refit": 4, "grade": 2}]},
  {"username": "bongdem", "playerName": "Bóng Đêm", "occupation": 2, "gender": 1, "cardIdx": 5,
   "guildName": "Sao Băng", "rankTier": 12, "vipLevel": 3,
   "battleForce": 5700, "honorPoints": 7600, "expeditionScore": 6100, "guildContrib": 1500,
   "weapons": [{"res": "sniperrifle_06", "name": "Súng Ngắm Than Hồng", "refit": 14, "grade": 5},
               {"res": "pistol_02", "name": "Súng Lục Ngà Voi", "refit": 8, "grade": 3},
               {"res": "knives_01", "name": "Dao Sắt", "refit": 7, "grade": 3}]},
  {"username": "tiensila", "playerName": "Tiến Sĩ Lá", "occupation": 3, "cardIdx": 6,
   "guildName": "Sao Băng", "rankTier": 7, "vipLevel": 1,
   "battleForce": 5200, "honorPoints": 2100, "expeditionScore": 4300, "guildContrib": 4800,
   "weapons": [{"res": "sprayer_06", "name": "Máy Phun Than Hồng", "refit": 9, "grade": 3},
               {"res": "grenadelauncher_02", "name": "Phóng Lựu Ngà Voi", "refit": 6, "grade": 3},
               {"res": "crossbow_01", "name": "Nỏ Thường", "refit": 5, "grade": 2}]}]
})json");
}

} // namespace local_service
