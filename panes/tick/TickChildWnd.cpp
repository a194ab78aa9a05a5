#include "panes/tick/TickChildWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/market/DataSets.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "pages/pane/PaneWnd.h"
#include "panes/tick/TickModeData.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "ui/HyperlinkStatic.h"
#include "util/ColorSet.h"
#include "util/Values.h"

IMPLEMENT_DYNCREATE(CTickChildWnd, CToolPaneBase)
IMPLEMENT_DYNCREATE(CTickNoToolChildWnd, CTickChildWnd)

using enum market::SymbolType;
using enum market::ExchangeId;

namespace {

constexpr UINT LinkId = 1139;
constexpr UINT CompanionTextId = 64637;
constexpr int ColorChartBorder = 70, ColorCompanionLink = 550;
constexpr int DepthAttribute = 8, NoDerivedRowAttribute = 7, ShortContractAttribute = 15;
constexpr UINT Centered = DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX;

ICompanionBridge* GetCompanion()
{
    return GetFrameMgr() ? GetFrameMgr()->GetCompanionBridge() : nullptr;
}

void DrawCentered(CDC* dc, const CTickChildWnd& child, const CString& text, CRect box, int color)
{
    auto* font = child.GetFontRef(FontText);
    CContextObjHandler<CFont> selected(dc, font ? font->GetFont() : nullptr);
    CColorText textColor(dc, child.GetColor(color));
    CColorBk backColor(dc, child.GetColor(ColorPaneBack));
    dc->DrawText(text, &box, Centered);
}

// The quote panel of a stock, with its depth.
int StockPanelHeight(const CStockKey& key, int line, int digitLine)
{
    int levels = market::DepthLevels;
    key.GetExtAttrIntField(DepthAttribute, "V1", levels);
    levels = std::min(levels, market::DepthLevels);
    int rows = (key.GetSymbolType() == TypeStock || levels > 1 ? 9 : 8) + (key.GetExchID() == ExchangeHongKong ? 2 : 1);
    if (levels <= 0)
        return line * (levels == 0 ? rows - 1 : rows);
    if (levels == 1)
        return line * (rows + (key.IsMyID("TPFI.TW") ? 0 : 1));
    return digitLine * levels + line * (rows + (GetSymbolAttrV1(NoDerivedRowAttribute, &key) == 1 ? 0 : 1));
}

}

BEGIN_MESSAGE_MAP(CTickChildWnd, CToolPaneBase)
ON_WM_CREATE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_SETCURSOR()
ON_WM_SYSCOLORCHANGE()
ON_MESSAGE(WM_HYPERLINK_CLICKED, OnLinkClicked)
END_MESSAGE_MAP()

CTickChildWnd::CTickChildWnd() = default;
CTickChildWnd::~CTickChildWnd() = default;

// ---- Driven by the host -------------------------------------------------------------------------------------------

bool CTickChildWnd::CreateChild(CWnd* parent, int index)
{
    return GetSafeHwnd() || Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), parent, static_cast<UINT>(index + 1));
}

void CTickChildWnd::ShowChild(bool isShown)
{
    if (!GetSafeHwnd())
        return;
    m_isChildShown = isShown;
    ShowWindow(isShown ? SW_SHOW : SW_HIDE);
    OnShowChild(isShown);
    if (!isShown)
        m_subscriber.reset();
}

void CTickChildWnd::ActivateChild(bool isActive)
{
    m_isChildShown = isActive;
    OnPaneActivate(isActive);
    if (!isActive)
        m_subscriber.reset();
}

void CTickChildWnd::ChangeSymbol()
{
    auto previous = std::move(m_subscriber); // keeps the records, should the symbol be the same
    OnSymbolChange();
}

void CTickChildWnd::OnShowChild(bool isShown)
{
    if (isShown)
        Repaint();
}

void CTickChildWnd::OnRwDataNotify(const DataNotify&, bool isForPaneSymbol)
{
    if (isForPaneSymbol)
        Repaint();
}

void CTickChildWnd::OnReload()
{
    Repaint();
    if (GetSafeHwnd())
        UpdateWindow();
}

