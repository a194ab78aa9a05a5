#pragma once

#include "libs/tradegrid/QotReportCtrl.h"

#include <span>

class CZoltReportPaintManager : public CQotRepPaintMgr {
public:
    DECLARE_DYNCREATE(CZoltReportPaintManager)

    CZoltReportPaintManager();

    std::pair<COLORREF, COLORREF> SetRowColors(COLORREF even, COLORREF odd); // answers those before
    void FillRow(CDC* dc, CXTPReportRow* row, const CRect& rect) override;

private:
    std::pair<COLORREF, COLORREF> m_rowColors;
};

// The grid of the account queries: its columns fit the window, and the keys scroll it.
class CAuthMatchReportCtrl : public CQotReportCtrl {
public:
    DECLARE_DYNCREATE(CAuthMatchReportCtrl)

    static constexpr UINT WM_SCROLLED = WM_USER + 1; // posted to the parent

    using LeastWidth = std::pair<int, int>; // item index and width

    CAuthMatchReportCtrl();

    void ClearReport(); // with its columns
    // Columns as wide as their content. Those that are named give way, in this order, when that is too much.
    void FitColumnsToList(bool stretches, std::span<const LeastWidth> yielding);
    void FitColumnsToOne(bool stretches, LeastWidth yielding = { -1, 10 })
    {
        FitColumnsToList(stretches, { &yielding, 1 });
    }

    // Lets `fill` add the records and shows them, at the same place in the list. Its answer.
    bool Query(const std::function<bool()>& fill, bool clears);

    bool ChooseColumns(CPoint onScreen, const std::set<int>& fixedItems); // from a menu; false: nothing has changed
    CString GetScrollPageText(); // "2/5"

    // "name,key,1,key,0,SORTCOLUMN,-1_key,closing;" with a key for each item index.
    CString SaveColumnLayout(const CString& name, const CString& closingName, std::span<const CString> keys);
    void ApplySort(int item, int direction);

private:
    void Fit(bool stretches, std::span<const LeastWidth> yielding);
    void TellScrolled();
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    DECLARE_MESSAGE_MAP()
};

// The item index and the direction in a saved layout; (-1, 0) for none.
std::pair<int, int> ReadSortColumn(const CString& layout, std::span<const CString> keys);
// Puts one grid's layout in place of its old one, or behind the others.
CString ReplaceLayoutPart(const CString& layouts, const CString& name, const CString& closingName, const CString& part);
