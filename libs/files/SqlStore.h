#pragma once

#include "platform/text/string.h"

#include <memory>

struct sqlite3;
struct sqlite3_stmt;

struct SqlCloser {
    void operator()(sqlite3* database) const;
    void operator()(sqlite3_stmt* statement) const;
};
using SqlStore = std::unique_ptr<sqlite3, SqlCloser>;
using SqlStatement = std::unique_ptr<sqlite3_stmt, SqlCloser>;

// The one table of a store.
struct SqlTable {
    const char* name;
    const char* definition; // what follows the name in CREATE TABLE
};

inline constexpr SqlTable BlobTable { "tn_string_data", "(id char(128), FileContent blob)" };

// Opens an SQLite file of the user, or makes it; null when neither can be done. A damaged file is put aside, and the
// new one gets the rows of the table that can still be read.
SqlStore OpenSqlFile(const CString& path, const SqlTable& table);
// To read the bytes of a file, which have to last as long. Null unless they are whole, and hold nothing but tables.
SqlStore OpenPlainStore(std::string_view bytes);
bool EnsureSqlTable(sqlite3* database, const SqlTable& table);
SqlStore OpenSqlStore(const CString& path, const SqlTable& table); // both
SqlStatement PrepareSql(sqlite3* database, const char* text); // null: it doesn't fit this store
bool RunSql(sqlite3* database, const char* text);
