/*
 * Keeps the volume per price in m_rows for the tables and the chart, and handles the zoom and
 * period buttons and the tips. LoadRows fills the rows from the saved settings, and TakeChange
 * adds new trades or reloads after a correction. Derived classes arrange and draw the rows and
 * report through GetRowArea where each one lies. m_wantsCentring is set here and carries the wish
 * to bring the current price into view over to the layout.
 */
#include "panes/tick/tables/TickPVHWnd.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/TickModeData.h"

using namespace market;

IMPLEMENT_DYNAMIC(CTickPVHWnd, CTickRowsWnd)

BEGIN_MESSAGE_MAP(CTickPVHWnd, CTickRowsWnd)
ON_COMMAND_RANGE(FewerRowsId, AutomaticRowsId, OnZoomCommand)
ON_COMMAND_RANGE(OneDayId, TenDaysId, OnPeriodCommand)
ON_WM_MOUSEMOVE()
END_MESSAGE_MAP()

namespace {

constexpr UINT PriceVolumeScrollBarId = 7606;
constexpr UINT FirstButtonTipId = 43650, PriceTipId = 43660, RangeTipId = 43661;

bool IsPVHSupported(int type)
{
    return type >= TypeStock && type <= TypeBond
        && !IsTypeAmong(type, 5, TypeOtherIndex, 21, 22, 23, TypeOptionSeries, TypeAlertKey);
}

}

CTickPVHWnd::CTickPVHWnd(bool isByPrice, UINT nameId)
    : CTickRowsWnd(PriceVolumeScrollBarId, RowView::Fixed)
    , m_rows(isByPrice)
    , m_nameId(nameId)
{
}

bool CTickPVHWnd::CreateControls()
{
    CQOTwoStateBtn* buttons[]
        = { &m_fewerButton, &m_moreButton, &m_automaticButton, &m_oneDayButton, &m_tenDaysButton };
    // The order of the buttons must match ButtonId, the pictures and the tip texts: the third gets
    // id 7603, picture 3 and tip 43652.
    for (UINT index = 0; auto* button : buttons) {
        if (!CreateToolButton(*button, FewerRowsId + index, static_cast<int>(index) + 1, FirstButtonTipId + index))
            return false;
        ++index;
    }
    return true;
}

CTickRowsWnd::Notice CTickPVHWnd::GetNotice(CStockKey& key)
{
    if (IsPVHSupported(key.GetSymbolType()))
        return {};
    return { GetString(texts::SymbolHasNo) + GetString(m_nameId), Notice::Heading };
}

void CTickPVHWnd::LoadRows(CStockKey& key, Start start)
{
    auto& settings = *GetModeData();
    // A new symbol starts with automatic zoom, which replaces the saved one before the rows are
    // loaded with it.
    if (start == Start::NewSymbol)
        settings.SetPVHZoom(PriceVolumes::AutomaticZoom);
    Subscribe(SetPriceVolumes);
    m_rows.Load(key, settings.GetPVHFreq(), settings.GetPVHZoom());
    m_limits = PriceLimits::Of(key);
    // A wish that is still open is kept; a plain reload adds none, so the user's scroll position
    // is not given up for it.
    m_wantsCentring = m_wantsCentring || start != Start::Reloaded;
}

void CTickPVHWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    // A correction may alter trades already counted, so the rows are built anew instead of being
    // added to.
    if (notify.AsTickListChange() && notify.ChangesAnySet({ SetPriceVolumes }))
        return Restart(Start::Corrected);
    // History matters to the ten day period alone.
    if (notify.AsItemChange() && m_rows.GetPeriod() == PriceVolumes::TenDays) {
        m_rows.TakeHistory(key);
        m_wantsCentring = true;
        return Rearrange();
    }
    if (!notify.AsTick())
        return;
    auto limits = PriceLimits::Of(key);
    // Stores the new limits and compares the old ones with them in one step.
    bool hasNewLimits = std::exchange(m_limits, limits) != limits;
    // TakeNewTrades must stand first: after a true hasNewLimits it would be skipped and the trades
    // would not reach the rows.
    if (m_rows.TakeNewTrades(key) || hasNewLimits)
        Rearrange();
    else if (notify.ListsSet(SetPriceVolumes))
        Repaint(); // the last price moves among rows that stand still
}

