/*
 * Works the settings sheet and the wizard of the option chain as a user would, and checks what
 * ends up in the settings. Both are modal, so the clicks are queued with ModalUser before the
 * dialog opens and run while it is up. The sheet edits a working copy, which the tests fill
 * beforehand and read afterwards. One sheet object serves several runs within a test, so settings
 * carry over unless they are reset.
 */
#include "libs/files/AttrSet.h"
#include "pages/pane/ModeTemplate.h"
#include "pages/pane/PaneData.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "panes/option/settings/ModePS_Option.h"
#include "panes/option/tests/OptionWorld.h"
#include "platform/testing/modal.h"

namespace {

class OptionSettingsTest : public testing::Test {
protected:
    // These are control ids. Those without a number follow the one before: Calls is 1181 and Puts
    // 1182.
    enum {
        ByStrike = 1179,
        Both = 1180,
        Calls,
        Puts,
        Descending = 1184,
        Months = 1186,
        Spreads = 1187,
        Detail = 1198,
        Arbitrage = 1199,
        Rotation = 1202,
    };

    // Fails a test that ends with a queued dialog step that never ran.
    ~OptionSettingsTest() override { EXPECT_TRUE(dialogs.IsDone()); }

    // DoModal returns only when the sheet closes, so the work is queued first and has to end by
    // closing it, for instance with OK.
    INT_PTR Run(std::function<void()> work)
    {
        dialogs.OnNext([work](CWnd&) { work(); });
        return sheet.DoModal();
    }
    // Looks on the active page first and then on the window itself, where OK and the wizard's
    // buttons are. The id must exist in one of them.
    static CWnd& Control(CWnd& parent, int id)
    {
        auto* control = dynamic_cast<CPropertySheet&>(parent).GetActivePage()->GetDlgItem(id);
        return control ? *control : *parent.GetDlgItem(id);
    }
    void Click(CWnd& parent, std::initializer_list<int> ids)
    {
        // Each control is looked up just before its click, because the click before may have
        // turned the page.
        for (auto id : ids)
            world.user.Click(Control(parent, id), CPoint(6, 6));
    }
    void Click(std::initializer_list<int> ids) { Click(sheet, ids); }
    void Choose(CWnd& parent, int id, const char* text)
    {
        // SelectString accepts an entry that begins with the text and sends no notification, so
        // the parent is told by hand. Without that the page wouldn't notice the choice.
        auto& box = dynamic_cast<CComboBox&>(Control(parent, id));
        ASSERT_NE(box.SelectString(-1, text), CB_ERR) << text;
        box.GetParent()->SendMessage(
            WM_COMMAND, MAKEWPARAM(id, CBN_SELCHANGE), reinterpret_cast<LPARAM>(box.GetSafeHwnd()));
    }

    OptionWorld world;
    ModalUser dialogs;
    CModePS_Option sheet { nullptr };
    // Refers into the sheet, so it has to stay declared after it.
    COptionModeData& settings = sheet.GetWorkingCopy();
};

}

TEST_F(OptionSettingsTest, EachChoiceChangesItsOwnSetting)
{
    using Reader = std::function<int(COptionModeData&)>;
    // std::function calls a pointer to a data member just like one to a method, so fields and
    // getters fit in the same table.
    const std::pair<int, Reader> choices[] = { { Calls, &COptionModeData::ShowType },
        { ByStrike, &COptionModeData::GetType }, { Descending, &COptionModeData::PriceSortType },
        { Months, &COptionModeData::FieldType }, { Detail, &COptionModeData::ShowQuote },
        { Arbitrage, &COptionModeData::ShowArbitrage }, { Rotation, &COptionModeData::GetCycleMode } };
    for (auto& choice : choices) {
        settings = {};
        COptionModeData before(settings);
        ASSERT_EQ(Run([&] { Click({ choice.first, IDOK }); }), IDOK);
        // Compares the settings in both directions: the one clicked must have changed and the
        // other six must not.
        for (auto& [id, read] : choices)
            EXPECT_EQ(read(settings) != read(before), id == choice.first) << id << " after " << choice.first;
    }
}

TEST_F(OptionSettingsTest, OffersOnlyWhatTheLayoutHas)
{
    Run([&] {
        auto areEnabled = [&](std::initializer_list<int> ids) {
            return std::ranges::all_of(ids, [&](int id) { return Control(sheet, id).IsWindowEnabled(); });
        };
        Click({ Spreads });
        // Asked one at a time, since areEnabled for the whole list would be false as soon as a
        // single control is disabled.
        for (auto id : { ByStrike, Descending, Months, Detail, Arbitrage })
            EXPECT_FALSE(areEnabled({ id })) << id;
        Click({ Puts });
        EXPECT_TRUE(areEnabled({ ByStrike, Descending, Months, Detail }));
        // The computed columns need a call and a put, so one side alone doesn't offer them.
        EXPECT_FALSE(areEnabled({ Arbitrage }));
        Click({ Both, IDOK });
    });
    EXPECT_EQ(settings.ShowType, COptionModeData::LayoutBoth);
}

