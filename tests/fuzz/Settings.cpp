/*
 * Puts foreign bytes through the readers of symbol lists, titles and bundles, and aborts where a
 * rule of theirs is broken: what was merged can be read again, a manager never ends up empty, and
 * an import writes nowhere but below its own folders. The first byte picks the reader. One started
 * world serves for the whole run, while its folder is made anew for each input.
 */
#include "libs/cloud/SymbolListFile.h"
#include "libs/files/PackageFile.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "pages/Bundles.h"
#include "platform/file/file.h"
#include "platform/xml/dom.h"
#include "services/tests/World.h"

#include <filesystem>
#include <ranges>

// Settings that come from the cloud or from another machine. The first byte chooses the reader.

namespace {

struct Machine : World {
    Machine()
    {
        if (!Start())
            abort();
    }
    CString folder = GetProgramFolder() + "/fuzz";
}* machine;

void SyncLists(const std::string& bytes)
{
    // The list b is in the base but not in mine, as if it had been deleted here, so each merge has
    // a deletion to weigh against their file.
    const NamedLists base { { "a", { "2330.TW" } }, { "b", { "2317.TW", "2454.TW" } } }, mine { base[0] };
    auto theirs = ReadSymbolListFile(bytes);
    if (!theirs)
        return;
    auto merged = MergeLists(base, mine, *theirs);
    // The merged lists are written into their own file, so the result also depends on whatever
    // else that file holds.
    auto stored = ReadSymbolListFile(ReplaceSymbolLists(bytes, merged));
    if (!stored || stored->size() != merged.size())
        abort();
}

void LoadLists(const std::string& bytes)
{
    WriteWholeFile(machine->folder + "/SymbolList.xml", bytes);
    CQOSymbolListMgr lists;
    lists.Init(machine->folder, {});
    // Even when the file is useless, Init has to leave at least one list, and the lists must be
    // fit to be saved.
    if (lists.GetSymbolListCount() == 0 || !lists.SaveSymbolList())
        abort();
}

void LoadTitles(const std::string& bytes)
{
    WriteWholeFile(machine->folder + "/TitleList.xml", bytes);
    CQOTitleMgr titles;
    titles.Init(machine->folder);
    if (titles.GetCount() == 0 || !titles.SaveTitleList(titles.GetTitleList()))
        abort();
}

// A line for each item of the bundle: a letter for its name, and what it holds.
void ImportBundle(const std::string& bytes)
{
    // Two files' worth of names, while the count in the head may claim more or fewer. The letter a
    // picks the first name, c the third, and l starts again at the first, as 11 % 11 = 0. The cast
    // keeps characters below a from giving a negative index.
    constexpr const char* Items[] = { "FileHeadFileCount", "FileContentFileExt_0", "FileContentQolFileName_0",
        "FileContentFileName_0", "FileContentFileText_0", "FileContentSymbolList_0", "FileContentFileExt_1",
        "FileContentQolFileName_1", "FileContentFileName_1", "FileContentFileText_1", "FileContentSymbolList_1" };
    auto file = machine->folder + "/bundle";
    SSFILEHANDLE package;
    ssFileOpen(file, "Test", 0, SSFILE_CREATE, package);
    for (auto line : std::views::split(bytes, '\n')) {
        std::string_view item(line.begin(), line.end());
        if (!item.empty())
            package->Write(Items[static_cast<unsigned char>(item[0] - 'a') % std::size(Items)], item.data() + 1,
                static_cast<int>(item.size()) - 1);
    }
    package.reset();

    // Both importers open the bundle by its path, so the handle that wrote it is released before.
    ImportPageBundle(file, { machine->folder + "/in/pages", machine->folder + "/in/links" });
    CQOSymbolListMgr lists;
    lists.Init(machine->folder, {});
    ImportSymbolListBundle(file, lists);
    // Pages and links belong below "in". Another name directly in the folder means that an item's
    // name led a file elsewhere.
    for (auto& entry : std::filesystem::directory_iterator(machine->folder.Std())) {
        auto name = entry.path().filename();
        if (name != "in" && name != "bundle" && name != "SymbolList.xml" && name != "FirstSymbolList.xml")
            abort();
    }
}

}

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    machine = new Machine;
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    constexpr std::array Readers { SyncLists, LoadLists, LoadTitles, ImportBundle };
    if (size == 0)
        return -1;
    // Files of the input before would otherwise be read along with this one.
    DeleteFolder(machine->folder);
    CreateFolder(machine->folder);
    Readers[data[0] % Readers.size()]({ reinterpret_cast<const char*>(data) + 1, size - 1 });
    return 0;
}
