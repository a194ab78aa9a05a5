/*
 * Shows the Greeks and theoretical values of one call and one put in a child window, beside a
 * column of labels. Messages choose the contracts: SetContract gets a key from the pool,
 * ReadValues turns its data into texts, and Draw paints these texts without reading the keys.
 * Notifications reread a side. A side has a key only while the window is active; its symbol is
 * kept meanwhile, so that Activate can get the key again.
 */
#include "panes/option/grids/OptCallPutContractWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "panes/option/OptionPane.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "ui/quote/QuoteDataItem.h"
#include "ui/quote/QuoteFields.h"
#include "util/ColorSet.h"

BEGIN_MESSAGE_MAP(COptCallPutContractWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_OPTION_SETCALL, OnSetCall)
ON_MESSAGE(WM_OPTION_SETPUT, OnSetPut)
ON_MESSAGE(WM_RW_NOTIFY, OnRwNotify)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
END_MESSAGE_MAP()

namespace {

struct OptionValue {
    int field;
    UINT label;
    const char* format = nullptr; // null: as everywhere
};

// Labels and values are both built by walking this table, so its order is that of the rows, and a
// new entry adds a row on its own.
constexpr OptionValue ContractValues[] = { { market::FieldDelta, 39267, "%.2f" }, { market::FieldGamma, 39268, "%.4f" },
    { market::FieldTheta, 39269, "%.2f" }, { market::FieldVega, 39270, "%.2f" }, { market::FieldRho, 39274, "%.2f" },
    { market::FieldImpliedVolatility, 39272 }, { market::FieldTheoryPrice, 39273 },
    { market::FieldTheoryDifference, 39280 }, { market::FieldIntrinsicValue, 43344 },
    { market::FieldTimeValue, 39278 } };

}

bool COptDataTable::LayoutNatural(const CRect& rect)
{
    constexpr int FewestIdeographs = 3;
    if (m_columns < 2 || GetTotalWidth() <= 0 || rect.IsRectEmpty())
        return false;
    // The labels are in the middle when both sides are shown and on the left beside a single one,
    // as Draw arranges them.
    int labels = m_columns == 3 ? 1 : 0;
    auto natural = m_naturalWidths[labels];
    // Only the labels give way when room is short, down to three wide characters or their natural
    // width if that is less. With a total of 200 in 170 pixels, labels of 60 and wide characters
    // of 14, 30 pixels are missing; the labels get 42 and two value columns 64 each. With room to
    // spare, the labels keep their width and the values share the rest.
    auto missing = std::max(GetTotalWidth() - rect.Width(), 0);
    auto labelWidth = std::max(natural - missing, std::min(natural, FewestIdeographs * m_wideWidth));
    auto valueWidth = std::max((rect.Width() - labelWidth) / (m_columns - 1), 0);
    for (int column = 0, left = rect.left; column < m_columns; ++column) {
        auto width = column == labels ? labelWidth : valueWidth;
        m_columnRects.emplace_back(CPoint(left, rect.top), CSize(width, m_rowHeight));
        left += width;
    }
    return true;
}

COptCallPutContractWnd::~COptCallPutContractWnd()
{
    // Destroyed while the object is still of this class, so that OnDestroy runs and takes the
    // window off the hub's list. By the time of the base destructor, its handlers would no longer
    // be reached.
    if (GetSafeHwnd())
        DestroyWindow();
}

BOOL COptCallPutContractWnd::Create(CWnd* pane, UINT id)
{
    return CWnd::Create(nullptr, "", WS_CHILD | WS_CLIPSIBLINGS, CRect(), pane, id);
}

int COptCallPutContractWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    // Gives each side one text per row from the start, so the cells match the table's size before
    // a contract is chosen.
    ReadAll();
    return 0;
}

void COptCallPutContractWnd::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    CWnd::OnDestroy();
}

void COptCallPutContractWnd::SetFonts(CFontRef* labels, CFontRef* values)
{
    m_labelFont = labels;
    // Without a font of their own the values use that of the labels, which is why Draw checks only
    // the label font.
    m_valueFont = values ? values : labels;
    Invalidate(FALSE);
}

// ---- The contracts

bool COptCallPutContractWnd::SetContract(Side& side, const char* symbol)
{
    CString chosen(symbol);
    // An unchanged symbol is skipped only if it has a key; one that got none is tried again. The
    // result is true only when a new key was obtained, so choosing the same contract twice returns
    // false the second time.
    if (side.key && chosen.CompareNoCase(side.symbol) == 0)
        return false;
    if (side.key)
        m_pool.DelPoolStockKey(side.key);
    // The symbol is stored even if there is no key, because Activate needs it later. The pool is
    // asked for a key only after the symbol was added.
    side = { chosen, m_isActive && m_pool.AddPoolStockKey(chosen) ? m_pool.GetPoolStockKey(chosen) : nullptr, {} };
    if (side.key)
        side.key->UpdateQuote();
    ReadValues(side);
    Invalidate(FALSE);
    return side.key != nullptr;
}