// ---- Surroundings -------------------------------------------------------------------------------------------------

CWnd* CTickChildWnd::GetParentPane() const
{
    return GetSafeHwnd() ? GetParent() : m_pOwnerPane;
}

CWnd* CTickChildWnd::GetTickPane() const
{
    auto* window = GetParentPane();
    while (window && !dynamic_cast<ITickHost*>(window)) {
        auto* container = dynamic_cast<CTickChildWnd*>(window);
        window = container ? container->GetParentPane() : window->GetSafeHwnd() ? window->GetParent() : nullptr;
    }
    return window;
}

bool CTickChildWnd::IsPaneInitialized() const
{
    auto* host = GetTickHost();
    return host && host->IsHostReady();
}

CTickModeData* CTickChildWnd::GetModeData() const
{
    auto* host = GetTickHost();
    return host ? host->GetTickModeData() : nullptr;
}

CStockKey* CTickChildWnd::GetStockKey() const
{
    auto* host = GetTickHost();
    return host ? host->GetStockKey() : nullptr;
}

CColorSet* CTickChildWnd::GetColorSet() const
{
    if (m_pColorSet)
        return m_pColorSet;
    auto* colors = GetColorSetOf(this);
    return colors ? colors : GetColorSetOf(GetParentPane());
}

COLORREF CTickChildWnd::GetColor(int id) const
{
    auto* colors = GetColorSet();
    return colors ? colors->GetColor(id) : 0;
}

CFontRef* CTickChildWnd::GetFontRef(int kind, bool isSmaller) const
{
    auto* settings = GetModeData();
    if (!settings)
        return nullptr;
    return isSmaller ? settings->GetSmallerFontRef(kind) : settings->GetFontRef(kind);
}

CDC* CTickChildWnd::GetMemDC(int width, int height) const
{
    return CPaneWnd::GetMemDC(width, height);
}

void CTickChildWnd::NotifyPageChanged(int level)
{
    if (auto* host = GetTickHost())
        host->NotifyPageChanged(level);
}

bool CTickChildWnd::IsChildTypeAvailable() const
{
    auto* host = GetTickHost();
    return host && host->GetTickModeData() && host->IsChildTypeAvailable();
}

bool CTickChildWnd::IsEntitlementLimited() const
{
    auto* key = GetStockKey();
    if (!key)
        return false;
    int entitlement = key->GetField(market::FieldEntitlement);
    return CExchAuthUtil::IsEOD(key->GetExchID(), entitlement)
        || CExchAuthUtil::IsTWClose(key->GetExchID(), entitlement);
}

int CTickChildWnd::Subscribe(int set)
{
    auto* key = GetStockKey();
    if (!key)
        return 0;
    if (!m_subscriber || m_subscriber->GetSymbolNo() != key->GetSymbolNo()) {
        CString id;
        key->GetID(id);
        m_subscriber = std::make_unique<CStockKey>();
        m_subscriber->Setup(id);
    }
    return m_subscriber->UpdateTick(set);
}

void CTickChildWnd::Unsubscribe(int set)
{
    if (m_subscriber)
        m_subscriber->RemoveTickID(set);
}

void CTickChildWnd::Repaint(const RECT* area)
{
    if (auto* host = GetTickHost(); GetSafeHwnd() && !(host && host->PutOffRepaint()))
        InvalidateRect(area, FALSE);
}

// ---- Measuring and drawing ----------------------------------------------------------------------------------------

int CTickChildWnd::GetFontHeight(CDC* dc, int kind, bool isSmaller, bool plusOne) const
{
    auto* font = GetFontRef(kind, isSmaller);
    return font ? font->CalcTextSizeCached(dc, kind == FontText ? "國" : "0").cy + plusOne : -1;
}

int CTickChildWnd::GetTextWidth(CDC* dc, int kind, const CString& text, bool isSmaller) const
{
    auto* font = GetFontRef(kind, isSmaller);
    return font && !text.IsEmpty() ? font->CalcTextSize(dc, text).cx : GetModeData() ? 0 : 10;
}

