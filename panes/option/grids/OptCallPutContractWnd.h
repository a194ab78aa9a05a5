#pragma once

#include "libs/quotes/StockKeyPool.h"
#include "panes/option/OptionModeData.h"
#include "ui/DataTable.h"

// The labels keep their width, and the values share the rest.
class COptDataTable : public CDataTable {
protected:
    bool LayoutNatural(const CRect& rect) override;
};

// The option values of one call and one put, with their names between them. Beside a single contract there are only its
// own.
class COptCallPutContractWnd : public CWnd {
public:
    explicit COptCallPutContractWnd(int layout) // a COptionModeData::ShowType
        : m_layout(layout)
    {
    }
    ~COptCallPutContractWnd() override;

    BOOL Create(CWnd* pane, UINT id);
    void SetFonts(CFontRef* labels, CFontRef* values);
    void Activate(bool isShown); // hidden it holds no data
    void Draw(CDC* dc);

private:
    struct Side {
        CString symbol;
        CStockKey* key = nullptr;
        std::vector<CString> values;
    };

    bool SetContract(Side& side, const char* symbol);
    void ReadValues(Side& side);
    void ReadAll();

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnPaint();
    void OnSize(UINT, int, int) { Invalidate(FALSE); }
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    LRESULT OnSetCall(WPARAM symbol, LPARAM);
    LRESULT OnSetPut(WPARAM symbol, LPARAM);
    LRESULT OnRwNotify(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnReload(WPARAM, LPARAM);

    int m_layout;
    bool m_isActive = true;
    CStockkeyPoolMgr m_pool;
    Side m_call, m_put;
    CFontRef* m_labelFont = nullptr;
    CFontRef* m_valueFont = nullptr;
    COptDataTable m_table;

    DECLARE_MESSAGE_MAP()
};
