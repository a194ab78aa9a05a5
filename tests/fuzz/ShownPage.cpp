/*
 * Shows pages whose settings are changed at random. The mutator works on the parsed XML and not on
 * its bytes, so that most time isn't lost on pages that fail to load: it keeps one cell, changes a
 * few attributes and writes the page back. The test then shows that page in a window that lives
 * for the whole run, moves the test market on and lets the messages be served.
 */
#include "libs/files/AttrSet.h"
#include "pages/PageData.h"
#include "pages/PageFiles.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/testing/modal.h"

#include <random>

// The panes of a page file, with whatever settings they get.

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t maxSize);

namespace {

PageWorld* world;

// With every setting, also those that the file leaves to the pane.
void WriteAllSettings(XmlDocument& document)
{
    // Reading a page and writing it again spells out its settings, which gives the mutator more
    // attributes to change.
    CMultiPageData pages;
    if (!ReadPageSetXml(CXmlAttrSet::Create(document, FALSE).get(), pages, false))
        return;
    XmlDocument whole;
    pages.Write(CXmlAttrSet::Create(whole.CreateRoot("Page"), TRUE).get());
    document = whole;
}

CString ChangeText(CString text, std::minstd_rand& random)
{
    constexpr const char* Odd[] = { "", "-1", "0", "1", "2", "100000", "2147483647", "-2147483648", "1e300", "nan" };
    constexpr std::size_t Room = 64;
    switch (random() % 3) {
    case 0:
        return Odd[random() % std::size(Odd)];
    case 1:
        return FormatText("%d", static_cast<int>(random() % 64));
    default:
        auto size = std::min<std::size_t>(text.GetLength(), Room);
        std::string bytes = text.Std().substr(0, size);
        bytes.resize(Room);
        // The string is stretched to 64 bytes because the mutator writes in place and may lengthen
        // the text; its result then cuts the string to what counts.
        bytes.resize(LLVMFuzzerMutate(reinterpret_cast<std::uint8_t*>(bytes.data()), size, Room));
        // The cut at 64 bytes may split a UTF-8 character. Dropping whatever isn't printable ASCII
        // removes such halves too.
        std::erase_if(bytes, [](unsigned char c) { return c < ' ' || c > '~'; });
        return bytes;
    }
}

}

// A page that can't be read shows nothing: it stays whole and gets other settings.
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize, unsigned seed)
{
    std::minstd_rand random(seed);
    XmlDocument document;
    if (!document.LoadBytes({ reinterpret_cast<const char*>(data), size }))
        return LLVMFuzzerMutate(data, size, maxSize);
    if (random() % 8 == 0)
        WriteAllSettings(document);
    auto cells = document.SelectNodes("//Cell");
    // One cell stays, picked at random. The max avoids a division by zero on a page without cells.
    for (auto kept = random() % std::max<std::size_t>(cells.size(), 1); auto& cell : cells) {
        if (cell != cells[kept])
            cell.GetParent().RemoveChild(cell);
    }
    // Selected after the cells were removed, so that no change is spent on a cell that is gone.
    auto settings = document.SelectNodes("//@*");
    for (auto changes = random() % 4 + 1; changes > 0 && !settings.empty(); --changes) {
        auto& setting = settings[random() % settings.size()];
        setting.SetText(ChangeText(setting.GetText(), random));
    }
    auto text = document.ToBytes("utf-8");
    // The changes were made to the document, so data still holds the old input and its old size is
    // right.
    if (text.size() > maxSize)
        return size;
    std::ranges::copy(text, data);
    return text.size();
}

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    world = new PageWorld;
    world->frame.MoveWindow(0, 0, 500, 350); // most of the time goes into pixels
    new ModalUser; // closes what opens
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    if (!world->ShowXml({ reinterpret_cast<const char*>(data), static_cast<int>(size) }))
        return -1;
    TestMarket().Advance(500);
    world->app.Pump();
    return 0;
}
