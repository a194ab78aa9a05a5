/*
 * Shows the quote panel that PlanQuotePanel has planned for the symbol. LoadRows takes the plan,
 * subscribes to the data it needs and resets the helpers for minutes and changes. Arrange then
 * tries fonts and layouts until no text is cut, spreads spare height between the lines and places
 * the market buttons. PlaceParts does the placing for the trial sheets as well as the final one,
 * so measured and shown layouts agree. A change reads the trades before the cells are laid out
 * anew.
 */
#include "panes/tick/quotes/TickQuoteWnd.h"

#include "libs/quotes/StockKey.h"
#include "panes/tick/quotes/PanelParts.h"
#include "panes/tick/quotes/QuoteCells.h"
#include "panes/tick/TickModeData.h"
#include "ui/table/StripControls.h"

using namespace market;

namespace {

constexpr UINT OverallButtonId = 1101, QuoteNoWarrantButtonId = 1102;
constexpr UINT OverallBitmap = 7620, NoWarrantBitmap = 7686; // + color style
constexpr int OverallWidth = 32, NoWarrantButtonWidth = 64, LowestButtonRow = 18;
constexpr int MarketOverall = 1, MarketNoWarrants = 2;

}

IMPLEMENT_DYNCREATE(CTickQuoteWnd, CQuoteSheetWnd)

BEGIN_MESSAGE_MAP(CTickQuoteWnd, CQuoteSheetWnd)
ON_COMMAND_RANGE(OverallButtonId, QuoteNoWarrantButtonId, OnMarketMode)
END_MESSAGE_MAP()

// ---- Data ---------------------------------------------------------------------------------------------------------

void CTickQuoteWnd::LoadRows(CStockKey& key, Start)
{
    // Comes first, since the subscriptions below, ExcludesWarrants and ReadTrades all go by the
    // plan.
    m_plan = PlanQuotePanel(key, GetForm(key));
    Subscribe(SetTrades);
    if (m_plan.hasInOutRow && IsTickSymbolType(&key))
        Subscribe(GetTickKind(&key));
    if (m_plan.hasDealers) {
        CStockKey::AddInfoData(InfoBondDealers);
        Subscribe(SetMakers);
    }
    if (ExcludesWarrants()) {
        for (int set : GetWarrantlessSets())
            Subscribe(set);
    }
    m_ladder = DepthLadder(DepthLadder::BarsAndChanges);
    m_minutes.ResetToRecent(key);
    m_changes.ResetBestQuotes();
    ReadTrades(key);
}

void CTickQuoteWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    // A change to these tick lists reloads everything instead of being added to what has been
    // read.
    if (notify.AsTickListChange() && notify.ChangesAnySet({ SetTrades, SetSideValues }))
        return Restart(Start::Corrected);
    ReadTrades(key);
    CQuoteSheetWnd::TakeChange(key, notify);
    // The chosen form had room, but a longer figure no longer fits, so the form is chosen again. A
    // panel that is already cramped is left alone, or it would repeat the whole search on each
    // change without gain.
    if (!m_isCramped && CutsText())
        Rearrange();
}

void CTickQuoteWnd::ReadTrades(CStockKey& key)
{
    if (m_plan.hasInOutRow)
        m_minutes.BuildMinuteBars(key);
    if (m_plan.depthLevels > 0)
        m_changes.UpdateBestQuoteChanges(key);
}

// ---- Layout -------------------------------------------------------------------------------------------------------

void CTickQuoteWnd::LayOut(CellSheet& sheet, CStockKey& key)
{
    // The trial sheets leave this out, so they measure the lines at their closest.
    sheet.SetAir(m_air);
    PlaceParts(sheet, key);
}

int CTickQuoteWnd::PlaceParts(CellSheet& sheet, CStockKey& key)
{
    QuoteCells cells(key, *GetColorSet(), ExcludesWarrants());
    auto& area = sheet.GetArea();
    int top = area.top;
    {
        SlowStep step(key, "[%s]TickQuoteWnd DrawUpperPart over elapse(%d millisecs)!");
        top = PlaceFields(sheet, cells, m_plan.upper, top) + 1;
    }
    if (m_plan.hasInOutRow) {
        SlowStep step(key, "[%s]TickQuoteWnd DrawBar over elapse(%d millisecs)!");
        top = PlaceInOutRow(sheet, key, m_minutes.GetRecentInOut(), top) + 1;
    }

    SlowStep step(key, "[%s]TickQuoteWnd DrawDownPart over elapse(%d millisecs)!");
    CRect buttonRow(area.left, top, area.right, top + std::max(sheet.GetLineHeight(), LowestButtonRow));
    // Without room the row becomes empty and Arrange hides the buttons, yet the lower fields still
    // start beneath its place. The last call decides this member, trial sheets included.
    m_buttonRow = m_plan.hasMarketButtons && sheet.Fits(buttonRow) ? buttonRow : CRect();
    top = PlaceFields(sheet, cells, m_plan.lower, m_plan.hasMarketButtons ? buttonRow.bottom : top);
    if (m_plan.depthLevels > 0)
        top = m_ladder.PlaceAlone(sheet, ReadDepth(key, m_plan.depthLevels, &m_changes), top);
    if (m_plan.hasDealers)
        top = PlaceDealerQuotes(sheet, key, top);
    return top;
}

