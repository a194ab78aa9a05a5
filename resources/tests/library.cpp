// What the program relies on in its resource library: run over the compiled library with the reader alone.
#include "platform/res/template.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <map>
#include <pugixml.hpp>
#include <set>

extern "C" ResourceTableFunction qoResources;

namespace {

const ResourceTable& Library()
{
    return *qoResources();
}

struct Size {
    int width;
    int height;
};

// PNG: signature, length and name of the first chunk, then its size.
Size SizeOfPng(std::string_view png)
{
    // PNG stores its numbers with the highest byte first, so each round shifts what has been read
    // by one byte and adds the next: 00 00 01 2C gives 1 << 8 | 0x2C = 300. Without the cast, a
    // byte above 127 would be negative where char is signed and would set all the higher bits.
    const auto number = [png](size_t at) {
        int value = 0;
        for (size_t i = 0; i < 4; ++i)
            value = value << 8 | static_cast<uint8_t>(png[at + i]);
        return value;
    };
    // Signature, length and name take 8 + 4 + 4 bytes, so the width is at 16 and the height at 20,
    // and both need 24 bytes. Shorter data, such as an empty view, gives 0 by 0 instead of a read
    // past the end.
    return png.size() < 24 ? Size {} : Size { number(16), number(20) };
}

// Goes through the menu depth first and appends to found, which isn't cleared here. Separators and
// popups aren't reported themselves, but the recursion is outside the condition, so the commands
// within a popup are checked too.
void CollectTextless(const std::vector<MenuItemTemplate>& items, std::vector<uint32_t>& found)
{
    for (const auto& item : items) {
        if (!item.isSeparator && !item.isPopup && item.text.empty())
            found.push_back(item.id);
        CollectTextless(item.items, found);
    }
}

}

TEST(Strings, RunsThatCallersComputeHaveNoGaps)
{
    // Both ends belong to a run: { 47271, 47276 } checks six ids. EXPECT instead of ASSERT lets
    // one run of the test name each gap.
    struct {
        uint32_t first;
        uint32_t last;
    } runs[] = { { 36001, 36018 }, { 36002, 36018 }, { 39051, 39102 }, { 43001, 43013 }, { 44005, 44014 },
        { 47055, 47070 }, { 47271, 47276 }, { 47349, 47355 }, { 62602, 62606 } };
    for (const auto& run : runs) {
        for (uint32_t id = run.first; id <= run.last; ++id)
            EXPECT_FALSE(Library().FindString(id).empty()) << id;
    }
    EXPECT_EQ(Library().FindString(6113), "複製\n複製\n複製");
    EXPECT_EQ(Library().FindString(37002), ""); // stays empty: a header with an icon only
}

TEST(Dialogs, HaveTheControlsThatTheirClassesBind)
{
    struct {
        uint32_t dialog;
        std::vector<int> controls;
    } cases[] = {
        { 250, { 1121, 1101, 1199, 1198, 1123, 1245, 1178, 1179, 1122, 1102, 8499, 8500 } },
        { 299, { 1121, 1101, 1199, 1198, 1123, 1245, 1178, 1179, 1122, 1102 } },
        { 282, { 1285, 1121, 1140, 1245, 1264, 1151, 1170, 1204, 1223, 1141, 1175, 1120, 1178, 1197 } },
        { 372, { 1, 2, 1151, 6519, 6522, 6523, 6526, 6532, 6534, 6535, 6537, 6900 } },
        { 8436, { 58112, 58116, 8434, 8435, 8437 } },
        { 8438, { 8439, 8455, 8463, 1151 } },
    };
    for (const auto& c : cases) {
        const auto dialog = FindDialog(Library(), c.dialog);
        // ASSERT, because the loop below dereferences the dialog. The controls use EXPECT, so that
        // all the absent ones are named at once.
        ASSERT_TRUE(dialog) << c.dialog;
        for (int id : c.controls) {
            EXPECT_TRUE(std::ranges::any_of(dialog->controls, [id](auto& control) { return control.id == id; }))
                << c.dialog << ": " << id;
        }
    }
    EXPECT_GE(Library().ListIds(ResourceKind::Dialog).size(), 234u); // none lost; more come
}