void COptCallPutContractWnd::ReadValues(Side& side)
{
    side.values.clear();
    for (auto& value : ContractValues) {
        CQuoteDataItem item;
        FormatQuoteField(side.key, side.key ? side.key->next.get() : nullptr, value.field, item);
        if (item.text.IsEmpty())
            item.text = "--";
        // Rounds the text that was already formatted: "0.4567" with "%.2f" becomes "0.46". The
        // dashes are left alone, as atof would turn them into 0.00.
        if (value.format && item.text != "--")
            item.text = FormatText(value.format, std::atof(item.text));
        side.values.push_back(item.text);
    }
}

void COptCallPutContractWnd::ReadAll()
{
    for (auto* side : { &m_call, &m_put })
        ReadValues(*side);
    Invalidate(FALSE);
}

void COptCallPutContractWnd::Activate(bool isShown)
{
    // The new state is stored before the loop, since SetContract reads it to decide whether to get
    // a key.
    if (std::exchange(m_isActive, isShown) == isShown)
        return;
    for (auto* side : { &m_call, &m_put }) {
        // The key is dropped first, so that SetContract neither takes the symbol for unchanged nor
        // returns the old key to the pool. On hiding, both keys are null before the pool is
        // cleared, so neither points to a released one.
        auto symbol = side->symbol;
        side->key = nullptr;
        if (!isShown)
            continue;
        SetContract(*side, symbol);
    }
    if (!isShown)
        m_pool.ClearPoolStockKey();
}

// The symbol arrives as a pointer and is copied in SetContract, so the text has to live until the
// message has been handled.
LRESULT COptCallPutContractWnd::OnSetCall(WPARAM symbol, LPARAM)
{
    return SetContract(m_call, reinterpret_cast<const char*>(symbol));
}

LRESULT COptCallPutContractWnd::OnSetPut(WPARAM symbol, LPARAM)
{
    return SetContract(m_put, reinterpret_cast<const char*>(symbol));
}

LRESULT COptCallPutContractWnd::OnRwNotify(WPARAM kind, LPARAM payload)
{
    auto notify = DataNotify::FromMessage(kind, payload);
    auto table = notify.GetInfoTable();
    // These parameters enter the values of both sides, so both are read again whatever contract
    // the message is about.
    if (table == market::InfoOptionParameters || table == market::InfoWarrantParameters)
        ReadAll();
    for (auto* side : { &m_call, &m_put }) {
        if (!side->key || !side->key->OnRwSDataNotify(notify))
            continue;
        // The old texts are copied before ReadValues replaces them; a quote that leaves all of
        // them the same causes no repaint.
        if (auto before = side->values; ReadValues(*side), side->values != before)
            Invalidate(FALSE);
    }
    return 0;
}

LRESULT COptCallPutContractWnd::OnReload(WPARAM, LPARAM)
{
    constexpr int Quote = 1;
    for (auto* side : { &m_call, &m_put }) {
        if (side->key) {
            side->key->UpdateData(Quote);
            side->key->UpdateQuote();
        }
    }
    // Repaints in any case, unlike a notification.
    ReadAll();
    return 0;
}

// ---- Painting

LRESULT COptCallPutContractWnd::OnColorsChanged(WPARAM, LPARAM)
{
    Invalidate(FALSE);
    return 0;
}

void COptCallPutContractWnd::OnPaint()
{
    CPaintDC dc(this);
    Draw(&dc);
}

void COptCallPutContractWnd::Draw(CDC* dc)
{
    auto* colors = GetColorSetOf(this);
    CRect client;
    GetClientRect(client);
    if (!colors || !m_labelFont)
        return;
    dc->FillSolidRect(client, colors->GetColor(ColorPaneBack));

    std::vector<CString> labels;
    for (auto& value : ContractValues)
        labels.push_back(GetString(value.label));
    std::vector<std::pair<const std::vector<CString>*, CFontRef*>> columns { { &labels, m_labelFont } };
    // Both sides give call, labels, put; a single side gives the labels and then its values.
    // LayoutNatural depends on this order to find the label column.
    if (m_layout != COptionModeData::LayoutPuts)
        columns.insert(m_layout == COptionModeData::LayoutCalls ? columns.end() : columns.begin(),
            { &m_call.values, m_valueFont });
    if (m_layout != COptionModeData::LayoutCalls)
        columns.emplace_back(&m_put.values, m_valueFont);

    // The texts go in column after column: with ten rows and both sides shown, 0 to 9 are the
    // call's, 10 to 19 the labels and 20 to 29 the put's. Fonts and colours have one entry per
    // column.
    std::vector<CString> texts;
    std::vector<CFont*> fonts;
    for (auto& [column, font] : columns) {
        texts.insert(texts.end(), column->begin(), column->end());
        fonts.push_back(font->GetFont());
    }
    m_table.SetFonts(m_labelFont->GetFont(), m_valueFont->GetFont());
    m_table.SetSize(static_cast<int>(std::size(ContractValues)), static_cast<int>(columns.size()));
    m_table.SetCellFonts(std::move(fonts), true);
    m_table.SetCellColors(std::vector<COLORREF>(columns.size(), colors->GetColor(ColorPlain)), true);
    m_table.SetCellTexts(std::move(texts));
    m_table.Draw(dc, client);
}