int CTickChildWnd::GetTextWidthCached(CDC* dc, int kind, const CString& text, bool isSmaller) const
{
    auto* font = GetFontRef(kind, isSmaller);
    return font && !text.IsEmpty() ? font->CalcTextSizeCached(dc, text).cx : GetTextWidth(dc, kind, text, isSmaller);
}

void CTickChildWnd::DrawTextOut(CDC* dc, const CString& text, int x, int y, const CRect& clip, CFontRef* font,
    COLORREF color, COLORREF background, UINT options)
{
    if (!font)
        return;
    CContextObjHandler<CFont> selected(dc, font->GetFont());
    CColorText textColor(dc, color);
    CColorBk backColor(dc, background);
    dc->ExtTextOut(x, y, options | ETO_CLIPPED, &clip, text, nullptr);
}

void CTickChildWnd::DrawBackground(CDC* dc)
{
    CRect client;
    GetClientRect(&client);
    dc->FillSolidRect(client, GetColor(ColorPaneBack));
}

void CTickChildWnd::DrawNotice(CDC* dc, const CString& text)
{
    CRect client;
    GetClientRect(&client);
    CTickChildWnd::DrawBackground(dc);
    DrawCentered(dc, *this, text, client, ColorPlain);
}

bool CTickChildWnd::DrawUnsupportedNotice(CDC* dc)
{
    auto* settings = GetModeData();
    if (!settings || IsChildTypeAvailable())
        return false;
    int type = settings->GetSubchart();
    if (market::IsTypeAmong(type, ChildBlockSingles, ChildBlockBaskets) && !AppValues().CanEditSystemPage())
        DrawNotice(dc, GetString(texts::BlockTradesElsewhere));
    else
        DrawNotice(dc, FormatText(GetString(texts::PageNotSupported), GetTickChildTitle(type)));
    return true;
}

bool CTickChildWnd::DrawRealtimeNotice(CDC* dc, CStockKey* key)
{
    return dc && key && IsChildTypeAvailable() && DrawEntitlementNotice(dc, *key, GetTickChildTitle(ChildChart));
}

bool CTickChildWnd::DrawEntitlementNotice(CDC* dc, CStockKey& key, const CString& subject)
{
    int exchange = key.GetExchID(), entitlement = key.GetField(market::FieldEntitlement);
    bool isEndOfDay = CExchAuthUtil::IsEOD(exchange, entitlement);
    if (isEndOfDay && exchange == ExchangeUnitedStates && GetCompanion() && !GetCompanion()->CheckEOD(exchange)) {
        DrawCompanionNotice(dc, subject + GetString(texts::NoDataOfToday));
        return true;
    }
    RemoveCompanionLink();
    bool waitsForClose = CExchAuthUtil::IsTWClose(exchange, entitlement)
        && CExchAuthUtil::IsInTradingTime(key.GetField(market::FieldState));
    if (!isEndOfDay && !waitsForClose)
        return false;
    DrawNotice(dc, subject + GetString(isEndOfDay ? texts::NoDataOfToday : texts::AfterClose));
    return true;
}

void CTickChildWnd::DrawCompanionNotice(CDC* dc, const CString& text)
{
    constexpr int RoomForLine = 2; // under the text
    CRect client;
    GetClientRect(&client);
    auto center = client.CenterPoint();
    int line = GetFontHeight(dc, FontText), half = GetTextWidth(dc, FontText, GetString(CompanionTextId)) / 2 + 2;
    CTickChildWnd::DrawBackground(dc);
    DrawCentered(dc, *this, text, CRect(client.left, center.y - line * 3 / 2, client.right, center.y), ColorPlain);
    if (!m_pUSJump) {
        m_pUSJump = std::make_unique<CHyperlinkStatic>();
        m_pUSJump->Create("", WS_CHILD | WS_VISIBLE, CRect(), this, LinkId);
    }
    m_pUSJump->SetText(GetString(CompanionTextId));
    m_pUSJump->SetBkColor(GetColor(ColorPaneBack));
    m_pUSJump->SetHoverColor(GetColor(ColorCompanionLink));
    if (auto* font = GetFontRef(FontText))
        m_pUSJump->SetFont(font->GetFont());
    int bottom = center.y + line * 3 / 2 + 2 * RoomForLine;
    m_pUSJump->MoveWindow(CRect(center.x - half, center.y + line / 2, center.x + half, bottom));
}

