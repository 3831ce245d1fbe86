#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;

namespace local_service {

/// The service's SQLite file with its tables. Failures throw `std::runtime_error`.
class Database {
public:
    using Value = std::variant<std::int64_t, std::string>;

    struct Row {
        std::int64_t Int64(std::size_t column) const { return std::get<std::int64_t>(values.at(column)); }
        int Int(std::size_t column) const { return static_cast<int>(Int64(column)); }
        const std::string& Text(std::size_t column) const { return std::get<std::string>(values.at(column)); }

        std::vector<Value> values;
    };

    /// Rolls back unless it was committed.
    class Transaction {
    public:
        explicit Transaction(Database& database);
        ~Transaction();
        Transaction(const Transaction&) = delete;
        Transaction& operator=(const Transaction&) = delete;
        void Commit();

    private:
        Database& _database;
        bool _committed = false;
    };

    /// An empty name keeps everything in memory.
    explicit Database(const std::string& file);

    /// Runs one statement with its `?` bound to the parameters.
    std::vector<Row> Run(const char* sql, std::initializer_list<Value> parameters = {});

private:
    [[noreturn]] void Fail() const;

    std::unique_ptr<sqlite3, int (*)(sqlite3*)> _connection;
};

} // namespace local_service