int CTickQuoteWnd::PlaceFields(CellSheet& sheet, const QuoteCells& cells, const std::vector<int>& fields, int top) const
{
    if (fields.empty())
        return top;
    std::vector<LabelledCell> pairs;
    pairs.reserve(fields.size());
    for (int field : fields)
        pairs.push_back({ cells.GetFieldLabel(field), cells.GetFieldValue(field) });
    // One line per field overrides the plan's choice of columns.
    if (m_hasLines)
        return PlacePairLines(sheet, pairs, top);
    return m_plan.followsTextWidths ? PlacePairColumns(sheet, pairs, top) : PlacePairs(sheet, pairs, top);
}

void CTickQuoteWnd::DrawContent(CDC* dc, CStockKey& key)
{
    SlowStep step(key, "[%s]TickQuoteWnd DrawAll over elapse(%d millisecs)!");
    CQuoteSheetWnd::DrawContent(dc, key);
}

// ---- The market with or without warrants --------------------------------------------------------------------------

bool CTickQuoteWnd::CreateControls()
{
    if (!CreateButton(m_overallButton, OverallButtonId, WS_TABSTOP)
        || !CreateButton(m_noWarrantButton, QuoteNoWarrantButtonId, WS_TABSTOP))
        return false;
    LoadButtonPictures();
    return true;
}

void CTickQuoteWnd::LoadButtonPictures()
{
    m_overallButton.InitBitmap(OverallBitmap + GetColorStyle(), { OverallWidth, ControlSize }, 0);
    // The color style is added to the base id: style 1 would load 7687.
    m_noWarrantButton.InitBitmap(NoWarrantBitmap + GetColorStyle(), { NoWarrantButtonWidth, ControlSize }, 0);
}

void CTickQuoteWnd::OnColorChange()
{
    if (GetSafeHwnd())
        LoadButtonPictures();
    CQuoteSheetWnd::OnColorChange();
}

// A narrow panel has a smaller font, then a line for each field, before it cuts a figure.
void CTickQuoteWnd::ChooseForm(CStockKey& key)
{
    constexpr int LeastStepsInHalves = -2;
    // Halves are tried at font steps 0, -1 and -2, then single lines from 0 down to
    // LeastFontSteps. The first try without cut text wins.
    for (bool hasLines : { false, true }) {
        m_hasLines = hasLines;
        for (m_fontSteps = 0; m_fontSteps >= (hasLines ? LeastFontSteps : LeastStepsInHalves); --m_fontSteps) {
            // A new ladder for each try, so that nothing kept from a larger font affects the
            // smaller one.
            m_ladder = DepthLadder(DepthLadder::BarsAndChanges);
            CellSheet sheet(GetMetrics(), GetSheetRect());
            PlaceParts(sheet, key);
            m_isCramped = sheet.HasCutText();
            if (!m_isCramped)
                return;
        }
    }
    // The loop has ended one step below the limit, so the last form tried is restored; m_isCramped
    // stays set.
    m_fontSteps = LeastFontSteps;
}

// What is left of the height when all lines stand close goes between them.
int CTickQuoteWnd::FindAir(CStockKey& key)
{
    CellSheet sheet(GetMetrics(), GetSheetRect());
    int height = PlaceParts(sheet, key) - sheet.GetArea().top, line = sheet.GetLineHeight();
    int spare = sheet.GetArea().Height() - height;
    // With lines of 20, a height of 400 and 40 to spare, this is 40 * 20 / 400 = 2. With 200 to
    // spare it would be 10, which the cap of a quarter line cuts to 5. An empty plan has height 0,
    // and the line height then keeps the divisor above zero.
    return m_plan.hasDealers || spare <= 0 ? 0 : std::min(spare * line / std::max(height, line), line / 4);
}

void CTickQuoteWnd::Arrange(CStockKey& key)
{
    ChooseForm(key);
    // Needs the font and form just chosen, and the base class needs the air for the sheet it
    // builds. The buttons follow last because that sheet settles their row.
    m_air = FindAir(key);
    CQuoteSheetWnd::Arrange(key);
    auto place = [&](CQOTwoStateBtn& button, int offset, int width, bool isOn) {
        CPoint corner(m_buttonRow.left + offset, m_buttonRow.CenterPoint().y - ControlSize / 2);
        button.SetCheck(isOn);
        PlaceControl(button, m_buttonRow.IsRectEmpty() ? CRect() : CRect(corner, CSize(width, ControlSize)));
    };
    place(m_overallButton, 2, OverallWidth, !ExcludesWarrants());
    // Starts at 2 + 32 + 4 = 38, four pixels behind the first button.
    place(m_noWarrantButton, 2 + OverallWidth + 4, NoWarrantButtonWidth, ExcludesWarrants());
}

bool CTickQuoteWnd::ExcludesWarrants() const
{
    // The setting counts just where the panel has the buttons, so it does not touch the quotes of
    // other types.
    return m_plan.hasMarketButtons && GetModeData()->GetTSEMarket() == MarketNoWarrants;
}

void CTickQuoteWnd::OnMarketMode(UINT id)
{
    int mode = id == OverallButtonId ? MarketOverall : MarketNoWarrants;
    if (auto* settings = GetModeData(); settings && settings->GetTSEMarket() != mode) {
        settings->SetTSEMarket(mode);
        NotifyPageChanged();
    }
    // LoadRows subscribes to other sets without warrants, so a new layout alone would not do.
    Restart(Start::Corrected);
    ReturnFocus();
}