// Whoever writes a dialog learns here that a text is cut off or a control stands outside.
TEST(Dialogs, ShowTheirControlsWhole)
{
    // The size in these templates isn't the one that counts, so the bounds aren't applied to them.
    // They are still looked up, and one that can't be found fails.
    const std::set<uint32_t> growAtRunTime = { 339, 390, 402, 422, 423, 8438 };
    for (uint32_t id : Library().ListIds(ResourceKind::Dialog)) {
        const auto dialog = FindDialog(Library(), id);
        ASSERT_TRUE(dialog);
        if (growAtRunTime.contains(id))
            continue;
        for (const auto& control : dialog->controls) {
            const bool isCombo = control.windowClass == "COMBOBOX";
            // The bit is WS_VISIBLE. A hidden control may lie outside the dialog, since nobody
            // sees it cut off there.
            const bool isVisible = control.style & 0x10000000;
            if (!isVisible)
                continue;
            EXPECT_LE(control.rect.x + control.rect.width, dialog->rect.width) << id << ": " << control.id;
            // The height of a combo box in a template includes its dropped list, so only 14 units
            // for the closed field are counted. At y 80 with height 100 in a dialog 100 high, 94
            // is compared and passes, where 180 would fail.
            EXPECT_LE(control.rect.y + (isCombo ? 14 : control.rect.height), dialog->rect.height)
                << id << ": " << control.id;
        }
    }
}

TEST(Menus, EveryCommandHasAText)
{
    // Only these commands may come without a text. A new one that is filled in at run time has to
    // be added here.
    const std::set<uint32_t> placeHolders = { 6910, 6911, 6912, 6913, 9980, 7004 };
    for (uint32_t id : Library().ListIds(ResourceKind::Menu)) {
        const auto menu = FindMenu(Library(), id);
        ASSERT_TRUE(menu && !menu->items.empty()) << id;
        std::vector<uint32_t> textless;
        CollectTextless(menu->items, textless);
        for (uint32_t command : textless)
            EXPECT_TRUE(placeHolders.contains(command)) << id << ": " << command;
    }
    // These checks go by position: an entry put in before the fourth or fifth item makes them fail
    // even if the submenus themselves are unchanged.
    const auto tickPane = FindMenu(Library(), 7510)->items.front();
    EXPECT_EQ(tickPane.items[3].items.size(), 52u);
    EXPECT_EQ(tickPane.items[4].items.front().id, 7591u);
    EXPECT_EQ(tickPane.items.back().id, 6198u);
}

TEST(Keys, AreVirtualKeysWithModifiers)
{
    const auto keys = FindAccelerators(Library(), 15);
    const auto save = std::ranges::find(keys, 6003u, &AcceleratorTemplate::command);
    ASSERT_NE(save, keys.end());
    EXPECT_EQ(save->key, 'S');
    // In the flags of a Windows accelerator 1 is FVIRTKEY and 8 is FCONTROL, so this is Ctrl+S by
    // key. The comparison is exact: an added Shift or Alt fails as well.
    EXPECT_EQ(save->modifiers, 1 | 8);
}

TEST(Pictures, StripsHaveTheImagesThatCallersCut)
{
    struct {
        uint32_t id;
        int width;
        int height;
        int images;
    } cases[] = { { 51, 16, 16, 4 }, { 55, 16, 16, 11 }, { 57, 16, 16, 13 }, { 64, 204, 153, 11 }, { 66, 204, 153, 8 },
        { 67, 204, 153, 3 }, { 84, 13, 13, 6 }, { 90, 16, 9, 12 }, { 93, 16, 16, 12 }, { 7625, 32, 16, 2 },
        { 9600, 16, 16, 7 }, { 25147, 16, 16, 3 }, { 25750, 11, 18, 6 }, { 26046, 64, 64, 5 } };
    for (const auto& c : cases) {
        const auto picture = FindPicture(Library(), ResourceKind::Bitmap, c.id);
        ASSERT_TRUE(picture) << c.id;
        // Only the number of images is fixed, not their layout; the size checks below follow the
        // layout that was found. Twelve images of 16 by 16 in 6 columns and 2 rows need a PNG of
        // 96 by 32.
        EXPECT_EQ(picture->columns * picture->rows, c.images) << c.id;
        EXPECT_EQ(picture->imageWidth, c.width) << c.id;
        const Size size = SizeOfPng(picture->png);
        EXPECT_EQ(size.width, c.width * picture->columns) << c.id;
        EXPECT_EQ(size.height, c.height * picture->rows) << c.id;
        // A picture without its double-size version fails here, because the empty data gives a
        // width of 0.
        EXPECT_EQ(SizeOfPng(picture->png2x).width, 2 * size.width) << c.id;
    }
    EXPECT_EQ(FindPicture(Library(), ResourceKind::Icon, 2, 32)->imageWidth, 32);

    for (uint32_t id : Library().ListIds(ResourceKind::ToolBar)) {
        const auto bar = FindToolBar(Library(), id);
        const auto commands = std::ranges::count_if(bar->commands, [](uint32_t command) { return command != 0; });
        const auto strip = FindPicture(Library(), ResourceKind::Bitmap, id);
        // Commands of 0 need no image and aren't counted. Spare images are allowed, and a bar
        // without a strip passes only if it has no commands.
        EXPECT_GE(strip ? strip->columns : 0, commands) << id;
    }
}

