/*
 * Wraps one SQLite connection: opening it creates the tables, statements run with bound
 * parameters, and results are copied into rows of integers and text. A transaction spans whatever
 * runs on that connection until it commits or is destroyed, no matter which class runs it. Errors
 * are thrown, so a transaction on the stack rolls back as it unwinds.
 */
#include "tools/local_service/database.h"

#include <sqlite3.h>

#include <filesystem>
#include <stdexcept>

namespace local_service {
namespace {

// Existing tables are left as they are, so a column added here does not reach an older file.
// AUTOINCREMENT keeps the ids of removed lots from being given out again.
constexpr const char* kSchema = R"sql(
PRAGMA locking_mode = EXCLUSIVE;
PRAGMA journal_mode = WAL;
PRAGMA synchronous = NORMAL;
CREATE TABLE IF NOT EXISTS accounts (
    id INTEGER PRIMARY KEY, name TEXT NOT NULL, name_key TEXT NOT NULL UNIQUE,
    salt TEXT NOT NULL, rounds INTEGER NOT NULL, hash TEXT NOT NULL, token_hash TEXT UNIQUE);
CREATE TABLE IF NOT EXISTS profiles (
    account INTEGER PRIMARY KEY, summary TEXT NOT NULL,
    slots TEXT NOT NULL DEFAULT '', envelope TEXT NOT NULL DEFAULT '');
CREATE TABLE IF NOT EXISTS mails (
    id INTEGER PRIMARY KEY, account INTEGER NOT NULL, mail TEXT NOT NULL, claimed INTEGER NOT NULL DEFAULT 0);
CREATE TABLE IF NOT EXISTS redeemed_codes (account INTEGER NOT NULL, code TEXT NOT NULL, UNIQUE (account, code));
CREATE TABLE IF NOT EXISTS lots (
    id INTEGER PRIMARY KEY AUTOINCREMENT, seller INTEGER NOT NULL, leader INTEGER NOT NULL DEFAULT 0,
    ends_at INTEGER NOT NULL, listing TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS last_replies (
    account INTEGER PRIMARY KEY, request TEXT NOT NULL, route TEXT NOT NULL, body TEXT NOT NULL,
    reply TEXT NOT NULL, lot INTEGER NOT NULL);
)sql";

} // namespace

Database::Database(const std::string& file) : _connection(nullptr, sqlite3_close) {
    // An absolute path can't be mistaken for a URI.
    const std::string name = file.empty() ? ":memory:" : std::filesystem::absolute(file).string();
    sqlite3* opened = nullptr;
    const int result = sqlite3_open(name.c_str(), &opened);
    // SQLite usually hands back a connection even when opening fails. Owning it before the check
    // lets Fail read its message, and closes it when the constructor throws.
    _connection.reset(opened);
    if (result != SQLITE_OK || sqlite3_exec(opened, kSchema, nullptr, nullptr, nullptr) != SQLITE_OK) Fail();
}

std::vector<Database::Row> Database::Run(const char* sql, std::initializer_list<Value> parameters) {
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(_connection.get(), sql, -1, &statement, nullptr) != SQLITE_OK) Fail();
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> owner(statement, sqlite3_finalize);
    int index = 0;
    for (const Value& parameter : parameters) {
        // SQLITE_STATIC makes SQLite read the text in place; the parameters live until this call
        // returns. Parameter numbers start at 1.
        if (const auto* text = std::get_if<std::string>(&parameter))
            sqlite3_bind_text64(statement, ++index, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8);
        else
            sqlite3_bind_int64(statement, ++index, std::get<std::int64_t>(parameter));
    }

    std::vector<Row> rows;
    int result = 0;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
        std::vector<Value>& values = rows.emplace_back().values;
        for (int column = 0; column < sqlite3_column_count(statement); ++column) {
            // Whatever isn't text is read as an integer, so NULL comes out as 0.
            if (sqlite3_column_type(statement, column) != SQLITE_TEXT) {
                values.emplace_back(std::int64_t{sqlite3_column_int64(statement, column)});
                continue;
            }
            // The text is fetched before its byte count, so the count fits the UTF-8 form. It is
            // copied because the next step invalidates the pointer.
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
            values.emplace_back(
                std::string(text, static_cast<std::size_t>(sqlite3_column_bytes(statement, column))));
        }
    }
    if (result != SQLITE_DONE) Fail();
    return rows;
}

void Database::Fail() const {
    throw std::runtime_error(std::string("database: ") + sqlite3_errmsg(_connection.get()));
}

// SQLite refuses a BEGIN inside a transaction, so these can't be nested.
Database::Transaction::Transaction(Database& database) : _database(database) { _database.Run("BEGIN"); }

Database::Transaction::~Transaction() {
    // Goes around Run, because an exception thrown here during unwinding would end the program.
    if (!_committed) sqlite3_exec(_database._connection.get(), "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Transaction::Commit() {
    _database.Run("COMMIT");
    // Set only after COMMIT has succeeded, so a failed one is still rolled back.
    _committed = true;
}

} // namespace local_service
