/*
 * Gives the tests a parent window, a grid in it and a simulated user. The helpers fill the grid,
 * read its rows as one text and click on cells, while the host writes down the notifications it
 * gets and passes them to a handler that a test may set. Rows appear only after Populate, so tests
 * call it between adding records and looking.
 */
#pragma once

#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/toolkit/report/ReportControl.h"

#include <gtest/gtest.h>

// Writes down what a grid tells its parent: "code:item text".
class GridHost : public CWnd {
public:
    // Reading empties the log, so a check sees only what came since the one before.
    CString Take() { return std::exchange(m_log, CString()); }

    std::function<void(UINT code, XTP_NM_REPORTRECORDITEM& notification)> onNotify;

protected:
    BOOL OnNotify(WPARAM, LPARAM lParam, LRESULT*) override
    {
        auto* header = reinterpret_cast<NMHDR*>(lParam);
        // Controls with another number than 7 leave no trace in the log and don't reach onNotify.
        if (header->code == XTP_NM_REPORT_GETITEMMETRICS || header->idFrom != 7)
            return FALSE;
        auto& notification = *reinterpret_cast<XTP_NM_REPORTRECORDITEM*>(lParam);
        // A click on Beta reads "-2:Beta"; without an item the code stands alone.
        m_log += (m_log.IsEmpty() ? "" : " ") + CString(FormatText("%d", static_cast<int>(header->code)));
        if (notification.item)
            m_log += ":" + notification.item->GetCaption(notification.column);
        // Comes after logging, because the handler may delete the item or the grid.
        if (onNotify)
            onNotify(header->code, notification);
        return TRUE;
    }

private:
    CString m_log;
};

class GridTest : public testing::Test {
protected:
    GridTest()
    {
        host.CreateEx(
            0, AfxRegisterWndClass(0), "Grid", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 100, 420, 300, nullptr, nullptr);
        grid.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(0, 0, 400, 200), &host, 7);
        app.Pump();
    }
    // The child window goes with its parent here, while the grid object still exists.
    ~GridTest() override { host.DestroyWindow(); }

    // Name and price.
    void AddColumns()
    {
        grid.AddColumn(new CXTPReportColumn(0, "名稱", 120));
        grid.AddColumn(new CXTPReportColumn(1, "價格", 100))->SetAlignment(DT_RIGHT);
    }
    CXTPReportRecord* AddStock(const char* name, double price)
    {
        auto* record = grid.AddRecord(new CXTPReportRecord);
        record->AddItem(new CXTPReportRecordItemText(name));
        record->AddItem(new CXTPReportRecordItemNumber(price, "%.2f"));
        return record;
    }
    // First cells, top to bottom.
    CString Names()
    {
        CString names;
        for (int i = 0; i < grid.GetRows()->GetCount(); ++i) {
            auto* row = grid.GetRows()->GetAt(i);
            // Reads like "[HK] B -", where the dash is a row whose record has been removed.
            names += (i ? " " : "")
                + (row->IsGroupRow()       ? "[" + static_cast<CXTPReportGroupRow*>(row)->GetCaption() + "]"
                        : row->GetRecord() ? row->GetRecord()->GetItem(0)->GetCaption()
                                           : CString("-"));
        }
        return names;
    }
    CPoint CellAt(int row, int column)
    {
        return grid.GetRows()->GetAt(row)->GetItemRect(grid.GetColumns()->GetAt(column)).CenterPoint();
    }
    void Click(int row, int column) { user.Click(grid, CellAt(row, column)); }

    // Members go in reverse order, so the grid and the host are gone before the user and the app.
    TestApp app;
    TestUser user { app };
    GridHost host;
    CXTPReportControl grid;
};
