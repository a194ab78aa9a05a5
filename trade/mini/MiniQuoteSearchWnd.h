#pragma once

#include "libs/controls/ToolTip.h"

class ITickHost;

// One line with the name of its parent's symbol and values of its last trade, as far as they fit. The parent is an
// ITickHost; it repaints the line after every change.
class CMiniQuoteSearchWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CMiniQuoteSearchWnd)

    ~CMiniQuoteSearchWnd() override { DestroyWindow(); }

    // Of name, price, change, its percentage and volume; they stand in this order.
    void SetFieldIds(std::vector<int> fields) { m_fields = std::move(fields); }
    int GetWantedHeight() const;

private:
    ITickHost* GetHost() const;
    bool Has(int field) const { return std::ranges::count(m_fields, field) != 0; }
    void Draw(CDC& dc, CRect area);
    int DrawName(CDC& dc, CRect place); // its right end
    void ShowBadgeTip(const CRect& badge, const CString& text);

    int OnCreate(const CREATESTRUCT* create);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    DECLARE_MESSAGE_MAP()

    std::vector<int> m_fields;
    CQOToolTip m_toolTip;
    CRect m_badge;
    CString m_badgeText;
};
