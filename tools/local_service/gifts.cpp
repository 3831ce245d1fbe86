/*
 * Stores mails as JSON rows and gives out the rewards of mails and codes. Paying once rests on
 * single SQL statements that change a row and return it, so an empty result means there is nothing
 * to pay. The undo methods take back that mark, after which the same reward can be fetched again.
 */
#include "tools/local_service/gifts.h"

#include "engine/text.h"
#include "tools/local_service/clock.h"
#include "tools/local_service/database.h"
#include "tools/local_service/lobby.h"
#include "tools/local_service/messages.h"
#include "tools/local_service/seed.h"

namespace local_service {

void Gifts::Welcome(int accountId) {
    for (const Mail& mail : _seed.welcomeMails) Store(accountId, mail);
}

void Gifts::SendMail(int accountId, const Mail& mail) {
    Store(accountId, mail);
    // The stored mail is what counts; a player without a connection finds it in his next list.
    if (Peer* peer = _lobby.PeerOf(accountId))
        peer->SendText(Outgoing::Of(lumivex::GmMail{{"Bạn có thư mới: " + mail.title}}).Text());
}

std::vector<Mail> Gifts::MailsOf(int accountId) const {
    std::vector<Mail> mails;
    for (const Database::Row& row : _database.Run(
             "SELECT mail, id, claimed FROM mails WHERE account = ? ORDER BY id DESC", {accountId})) {
        // The JSON is written before the row has an id, and claiming changes only the column, so
        // both values come from the row.
        Mail& mail = mails.emplace_back(eng::fromJson<Mail>(row.Text(0)).value());
        mail.id = row.Int(1);
        mail.claimed = row.Int(2) != 0;
    }
    return mails;
}

Reward Gifts::ClaimMail(int accountId, int mailId) {
    // Check and change are one statement. A missing mail, somebody else's and a claimed one all
    // return no row and get the same refusal.
    const auto rows = _database.Run(
        "UPDATE mails SET claimed = 1 WHERE id = ? AND account = ? AND NOT claimed RETURNING mail",
        {mailId, accountId});
    if (rows.empty()) throw Refusal("Thư này không tồn tại hoặc đã nhận trước đó.");
    const Mail mail = eng::fromJson<Mail>(rows[0].Text(0)).value();
    return {.gold = mail.giftGold,
            .tem = mail.giftTem,
            .stars = mail.giftStars,
            .keys = mail.giftKeys,
            .vip = mail.giftVip,
            .weaponRes = mail.giftWeaponRes,
            .weaponName = mail.giftWeaponName,
            .weaponGrade = mail.giftWeaponGrade,
            .weaponRefit = mail.giftWeaponRefit,
            .wonWeapon = mail.wonWeapon,
            .wingRes = mail.giftWingRes,
            .ringRes = mail.giftRingRes,
            .giftItems = mail.giftItems};
}

Reward Gifts::RedeemCode(int accountId, std::string_view code) {
    const auto found = std::ranges::find(_seed.giftCodes, eng::upper(code), &GiftCode::code);
    if (found == _seed.giftCodes.end()) throw Refusal("Mã quà tặng không tồn tại.");
    // The UNIQUE pair makes a second insert do nothing, and then RETURNING yields no row.
    if (_database
            .Run("INSERT OR IGNORE INTO redeemed_codes VALUES (?, ?) RETURNING account",
                 {accountId, found->code})
            .empty())
        throw Refusal("Bạn đã sử dụng mã quà tặng này rồi.");
    return found->reward;
}

void Gifts::UndoClaim(int accountId, int mailId) {
    _database.Run("UPDATE mails SET claimed = 0 WHERE id = ? AND account = ?", {mailId, accountId});
}

void Gifts::UndoRedemption(int accountId, std::string_view code) {
    // Upper case as in RedeemCode, so "abc" finds the row stored as "ABC".
    _database.Run("DELETE FROM redeemed_codes WHERE account = ? AND code = ?", {accountId, eng::upper(code)});
}

void Gifts::Store(int accountId, Mail mail) {
    // Stamps the copy, which leaves the seed's welcome mails unchanged.
    mail.createdAt = _clock.NowText();
    _database.Run("INSERT INTO mails (account, mail) VALUES (?, ?)", {accountId, eng::toJson(mail)});
}

} // namespace local_service
