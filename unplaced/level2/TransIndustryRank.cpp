/*
 * Ranks industries and lets one of them unfold into its stocks within the same list. m_open holds
 * that industry with its code and its range of stock records, and MakeStack, FindRecord and the
 * drawing all go by it. The ranking moves with the market, so Arrange first calls
 * FollowOpenIndustry to find the industry again by its code and to work out the range anew, and
 * then leaves the layout to the base. OnRowClick changes m_open and has everything arranged again
 * before ShowBlock scrolls.
 */
#include "unplaced/level2/TransIndustryRank.h"

#include "libs/controls/Pictures.h"
#include "libs/quotes/StockKey.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

using namespace market;

IMPLEMENT_DYNCREATE(CTransIndustryRank, CRankBase)

namespace {

constexpr UINT OpenBitmap = 12000, ClosedBitmap = 12001;
constexpr CSize MarkerSize { 13, 13 };
constexpr int MarkerGap = 3;
constexpr int ColorBlockFrame = 431, ColorBlock = 432;

}

CTransIndustryRank::CTransIndustryRank()
    : CRankBase([]() -> const Kind& {
        // The kind is a static inside the lambda, so it is built once, on first use, and the
        // reference handed to the base stays valid for all windows of this class.
        constexpr int ColorAmount = 402;
        static const Column amount { 62553, Column::Hundreds, FieldLastVolume, ColorAmount };
        static const Kind kind { "02", false, { 62606, 62607 },
            { std::vector<Column> { RankColumn, { 62550, Column::Industry, FieldId }, amount },
                std::vector<Column> { RankColumn, StockColumn, amount } } };
        return kind;
    }())
{
}

int CTransIndustryRank::GetIndustryCount() const
{
    return GetStockKey() ? std::max(GetStockKey()->GetTickCurrentIndex(SetTrades), 0) : 0;
}

CRankBase::Record CTransIndustryRank::FindRecord(int list, int row) const
{
    auto* key = GetStockKey();
    if (list == Industries)
        return row < GetIndustryCount() ? Record { key, SetTrades, row } : Record {};
    return row < m_open.stockCount ? Record { key, SetSpecialTrades, m_open.firstStock + row } : Record {};
}

RankStack CTransIndustryRank::MakeStack(int list) const
{
    // The stocks have no stack of their own; their lines are woven into that of the industries.
    // With three industries, the second open and two stocks in it, the lines are: columns, 0, 1,
    // stock columns, stock 0, stock 1, 2.
    if (list != Industries)
        return {};
    RankStack lines { { RankLine::Columns, Industries } };
    for (int row = 0; row < GetIndustryCount(); ++row) {
        lines.push_back({ RankLine::Row, Industries, row });
        if (row != m_open.industry)
            continue;
        lines.push_back({ RankLine::Columns, Stocks });
        for (int stock = 0; stock < m_open.stockCount; ++stock)
            lines.push_back({ RankLine::Row, Stocks, stock });
    }
    return lines;
}

void CTransIndustryRank::Arrange(CStockKey& key)
{
    FollowOpenIndustry();
    CRankBase::Arrange(key);
}

// One whose code is gone leaves its place to the next.
void CTransIndustryRank::FollowOpenIndustry()
{
    if (m_open.industry < 0)
        return;
    auto* key = GetStockKey();
    int count = GetIndustryCount();
    for (int row = 0; row < count; ++row) {
        if (Record { key, SetTrades, row }.GetText(FieldId) == m_open.code)
            m_open.industry = row;
    }
    // This also covers a missing key: the count is then 0, and the method returns before the key
    // is used below.
    if (m_open.industry >= count) {
        m_open = {};
        return;
    }
    auto countStocks = [&](int row) { return std::max(key->GetTickField(SetTrades, row, FieldRankMembers), 0); };
    int all = std::max(key->GetTickCurrentIndex(SetSpecialTrades), 0);
    m_open.code = Record { key, SetTrades, m_open.industry }.GetText(FieldId);
    // The stocks of all industries lie in one set, one industry after the other, so the first is
    // found by adding up the members before it. With 3, 4 and 5 members and 10 records, the third
    // industry starts at 7 and gets 3 stocks. Both minimums keep the range within the records
    // there are.
    m_open.firstStock = 0;
    for (int row = 0; row < m_open.industry; ++row)
        m_open.firstStock = std::min(countStocks(row), all - m_open.firstStock) + m_open.firstStock;
    m_open.stockCount = std::min(countStocks(m_open.industry), all - m_open.firstStock);
}

