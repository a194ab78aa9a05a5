/*
 * Shows a strategy's legs as curves or numbers, with a choice of value, curve and holding time.
 * New legs, index quotes, the summary's callback and a new holding time lead to Recalculate, which
 * updates m_data, then the summary, then the visible tab; the tab and the two boxes only redraw.
 * Slider and edit field mirror each other, and m_isSettingDays keeps one from answering changes
 * made by the other.
 */
#include "trade/strategy/StrategyAnalysis.h"

#include "libs/orders/TradeFormatUtil.h"
#include "libs/text/Texts.h"
#include "platform/ctl/combobox.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "trade/strategy/StrategySummary.h"

namespace {

enum : UINT {
    DaysLabel = 656,
    KindBox = 680,
    CurveBox = 681,
    DaysField = 719,
    Tabs = 6946,
    DaysSlider = 6951,
};

enum : UINT {
    GraphText = 37349,
    NumbersText = 37350,
    AllText = 37372,
};

// For use at once: MFC may hand out a temporary object here and delete it when idle.
CComboBox& BoxOf(const CWnd& dialog, UINT id)
{
    return *static_cast<CComboBox*>(dialog.GetDlgItem(static_cast<int>(id)));
}

CSliderCtrl& SliderOf(const CWnd& dialog)
{
    return *static_cast<CSliderCtrl*>(dialog.GetDlgItem(DaysSlider));
}

}

BEGIN_MESSAGE_MAP(CStrategyAnalysis, CXTResizeDialog)
ON_NOTIFY(TCN_SELCHANGE, Tabs, OnTabChanged)
ON_CONTROL(CBN_SELCHANGE, KindBox, OnValueKindChanged)
ON_CONTROL(CBN_SELCHANGE, CurveBox, OnCurveChanged)
ON_CONTROL(EN_CHANGE, DaysField, OnDaysEdited)
ON_WM_HSCROLL()
END_MESSAGE_MAP()

BOOL CStrategyAnalysis::CreatePanel(CWnd* parent, CStrategySummary& summary)
{
    constexpr UINT TemplateId = 347;
    // Set before Create, which runs OnInitDialog, where the summary is already used.
    m_summary = &summary;
    summary.onRecalculate = [this] { Recalculate(); };
    return Create(TemplateId, parent);
}

BOOL CStrategyAnalysis::OnInitDialog()
{
    SetResize(DaysSlider, { 0, 0 }, { 1, 0 });
    SetResize(Tabs, { 0, 0 }, { 1, 1 });
    auto* place = GetDlgItem(Tabs);
    CRect rect = CXTPWindowRect(place);
    ScreenToClient(&rect);
    // The template's control only marks the place. The new one takes over its id, so the
    // TCN_SELCHANGE entry reaches it.
    place->DestroyWindow();
    if (!m_tabs.Create(WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, rect, this, Tabs)
        || !m_graph.CreateGraph(&m_tabs) || !m_list.CreateList(&m_tabs))
        return FALSE;
    m_tabs.InsertItem(0, GetString(GraphText), m_graph.m_hWnd);
    m_tabs.InsertItem(1, GetString(NumbersText), m_list.m_hWnd);
    m_tabs.SetCurSel(0);
    m_tabs.Reposition();
    CXTResizeDialog::OnInitDialog();

    // The order has to match CurveValue, because OnValueKindChanged casts the index.
    for (UINT kind = 0; kind < CurveValueCount; ++kind)
        BoxOf(*this, KindBox).AddString(GetString(texts::ProfitAndLoss + kind));
    BoxOf(*this, KindBox).SetCurSel(CurveProfit);
    SetDaysRange();
    m_summary->ShowFigures(m_data);
    return TRUE;
}

// ---- The legs -----------------------------------------------------------------------------------------------------

void CStrategyAnalysis::SetLegs(const std::vector<COrder>& orders)
{
    if (m_data.SetLegs(orders)) {
        FillCurveCombo();
        SetDaysRange();
    }
    Recalculate();
}

void CStrategyAnalysis::OnQuote(const DataNotify& notice)
{
    if (auto* index = m_index.Get(); notice.AsSunrise() && index && index->IsNotifyForMe(notice))
        Recalculate();
}

void CStrategyAnalysis::Recalculate()
{
    int days = m_data.GetHoldingDays();
    m_data.Calculate(m_summary->GetRangeCount());
    // HoldFor sets the days before it calls this, so unless Calculate changes them they are equal
    // here and the slider keeps its full range.
    if (m_data.GetHoldingDays() != days)
        SetDaysRange();
    m_summary->ShowFigures(m_data);
    ShowResult();
}