TEST(Media, AreWhatTheirPlayersExpect)
{
    EXPECT_TRUE(Library().FindText(ResourceKind::AniGif, 1000).starts_with("GIF89a"));
    // The sixteen animations lie three ids apart: 9512, 9515 and so on up to 9557.
    for (uint32_t kind = 0; kind < 16; ++kind)
        EXPECT_TRUE(Library().FindText(ResourceKind::RcData, 9512 + 3 * kind).starts_with("GIF89a")) << kind;
    EXPECT_TRUE(Library().FindText(ResourceKind::Wave, 825).starts_with("RIFF"));
}

TEST(Texts, ColorSetsHoldTheSameColors)
{
    pugi::xml_document document;
    ASSERT_TRUE(document.load_string(std::string(Library().FindText(ResourceKind::Xml, 141)).c_str()));
    const auto sets = document.select_nodes("/Result/Colorset");
    ASSERT_EQ(sets.size(), 6u);
    // A multiset keeps repeated ids, so a color that is entered twice in one set shows up as a
    // difference from the first set.
    auto idsOf = [](const pugi::xpath_node& set) {
        std::multiset<int> ids;
        for (auto color : set.node().children("Color"))
            ids.insert(color.attribute("ID").as_int());
        return ids;
    };
    for (const auto& set : sets) {
        EXPECT_GE(idsOf(set).size(), 260u);
        EXPECT_EQ(idsOf(set), idsOf(sets[0]));
        EXPECT_TRUE(set.node().select_node("Color[@ID='370']"));
    }
    EXPECT_EQ(document.select_nodes("/Result/SelectSymbolColor/Color").size(), 64u);

    // Loading again discards the first tree, so the nodes in sets mustn't be used from here on.
    ASSERT_TRUE(document.load_string(std::string(Library().FindText(ResourceKind::File, 146)).c_str()));
    EXPECT_EQ(document.select_nodes("/colorset/color").size(), 46u);
}

TEST(Texts, ConfigurationHasTheNineMenusAndWellFormedAddresses)
{
    pugi::xml_document document;
    const auto text = Library().FindText(ResourceKind::Xml, 140);
    ASSERT_TRUE(document.load_buffer(text.data(), text.size()));
    const char* titles[] = { "看盤(&W)", "交易帳務(&O)", "大盤(&M)", "報價(&Q)", "個股(&C)", "權證(&P)", "技術分析(&T)",
        "選股(&B)", "資訊(&N)" };
    const auto menus = document.select_nodes("/Configuration/Menus/Menu[@Set='0']");
    // ASSERT, because the loop takes its index into titles from the number of menus. Their order
    // in the document counts too.
    ASSERT_EQ(menus.size(), std::size(titles));
    for (size_t i = 0; i < menus.size(); ++i)
        EXPECT_STREQ(menus[i].node().attribute("Text").value(), titles[i]);

    std::map<std::string, std::string> pagesByCode;
    for (const auto& found : document.select_nodes("//*[@Url]")) {
        const std::string url = found.node().attribute("Url").value();
        const bool isCurrency = std::string_view(found.parent().attribute("ID").value()) == "1102";
        const bool isKnown = std::ranges::any_of(std::initializer_list<const char*> { "page://", "module://", "http://",
                                                     "http-F10://", "Action://[", "command://" },
            [&](const char* scheme) { return url.starts_with(scheme); });
        EXPECT_TRUE(isKnown || isCurrency) << url;
        EXPECT_EQ(url.find_first_of(" \n"), std::string::npos) << url;

        const std::string code = found.node().attribute("Code").value();
        const bool isMenu = std::string_view(found.node().name()) == "MenuItem";
        // True for everything but a menu item whose code was seen before. try_emplace keeps the
        // first address, so the next line compares a repeated code with it: the same page twice
        // passes, a second page fails. For other elements the map isn't touched.
        const bool isNew = !isMenu || code.empty() || pagesByCode.try_emplace(code, url).second;
        EXPECT_TRUE(isNew || pagesByCode[code] == url) << "two pages of number " << code;
    }
}