void CTransIndustryRank::OnRowClick(const RankLine& line, bool isDouble)
{
    if (line.list == Stocks)
        return CRankBase::OnRowClick(line, isDouble);
    // The first click of a double click has already opened or closed the industry; acting on the
    // second would undo that.
    if (isDouble)
        return;
    bool opens = line.row != m_open.industry;
    m_open = {};
    if (opens)
        m_open = { .industry = line.row, .code = FindRecord(Industries, line.row).GetText(FieldId) };
    Rearrange();
    // ShowBlock needs stockCount, which is 0 in the fresh block until FollowOpenIndustry has
    // filled it in, so it has to come after Rearrange.
    if (opens)
        ShowBlock();
}

// To its last stock, as long as the industry itself stays in sight.
void CTransIndustryRank::ShowBlock()
{
    int industryLine = m_open.industry + 1, lastLine = industryLine + 1 + m_open.stockCount;
    int position = std::max(m_view.GetPosition(), lastLine - m_view.GetPageRows() + 1);
    if (m_view.ScrollTo(std::min(position, industryLine)))
        Rearrange();
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

int CTransIndustryRank::GetRowColor(const RankLine& line) const
{
    return line.list == Stocks || line.row == m_open.industry ? ColorBlock : CRankBase::GetRowColor(line);
}

int CTransIndustryRank::GetNameIndent(int list) const
{
    return list == Industries ? MarkerSize.cx + MarkerGap : GetTextWidthCached(nullptr, FontText, "國", true);
}

void CTransIndustryRank::DrawMarker(CDC* dc, const RankLine& line, const CRect& cell)
{
    if (line.list != Industries)
        return;
    CPoint at(cell.left, cell.CenterPoint().y - MarkerSize.cy / 2);
    auto picture = CutStrip(line.row == m_open.industry ? OpenBitmap : ClosedBitmap, MarkerSize, 0);
    PaintPicture(*dc, at, IsDark(GetColor(GetRowColor(line))) ? Lighten(picture) : picture);
}

void CTransIndustryRank::DrawContent(CDC* dc, CStockKey& key)
{
    constexpr int TimeWidth = 150;
    auto list = GetListRect();
    if (auto* font = Services().GetFontMgr()->GetFontOfSize(Services().GetFontMgr()->GetDefaultFontSize())) {
        CellPainter painter(dc, *GetColorSet(), { *font, *font });
        auto time = LabelCell(GetTimeText(), ColorValue, DT_LEFT);
        int left = list.right - std::max(TimeWidth, painter.GetWidth(time));
        if (left >= GetStripLeft())
            painter.Draw(time, { left, list.top - StripHeight, list.right, list.top });
    }
    CRankBase::DrawContent(dc, key);
    if (m_open.industry < 0)
        return;

    int first = m_open.industry + 1 - m_view.GetPosition(), last = first + 1 + m_open.stockCount;
    auto block = GetLineRect(0, first);
    block.bottom = GetLineRect(0, last).bottom;
    // An open block can reach beyond the page at either end, so its frame is clipped to the lines
    // in view. It is drawn after the base has painted the rows, which would otherwise cover it.
    int state = dc->SaveDC();
    dc->IntersectClipRect(list.left, list.top, list.right, list.top + m_view.GetPageRows() * GetLineHeight());
    dc->Draw3dRect(block, GetColor(ColorBlockFrame), GetColor(ColorBlockFrame));
    dc->RestoreDC(state);
}
