/*
 * Runs a request's work once and keeps its reply in the database, so that a repeat gets the stored
 * text instead of a second effect. AnswerOnce writes the row and Forget drops it. Settle compares
 * it with the request that a device says it holds, and on a mismatch drops the row and makes up
 * for the lost effect by route.
 */
#include "tools/local_service/last_replies.h"

#include "tools/local_service/accounts.h"
#include "tools/local_service/auction.h"
#include "tools/local_service/database.h"
#include "tools/local_service/gifts.h"
#include "tools/local_service/messages.h"

namespace local_service {

std::string LastReplies::AnswerOnce(const Account& caller, const Call& call,
                                    const std::function<std::string()>& answer) {
    if (call.id.empty()) return answer();
    // Route and body must match as well as the id, so an id used again for other content runs as
    // new.
    const auto last = _database.Run(
        "SELECT reply FROM last_replies WHERE account = ? AND request = ? AND route = ? AND body = ?",
        {caller.id, call.id, call.route, call.body});
    if (!last.empty()) return last[0].Text(0);

    std::string reply = answer();
    // Asked after answer() has run, when the new lot exists. Settle needs its number to undo the
    // create; other routes store 0.
    const int lot = call.route == "/auction/create" ? _auction.NewestLotOf(caller) : 0;
    _database.Run("REPLACE INTO last_replies VALUES (?, ?, ?, ?, ?, ?)",
                  {caller.id, call.id, call.route, call.body, reply, lot});
    return reply;
}

void LastReplies::Forget(const Account& account) {
    _database.Run("DELETE FROM last_replies WHERE account = ?", {account.id});
}

bool LastReplies::Settle(const Account& account, const std::string& answeredId) {
    const auto last = _database.Run(
        "SELECT route, body, reply, lot, request FROM last_replies WHERE account = ?", {account.id});
    if (last.empty()) return false;
    // The row stays, so a repeat of that request still gets its reply.
    if (last[0].Text(4) == answeredId) return true;
    const std::string& route = last[0].Text(0);
    const Incoming request(last[0].Text(1)), reply(last[0].Text(2));
    Forget(account);
    // Claims and redemptions are undone from the request body, while buyout and cancel need the
    // weapon from the kept reply.
    if (route == "/mails/claim")
        _gifts.UndoClaim(account.id, request.Get<int>("mailId"));
    else if (route == "/giftcode/redeem")
        _gifts.UndoRedemption(account.id, request.Text("code"));
    else if (route == "/auction/create")
        _auction.UndoCreate(account, last[0].Int(3));
    else if (route == "/auction/buyout")
        _auction.MailWonWeapon(account, reply.Get<Listing>("wonWeapon"));
    else if (route == "/auction/cancel")
        _auction.UndoCancel(account, reply.Get<Listing>("returnedWeapon"));
    // A bid stands.
    return false;
}

} // namespace local_service