TEST_F(OptionSettingsTest, ChoosesAProductWithItsPlace)
{
    constexpr int Item = 1275;
    Run([&] {
        Choose(sheet, Item, "電子選擇權");
        Click({ IDOK });
    });
    CString product;
    settings.GetActiveSymbol(product);
    EXPECT_EQ(product.Left(3), "TEO");
    auto place = CatalogPlace::Parse(settings.GetSymbolGroupInfo());
    ASSERT_TRUE(place);
    // The symbol and its place in the catalog are stored separately and must name the same
    // product.
    EXPECT_EQ(place->item, product);
}

TEST_F(OptionSettingsTest, AProductThatIsNotOfferedStaysUntilAnotherIsChosen)
{
    constexpr int Item = 1275;
    XmlDocument document;
    document.LoadText("<Mode SymbolID='GONE.TF' SymbolGroupInfo='TF,x,GONE.TF'/>");
    auto stored = CXmlAttrSet::Create(document, FALSE);
    ASSERT_TRUE(settings.Load(stored.get(), 116));
    CString product;
    // The first round changes only an unrelated setting and must keep GONE.TF; the second, which
    // starts from the result of the first, chooses a product and must replace it.
    for (auto* item : { "", "電子選擇權" }) {
        Run([&] {
            if (*item)
                Choose(sheet, Item, item);
            Click({ Months, IDOK });
        });
        settings.GetActiveSymbol(product);
        EXPECT_EQ(product == "GONE.TF", !*item) << product;
    }
}

TEST_F(OptionSettingsTest, OrdersColumnsAndWantsOne)
{
    enum { Add = 1101, Remove, Up, Down, Offered = 1225, Chosen };
    settings.SetTitleIDs({ 49, 50 });
    settings.SetCallGridColWidths({ 70, 80 });
    auto result = Run([&] {
        sheet.SetActivePage(1);
        auto& chosen = dynamic_cast<CListBox&>(Control(sheet, Chosen));
        EXPECT_FALSE(Control(sheet, Remove).IsWindowEnabled()); // the blank row is selected
        chosen.SetCurSel(0);
        chosen.GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(Chosen, LBN_SELCHANGE));
        // After the first removal the next column is selected, so two clicks empty the list.
        Click({ Remove, Remove });
        EXPECT_TRUE(sheet.SetActivePage(0)); // only OK asks for one, and shows where
        // The answer is queued before the click because the message box blocks until it is closed.
        dialogs.AnswerNext(IDOK);
        Click({ IDOK });
        ASSERT_EQ(sheet.GetActiveIndex(), 1);
        Click({ Add, Add, Add }); // bid, ask, price above the blank row
        chosen.SetCurSel(2);
        chosen.GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(Chosen, LBN_SELCHANGE));
        EXPECT_FALSE(Control(sheet, Down).IsWindowEnabled());
        // Adding gives 49, 50, 48. Column 48, at index 2, is the last above the blank row, so it
        // can't go down; moving it up gives 49, 48, 50.
        Click({ Up, IDOK });
    });
    EXPECT_EQ(result, IDOK);
    EXPECT_EQ(settings.GetTitleIDs(), (std::vector<UINT> { 49, 48, 50 }));
    // Widths belong to columns by position, so 70 and 80 no longer apply once the columns have
    // changed.
    EXPECT_TRUE(settings.GetCallGridColWidths().empty());
}

TEST_F(OptionSettingsTest, TheWizardMakesAChain)
{
    constexpr int Item = 1275;
    CWizardPropertySheet wizard(nullptr);
    wizard.StartWith(ModeOption);
    dialogs.OnNext([&](CWnd&) {
        Choose(wizard, Item, "金融選擇權");
        // The ids of the layout and of the buttons are looked up on whichever page is active by
        // then; the third page is left as it opened, hence the default columns below.
        Click(wizard, { ID_WIZNEXT, Spreads, ID_WIZNEXT, ID_WIZFINISH });
    });
    ASSERT_TRUE(wizard.Run());
    CPaneData record;
    wizard.ApplyTo(record);
    auto& made = dynamic_cast<COptionModeData&>(*record.GetModeData(ModeOption));
    CString product;
    made.GetActiveSymbol(product);
    EXPECT_EQ(product.Left(3), "TFO");
    EXPECT_EQ(made.ShowType, COptionModeData::LayoutSpreads);
    EXPECT_EQ(made.GetTitleIDs(), COptionModeData().GetTitleIDs());
}