void CTickChildWnd::RemoveCompanionLink()
{
    if (auto link = std::move(m_pUSJump))
        link->DestroyWindow();
}

LRESULT CTickChildWnd::OnLinkClicked(WPARAM, LPARAM)
{
    if (auto* key = GetStockKey(); key && GetCompanion()) {
        CString id;
        key->GetID(id);
        GetCompanion()->ExecTick(id);
    }
    return 0;
}

// ---- Layout sizes -------------------------------------------------------------------------------------------------

int CTickChildWnd::GetPreferredHeight(CDC* dc) const
{
    constexpr int Margin = 5, ContractMargin = 9;
    auto* key = GetStockKey();
    if (!key)
        return Margin;
    int digitLine = GetFontHeight(dc, FontDigit, false, true);
    int line = std::max(digitLine, GetFontHeight(dc, FontText, false, true));
    int type = key->GetSymbolType();
    if (market::IsTypeAmong(type, TypeStock, TypeGeneralStock))
        return StockPanelHeight(*key, line, digitLine) + Margin;
    if (market::IsTypeAmong(type, TypeFutures, TypeOption)) {
        int levels = market::DepthLevels;
        key->GetExtAttrIntField(DepthAttribute, "V1", levels);
        return digitLine * levels + line * (GetSymbolAttrV1(ShortContractAttribute, key) == 1 ? 6 : 9) + ContractMargin;
    }
    if (type == TypeForeignIndexFutures)
        return 9 * line + ContractMargin;
    if (type == TypeEmergingStock)
        return line * 27 / 2 + Margin;
    if (type == TypeGeneralIndex)
        return (key->GetSubType() == 1 ? 13 : 6) * line + Margin;
    constexpr std::pair<int, int> RowsOfType[]
        = { { TypeMarketIndex, 15 }, { TypeSectorIndex, 13 }, { TypeSubIndustryIndex, 13 }, { TypeEmergingIndex, 13 },
              { TypeFuturesSpot, 4 }, { TypeOptionSpot, 4 }, { TypeForeignIndexSpot, 4 }, { TypeGeneralFuturesSpot, 4 },
              { 8, 7 }, { TypeCurrency, 8 }, { TypeGeneralFutures, 9 }, { TypeBondMarket, 6 }, { TypeBond, 12 } };
    auto found = std::ranges::find(RowsOfType, type, &std::pair<int, int>::first);
    return (found == std::end(RowsOfType) ? 5 : found->second) * line + Margin;
}

int CTickChildWnd::GetTypeTextWidth(CDC* dc) const
{
    constexpr int Margin = 18;
    constexpr std::pair<int, int> CharactersOfType[] = { { TypeStock, 25 }, { TypeFutures, 25 }, { TypeOption, 25 },
        { TypeMarketIndex, 21 }, { TypeForeignIndexFutures, 21 }, { TypeGeneralIndex, 21 }, { TypeSectorIndex, 19 },
        { TypeSubIndustryIndex, 19 }, { TypeEmergingIndex, 16 }, { TypeEmergingStock, 18 }, { TypeCurrency, 18 } };
    int type = GetStockKey() ? GetStockKey()->GetSymbolType() : 0;
    auto found = std::ranges::find(CharactersOfType, type, &std::pair<int, int>::first);
    return (found == std::end(CharactersOfType) ? 12 : found->second) * GetTextWidthCached(dc, FontText, "國") + Margin;
}

int CTickChildWnd::GetTimeTextWidth(CDC* dc) const
{
    int character = GetTextWidthCached(dc, FontText, "國");
    int values = 2 * GetTextWidthCached(dc, FontDigit, "00:00:00") + 6 * character;
    int type = GetStockKey() ? GetStockKey()->GetSymbolType() : 0;
    if (market::IsTypeAmong(type, TypeStock, TypeFutures, TypeOption, TypeEmergingStock, TypeForeignIndexFutures)) {
        int level
            = std::max(GetTextWidthCached(dc, FontDigit, "(000000)"), GetTextWidthCached(dc, FontDigit, "(0000.0)"));
        values = std::max(values, 4 * level);
    }
    return values + (market::IsTypeAmong(type, TypeMarketIndex, TypeEmergingIndex) ? 5 : 6) * character + 2;
}

