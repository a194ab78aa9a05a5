/*
 * Checks the editable cells of an order row by driving them with a simulated mouse and keyboard.
 * The fixture builds a grid with one row of four cells, in the order side, kind, price and
 * quantity, and shows it in a host window. A test clicks on a part of a cell, then reads the value
 * from the cell itself and the number of change notices from the host.
 */
#include "libs/tradegrid/EditCells.h"

#include "libs/orders/tests/Desk.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "platform/win/hand.h"

namespace {

using Spin = CQotRecItemComboSpin;

class Host : public CWnd {
public:
    int changes = 0;

    BOOL OnNotify(WPARAM, LPARAM lParam, LRESULT*) override
    {
        auto code = reinterpret_cast<NMHDR*>(lParam)->code;
        // A true comparison adds 1, so other notices leave the count alone.
        changes += code == QOT_NM_REPORT_CHOICE || code == XTP_NM_REPORT_VALUECHANGED;
        return TRUE;
    }
};

struct EditCells : testing::Test, TestQuotes {
    EditCells()
    {
        host.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 600, 100), nullptr, 0);
        host.SetActiveWindow();
        grid.Create(&host, CQotReportCtrl::UsualId, { 0, 0, 600, 100 });
        std::vector<ZoltFieldReport> table;
        for (int item = 0; item < 4; ++item)
            table.push_back({ .ColumnClass = RUNTIME_CLASS(CQotReportCol), .ItemIndex = item, .Editable = true });
        CCustomReportHeader::InitHeader(&grid, table);
        grid.AllowEdit(TRUE);
        auto* record = new CStockTradeRec;
        record->SetOrder(std::make_unique<COrder>(TestDealing::MakeOrder("2330.TW")));
        for (auto* cell : std::initializer_list<CXTPReportRecordItem*> { side, kind, price, quantity })
            record->AddItem(cell);
        grid.AddRecord2(record);
        grid.Populate();
        grid.AdjustColWidth();
        app.Pump();
    }
    ~EditCells() override { GetTradeHub()->Fini(); }

    CRect Cell(int item) { return grid.GetRows()->GetAt(0)->GetItemRect(grid.GetColumns()->Find(item)); }
    void Click(int item, int part) { user.Click(grid, Spin::GetPartRect(Cell(item), part).CenterPoint()); }
    // Clicks, and takes the first item of the menu that drops.
    void PickFirst(int item)
    {
        // A timer procedure can capture nothing, so the user is passed through a static pointer,
        // set anew on each call. The keys come from a timer because the menu's loop holds up the
        // SendMessage below until an item is taken.
        static TestUser* picker;
        picker = &user;
        ::SetTimer(nullptr, 0, 10, [](HWND, UINT, UINT_PTR id, DWORD) {
            ::KillTimer(nullptr, id);
            picker->Key(VK_HOME);
            picker->Key(VK_RETURN);
        });
        auto at = Spin::GetPartRect(Cell(item), Spin::Picker).CenterPoint();
        NoteLook();
        for (UINT message : { WM_LBUTTONDOWN, WM_LBUTTONUP }) // no timer runs before the menu's loop
            grid.SendMessage(message, 0, MAKELPARAM(at.x, at.y));
    }

    TestUser user { app };
    Host host;
    CQotReportCtrl grid;
    // The row gets these cells in the constructor; the pointers are kept to read the values after
    // input.
    CQotRecItemRadio* side = new CQotRecItemRadio(GX_BS_BUY);
    CQotRecItemCombo* kind = new CQotRecItemCombo(GX_OT_MARGIN, { { GX_OT_CASH, "現股" }, { GX_OT_MARGIN, "融資" } });
    Spin* price = new Spin(1000, Spin::Price);
    Spin* quantity = new Spin(2, Spin::Volume);
};

}

TEST_F(EditCells, StepByTheRulesOfTheirOrderAndRefuseWhatIsNoQuantity)
{
    // The step down from 1000 is already the finer one, so it gives 999 and not 995.
    Click(2, Spin::Down);
    EXPECT_EQ(price->GetValue(), 999); // the tick is 5 from 1000 on
    quantity->SetMost(2);
    Click(3, Spin::Up);
    EXPECT_EQ(quantity->GetValue(), 2);
    user.Click(grid, Cell(0).BottomRight() - CSize(8, 8));
    EXPECT_EQ(side->GetValue(), GX_BS_SELL);
    EXPECT_EQ(host.changes, 3);
    KeepPicture(host, "cells");

    user.Click(grid, Cell(3).CenterPoint() - CSize(8, 0));
    // A fraction and a number above the most of 2 are refused, so each pass begins with 2 still
    // there; the 1 is taken.
    for (auto* typed : { "1.5", "3", "1" }) {
        EXPECT_EQ(quantity->GetValue(), 2);
        user.Key('A', { VK_CONTROL });
        user.Type(typed);
        user.Key(VK_RETURN);
    }
    EXPECT_EQ(quantity->GetValue(), 1);
}

TEST_F(EditCells, PickersOfferChoicesAndPriceTypes)
{
    PickFirst(1);
    EXPECT_EQ(kind->GetValue(), GX_OT_CASH);
    // With one type on offer, the first item is the market price, and its name replaces the number
    // in the cell.
    price->SetPriceTypes({ GX_PT_MARKET });
    PickFirst(2);
    EXPECT_EQ(price->GetCaption(), "市價");
    EXPECT_EQ(host.changes, 2);
}
