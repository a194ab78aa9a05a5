#include "libs/files/ImportJudge.h"
#include "libs/files/RcFile.h"
#include "libs/files/SqlStore.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"

#include <sqlite3.h>

// Files that settings bring. A store is given as the SQL that makes it, and perhaps a place in it that is damaged then:
// "12,255;CREATE TABLE ...". What the judge lets in is read without damage, and reaches no other file.

namespace {

CString folder;

std::string MakeStore(std::string_view text)
{
    constexpr int MostSteps = 100'000;
    auto path = folder + "/made";
    DeleteFile(path);
    int place = 0, value = 0;
    auto semicolon = text.find(';');
    auto sql = std::string(semicolon == text.npos ? text : text.substr(semicolon + 1));
    bool isDamaged = std::sscanf(std::string(text).c_str(), "%d,%d;", &place, &value) == 2;
    {
        sqlite3* made = nullptr;
        sqlite3_open(path, &made);
        SqlStore owner(made);
        sqlite3_limit(made, SQLITE_LIMIT_LENGTH, 1 << 20);
        sqlite3_limit(made, SQLITE_LIMIT_ATTACHED, 0);
        sqlite3_db_config(made, SQLITE_DBCONFIG_DEFENSIVE, 0, nullptr);
        sqlite3_progress_handler(made, MostSteps, [](void*) { return 1; }, nullptr);
        RunSql(made, "PRAGMA page_size = 512; PRAGMA writable_schema = ON");
        RunSql(made, sql.c_str());
    }
    auto bytes = ReadWholeFile(path).value_or("");
    if (isDamaged && !bytes.empty())
        bytes[static_cast<unsigned>(place) % bytes.size()] = static_cast<char>(value);
    return bytes;
}

void ReadStore(const std::string& bytes)
{
    WriteWholeFile(folder + "/Data/QoSysFileSQLiteTW.db", bytes);
    TakeFileTroubles();
    qoRCSetPath(folder + "/Data");
    for (auto& name : qoRcListOwnFiles()) {
        if (!IsPlainName(name))
            abort();
        qoRcLoadOwnFile(name);
    }
    if (!TakeFileTroubles().damaged.empty())
        abort();
}

}

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    folder = GetTempFolder() + "/fuzz-imports";
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    std::string_view bytes(reinterpret_cast<const char*>(data), size);
    DeleteFolder(folder);
    CreateFolder(folder + "/Data");
    auto line = bytes.find('\n');
    if (line == bytes.npos)
        return -1;
    auto name = bytes.substr(0, line), content = bytes.substr(line + 1);
    if (name == "store") {
        auto store = MakeStore(content);
        // Also one that didn't pass the judge may lie there: it was copied by hand.
        if (MayComeIn("Data/QoSysFileSQLiteTW.db", store))
            ReadStore(store);
        else if (WriteWholeFile(folder + "/Data/copied.db", store))
            OpenSqlStore(folder + "/Data/copied.db", BlobTable);
    } else if (MayComeIn(name, content)) {
        auto target = ResolveBelow(folder, name);
        if (!target || !CreateFolder(GetFolderOf(*target)) || !WriteWholeFile(*target, content))
            abort();
    }
    return 0;
}