int CTickChildWnd::GetHeaderHeight(CDC* dc) const
{
    return 2 * GetFontHeight(dc, FontDigit, true, true) + GetFontHeight(dc, FontText, false, true) + 2;
}

// ---- Messages -----------------------------------------------------------------------------------------------------

BOOL CTickChildWnd::PreCreateWindow(CREATESTRUCT& create)
{
    create.style |= WS_CLIPCHILDREN;
    return CToolPaneBase::PreCreateWindow(create);
}

int CTickChildWnd::OnCreate(const CREATESTRUCT*)
{
    if (Default() == -1)
        return -1;
    if (GetMainFrameOf(this)) // else it is in a window of its own, which outlives the frame whose colors it has
        m_pColorSet = GetColorSetOf(this);
    return 0;
}

void CTickChildWnd::OnPaint()
{
    CPaintDC dc(this);
    OnPreDraw(&dc);
    OnDraw(&dc);
    OnPostDraw(&dc);
}

void CTickChildWnd::OnLButtonDown(UINT flags, CPoint point)
{
    if (IsToolEnabled())
        CToolPaneBase::OnLButtonDown(flags, point);
    else
        Default();
}

void CTickChildWnd::OnLButtonDblClk(UINT, CPoint)
{
    Default();
}

BOOL CTickChildWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (HCURSOR cursor = nullptr; GetHostWnd() && GetHostWnd()->GetPageCursor(&cursor))
        return ::SetCursor(cursor), TRUE;
    if (CToolPaneBase::OnSetCursor(window, hitTest, message))
        return TRUE;
    if (window != this)
        return FALSE;
    ::SetCursor(LoadCursor(IDC_ARROW));
    return TRUE;
}

// ---- Without tools ------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CTickNoToolChildWnd, CTickChildWnd)
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

void CTickNoToolChildWnd::OnLButtonDown(UINT, CPoint)
{
    if (EndPageToolMode())
        Default();
}

bool CTickChildWnd::EndPageToolMode() const
{
    ITickHost* outermost = nullptr;
    for (auto* window = GetParent(); window; window = window->GetParent()) {
        if (auto* host = dynamic_cast<ITickHost*>(window))
            outermost = host;
    }
    if (outermost)
        outermost->EndToolModeOfTarget();
    return outermost != nullptr;
}

void CTickChildWnd::DrawOpenFrame(CDC* dc, const CRect& rect) const
{
    if (!dc || !GetColorSet())
        return;
    auto color = GetColor(ColorChartBorder);
    dc->FillSolidRect(rect.left - 1, rect.top, 2, rect.Height(), color);
    dc->FillSolidRect(rect.left, rect.top, rect.Width(), 1, color);
    dc->FillSolidRect(rect.right - 1, rect.top, 2, rect.Height(), color);
}

// ---- Symbols ------------------------------------------------------------------------------------------------------

int GetTickKind(const CStockKey* key)
{
    int type = key ? key->GetSymbolType() : 0;
    if (market::IsTypeAmong(
            type, TypeStock, TypeFutures, TypeOption, TypeEmergingStock, TypeForeignIndexFutures, TypeGeneralStock))
        return market::SetTrades;
    return market::IsTypeAmong(
               type, TypeMarketIndex, TypeSectorIndex, TypeSubIndustryIndex, TypeEmergingIndex, TypeGeneralIndex)
        ? market::SetSideValues
        : 0;
}

int GetSymbolAttrV1(int attribute, const CStockKey* key)
{
    int value = 0;
    return key && key->GetExtAttrIntField(attribute, "V1", value) ? value : -1;
}

bool IsDelayedHongKongStock(const CStockKey* key)
{
    return key && key->GetSymbolType() == TypeGeneralStock && key->GetExchID() == ExchangeHongKong
        && !CDirectoryExchAuthUtil::IsRT(ExchangeHongKong);
}