int CTickPVHWnd::GetCurrentPosition(CStockKey& key) const
{
    // Gives -1 before there is a valid last price.
    int price = key.GetField(FieldPrice);
    return key.HasPrice(price) ? m_rows.FindPosition(price) : -1;
}

// ---- Buttons ------------------------------------------------------------------------------------------------------

CRect CTickPVHWnd::GetTableRect() const
{
    auto table = GetInnerRect();
    // The strip of buttons takes ControlSize and one pixel at the right, which leaves a gap of two
    // pixels beside the table.
    table.DeflateRect(1, 0, ControlSize + 3, 0);
    return table;
}

void CTickPVHWnd::LayoutButtons()
{
    auto strip = GetInnerRect();
    strip.right -= 1;
    strip.left = strip.right - ControlSize;
    m_oneDayButton.SetCheck(m_rows.GetPeriod() == PriceVolumes::OneDay);
    m_tenDaysButton.SetCheck(m_rows.GetPeriod() == PriceVolumes::TenDays);
    PlaceStrip(strip, { &m_tenDaysButton, &m_oneDayButton, &m_automaticButton, &m_moreButton, &m_fewerButton });
}

void CTickPVHWnd::OnZoomCommand(UINT id)
{
    if (!GetShownKey())
        return;
    // The distance from the first id is used as the zoom step, so both enums must keep the same
    // order. The setting is saved on a real change, but a press that changes nothing still centres
    // the rows.
    if (m_rows.ChangeZoom(static_cast<PriceVolumes::ZoomStep>(id - FewerRowsId))) {
        GetModeData()->SetPVHZoom(m_rows.GetZoom());
        NotifyPageChanged();
    }
    m_wantsCentring = true;
    Rearrange();
    ReturnFocus();
}

void CTickPVHWnd::OnPeriodCommand(UINT id)
{
    if (!GetShownKey())
        return;
    if (int period = id == OneDayId ? PriceVolumes::OneDay : PriceVolumes::TenDays; period != m_rows.GetPeriod()) {
        GetModeData()->SetPVHFreq(period);
        NotifyPageChanged();
        // Restarting as for a new symbol also resets the zoom and asks for centring, since the
        // rows of the other period are different ones.
        Restart(Start::NewSymbol);
    }
    ReturnFocus();
}

// ---- Tips ---------------------------------------------------------------------------------------------------------

// Only the row under the mouse has one: they all change with every trade.
void CTickPVHWnd::OnMouseMove(UINT flags, CPoint point)
{
    auto* key = GetShownKey();
    // The search runs from the last row up, so the later row wins where areas overlap, as close
    // lines in the chart can. Without a key it does not start.
    int position = key ? m_rows.GetCount() - 1 : -1;
    while (position >= 0 && !GetRowArea(position).PtInRect(point))
        --position;
    if (position >= 0)
        ShowTip(position, GetRowArea(position), GetTipText(*key, m_rows.At(position)), flags, point);
    else
        ShowTip(-1, {}, {}, flags, point);
    CTickRowsWnd::OnMouseMove(flags, point);
}

CString CTickPVHWnd::GetTipText(CStockKey& key, const CSession& row) const
{
    auto low = PriceCell(key, row.low, {}).text, volume = VolumeCell(key, row.volume, FieldLastVolume).text;
    // A row that joins several prices names its lowest and highest one, a row of one price just
    // that.
    if (row.low == row.high)
        return FormatText(GetString(PriceTipId), low, volume);
    return FormatText(GetString(RangeTipId), low, PriceCell(key, row.high, {}).text, volume);
}