void CStrategyAnalysis::FillCurveCombo()
{
    auto& box = BoxOf(*this, CurveBox);
    int chosen = std::max(box.GetCurSel(), 0);
    box.ResetContent();
    if (m_data.GetLegs().empty())
        return;
    box.AddString(GetString(AllText));
    // These two entries put the first leg at index 2, which has to agree with FirstLeg in
    // GetShownCurve.
    box.AddString(GetString(texts::WholeStrategy));
    for (auto& leg : m_data.GetLegs())
        box.AddString(CString(FormatText(
            GetString(texts::StrategyLeg), CTradeFormatUtil::FormatBSString(leg.order.side), leg.order.symbolName)));
    // If entry 5 was chosen and only 4 entries are left, the choice goes back to 0.
    box.SetCurSel(chosen < box.GetCount() ? chosen : 0);
}

int CStrategyAnalysis::GetShownCurve() const
{
    // The entries before the legs, and no choice at all (-1), give a negative number and so the
    // whole strategy.
    int leg = BoxOf(*this, CurveBox).GetCurSel() - CAnalysisGraphic::FirstLeg;
    return leg >= 0 ? leg : m_data.GetWhole();
}

void CStrategyAnalysis::ShowResult()
{
    if (ShowsGraph())
        m_graph.Show(m_kind, std::max(BoxOf(*this, CurveBox).GetCurSel(), 0));
    else
        m_list.Show(GetShownCurve());
}

void CStrategyAnalysis::OnTabChanged(NMHDR*, LRESULT*)
{
    BoxOf(*this, KindBox).EnableWindow(ShowsGraph()); // the numbers are of all kinds
    // m_kind keeps the user's choice while the numbers are shown. SetCurSel sends no
    // CBN_SELCHANGE, so it isn't overwritten.
    BoxOf(*this, KindBox).SetCurSel(ShowsGraph() ? m_kind : CurveProfit);
    EnableDays();
    ShowResult();
}

void CStrategyAnalysis::OnValueKindChanged()
{
    m_kind = static_cast<CurveValue>(std::max(BoxOf(*this, KindBox).GetCurSel(), 0));
    EnableDays();
    ShowResult();
}

// ---- The holding time ---------------------------------------------------------------------------------------------

void CStrategyAnalysis::EnableDays()
{
    for (int id : { DaysLabel, DaysField, DaysSlider })
        GetDlgItem(id)->EnableWindow(!ShowsGraph() || m_kind == CurveProfit);
}

void CStrategyAnalysis::SetDaysRange()
{
    // SetDlgItemInt sends EN_CHANGE at once, and OnDaysEdited must not take that for the user's
    // input.
    m_isSettingDays = true;
    int days = m_data.GetHoldingDays();
    SliderOf(*this).SetRange(std::min(days, 1), days);
    SliderOf(*this).SetPos(days);
    SetDlgItemInt(DaysField, static_cast<UINT>(days));
    m_isSettingDays = false;
}

void CStrategyAnalysis::HoldFor(int days)
{
    if (std::exchange(m_isSettingDays, true))
        return;
    SliderOf(*this).SetPos(days);
    // Rewriting the same number would move the caret while the user types.
    if (static_cast<int>(GetDlgItemInt(DaysField)) != days)
        SetDlgItemInt(DaysField, static_cast<UINT>(days));
    m_isSettingDays = false;
    m_data.SetHoldingDays(days);
    Recalculate();
}

void CStrategyAnalysis::OnDaysEdited()
{
    int days = static_cast<int>(GetDlgItemInt(DaysField));
    // An empty field reads as 0 and is left alone, so the user can clear it and type anew.
    if (m_isSettingDays || m_data.GetLegs().empty() || days < 1 || days == m_data.GetHoldingDays())
        return;
    if (days <= m_data.GetMinDaysLeft())
        return HoldFor(days);
    m_isSettingDays = true; // no leg lives that long
    SetDlgItemInt(DaysField, static_cast<UINT>(m_data.GetHoldingDays()));
    m_isSettingDays = false;
}

void CStrategyAnalysis::OnHScroll(UINT code, UINT position, CScrollBar* bar)
{
    // A scroll message that leaves the position unchanged, as at the end of a drag, causes no new
    // calculation.
    if (int days = SliderOf(*this).GetPos(); !m_data.GetLegs().empty() && days != m_data.GetHoldingDays())
        HoldFor(days);
    CXTResizeDialog::OnHScroll(code, position, bar);
}
