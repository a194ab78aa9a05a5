/*
 * Reads the rating rows of the symbol, keeps the indexes of those with the latest date and paints
 * one of them behind a label. Showing the child, a new symbol, a reload and a matching data notice
 * all lead to LoadRatings, which replaces the ratings, the indexes and the turn together. Painting
 * relies on that: the turn indexes m_latest, whose values index m_ratings. The cycle timer moves
 * the turn without loading anything.
 */
#include "panes/tick/hk/TickCreditRateWnd.h"

#include "libs/market/DataSets.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/TickModeData.h"
#include "ui/table/ValueCell.h"

IMPLEMENT_DYNCREATE(CTickCreditRateWnd, CTickNoToolChildWnd)

namespace {

constexpr UINT CreditLabelText = 42152;
constexpr int CreditMargin = 3, CreditGap = 10;

CString FormatRatingDate(int date)
{
    // Eight digits are taken as year, month and day: 20240315 gives 2024, 3 and 15, so
    // "2024/03/15". Any other length, zero included, gives an empty text.
    constexpr int FirstLongDate = 10000000, LastLongDate = 99999999;
    return date >= FirstLongDate && date <= LastLongDate
        ? CString(FormatText("%04d/%02d/%02d", date / 10000, date / 100 % 100, date % 100))
        : CString();
}

std::vector<CreditRating> ReadRatings(CStockKey& key)
{
    std::vector<CreditRating> ratings;
    for (int row = 0, count = key.GetDBItemCount(market::ItemRatings); row < count; ++row) {
        // A row without texts is skipped, so a position in the result can differ from the row
        // number.
        auto* texts = key.GetDBItemStringArrayAt(market::ItemRatings, row);
        if (!texts)
            continue;
        auto& rating = ratings.emplace_back(CreditRating { key.GetDBItemDateAt(market::ItemRatings, row), {} });
        // The last of more than two is for the service's own use.
        auto shown = texts->GetSize() > 2 ? texts->GetSize() - 1 : texts->GetSize();
        // Four texts show the first three, while two show both.
        for (decltype(shown) index = 0; index < shown; ++index)
            rating.texts.push_back((*texts)[index]);
    }
    return ratings;
}

}

std::vector<std::size_t> FindLatestRatings(const std::vector<CreditRating>& ratings)
{
    std::vector<std::size_t> latest;
    if (ratings.empty())
        return latest;
    // The early return matters here, as the maximum of an empty list can't be dereferenced. Dates
    // 20240301, 20240315 and 20240315 give the indexes 1 and 2.
    int date = std::ranges::max_element(ratings, {}, &CreditRating::date)->date;
    for (std::size_t index = 0; index < ratings.size(); ++index) {
        if (ratings[index].date == date)
            latest.push_back(index);
    }
    return latest;
}

void CTickCreditRateWnd::OnShowChild(bool isShown)
{
    if (isShown)
        LoadRatings();
}

void CTickCreditRateWnd::LoadRatings()
{
    auto* key = GetStockKey();
    if (key)
        key->UpdateDBData(market::ItemRatings);
    // Without a key the old ratings still go, which leaves just the label.
    m_ratings = key ? ReadRatings(*key) : std::vector<CreditRating>();
    m_latest = FindLatestRatings(m_ratings);
    m_turn = 0;
    Repaint();
}

void CTickCreditRateWnd::OnRwDataNotify(const DataNotify& notify, bool isForPaneSymbol)
{
    auto* item = notify.AsItemChange();
    if (isForPaneSymbol && (notify.AsSunrise() || (item && item->item == market::ItemRatings)))
        LoadRatings();
}

void CTickCreditRateWnd::OnReload()
{
    LoadRatings();
    CTickNoToolChildWnd::OnReload();
}

void CTickCreditRateWnd::OnCycleTimer()
{
    // This also keeps the modulo below from dividing by zero. With three ratings the turn runs 0,
    // 1, 2, 0.
    if (m_latest.size() < 2)
        return;
    m_turn = (m_turn + 1) % m_latest.size();
    Repaint();
}

void CTickCreditRateWnd::OnDraw(CDC* dc)
{
    CRect client;
    GetClientRect(&client);
    DrawBackground(dc);
    auto *textFont = GetFontRef(FontText), *digitFont = GetFontRef(FontDigit);
    if (textFont && digitFont && GetColorSet()) {
        CellPainter painter(dc, *GetColorSet(), { *textFont, *digitFont });
        auto place = client;
        place.DeflateRect(CreditMargin, CreditMargin);
        // Draws one piece and moves the left edge past it by its width and the gap. Once that edge
        // reaches the right one, later pieces are measured but not drawn.
        auto draw = [&](const CString& text, bool isDigits, int gap) {
            ValueCell cell { .text = text, .color = ColorPlain, .align = DT_LEFT, .isDigits = isDigits };
            if (place.left < place.right)
                painter.Draw(cell, place);
            place.left += painter.GetWidth(cell) + gap;
        };
        draw(GetString(CreditLabelText), false, 0);
        if (!m_latest.empty()) {
            auto& rating = m_ratings[m_latest[m_turn]];
            draw(FormatRatingDate(rating.date), true, CreditGap);
            // A text that starts with a number other than zero gets the digit font: "12" does,
            // "AA" and "0" don't.
            for (auto& text : rating.texts)
                draw(text, std::atol(text) != 0, CreditGap);
        }
    }
    DrawOpenFrame(dc, client);
}
