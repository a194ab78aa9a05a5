/*
 * Stacks trade reports as cards in a single pop-up, the unexpected on top and the rest newest
 * first. Add files each card into m_cards, and FindNewestExpected, the cap in Add and LayOut rely
 * on that order. ShowCards rebuilds the items from m_cards, while LayOut writes each card's top
 * and bottom back so that OnClick can tell which card was hit. GiveWay ages the cards, drops those
 * whose time is up and lays out again after a change, but holds all this while the pointer is over
 * the pop-up. ShowCards reads the first card, so m_cards must not be empty there.
 */
#include "trade/notices/ActPopupControl.h"

#include "libs/orders/TradeUtility.h"
#include "platform/ctl/seenplaces.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/hand.h"
#include "shell/IMainFrame.h"
#include "trade/notices/FillSum.h"
#include "ui/PopupStack.h"

namespace {

enum Text : UINT {
    OrderTitle = 37235,
    FillTitle = 37236,
    OtherTitle = 37237,
    DetailsText = 37238,
    FailureTitle = 37239,
    CloseAllText = 37240,
    MoreText = 37287,
    AverageText = 37288,
};

constexpr int Width = 340, Margin = 8, Left = 14, StripWidth = 4, CloseSize = 16, SmallLine = 17, FooterHeight = 28;
constexpr int Opacity = 242;
constexpr int MostCards = 99; // the lists keep the older reports
constexpr UINT OneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;
constexpr DWORD MsPerSecond = 1000;

UINT TitleOf(DWORD flags)
{
    // OFT_ORDER is tested first: a report that also has OFT_FILL is titled as an order, and
    // OFT_FAILED changes nothing without OFT_ORDER.
    if (flags & OFT_ORDER)
        return flags & OFT_FAILED ? FailureTitle : OrderTitle;
    return flags & OFT_FILL ? FillTitle : OtherTitle;
}

Tone ToneOf(const COrder& report)
{
    return report.m_dwOFT & OFT_FAILED ? Tone::Warning
        : report.IsBuy()               ? Tone::Buy
        : report.IsSell()              ? Tone::Sell
                                       : Tone::Dim;
}

const TradeLook& GetFrameLook(const CWnd& popup)
{
    auto* frame = FindNoticeFrame();
    return TradeLook::Around(frame ? *frame->GetWnd() : popup);
}

}

CActPopupControl::CActPopupControl(std::function<void(const COrder&)> openDetails)
    : m_openDetails(std::move(openDetails))
{
    SetPopupAnimation(xtpPopupNoAnimation);
    SetTransparency(Opacity);
    SetShowDelay(0); // each card has its own time
    SetAllowMove(TRUE);
}

void CActPopupControl::Add(CWnd* owner, const COrder& report, int seconds)
{
    Card card { report };
    // A further fill of a known order replaces its card. The merged one goes in as new, with its
    // time starting again, but keeps the old place so that clicks still find it until the next
    // layout.
    auto known = std::ranges::find_if(m_cards, [&](auto& other) { return IsFillOfSameOrder(other.report, report); });
    if (known != m_cards.end()) {
        // AddFill stands left of the || because it has to run even when the old card already shows
        // an average.
        card.isAverage = AddFill(card.report, known->report) || known->isAverage;
        card.top = known->top;
        card.bottom = known->bottom;
        m_cards.erase(known);
    }
    bool isUnexpected = IsUnexpected(report);
    card.staysMs = isUnexpected ? 0 : static_cast<DWORD>(std::max(seconds, 0)) * MsPerSecond;
    if (std::ssize(m_cards) == MostCards) { // the oldest of those that are more goes
        auto expected = FindNewestExpected();
        // With 60 unexpected and 39 expected cards, 60 > 49 and the card at index 59 goes, the
        // oldest unexpected. With 10 unexpected it is the last card, the oldest expected.
        m_cards.erase((expected - m_cards.begin() > MostCards / 2 ? expected : m_cards.end()) - 1);
    }
    m_cards.insert(isUnexpected ? m_cards.begin() : FindNewestExpected(), std::move(card));
    m_isOutdated = true;
    if (m_hWnd)
        return GiveWay();
    SetPopupPos({});
    ShowCards();
    Show(owner);
    ModifyStyleEx(0, WS_EX_KEEPSCLEAR); // other notices move off it
    NoteReplaced(*this); // a press at this moment is for what lies below
}

std::deque<CActPopupControl::Card>::iterator CActPopupControl::FindNewestExpected()
{
    // Gives end() when all are unexpected, which is then also the right place to insert.
    return std::ranges::find_if_not(m_cards, IsUnexpected, &Card::report);
}

void CActPopupControl::CloseAll()
{
    m_cards.clear();
    HideNow();
}

void CActPopupControl::CloseThose(const std::function<bool(const COrder&)>& areMeant)
{
    if (std::erase_if(m_cards, [&](auto& card) { return areMeant(card.report); }))
        ShowRest();
}

void CActPopupControl::ShowRest()
{
    if (m_cards.empty())
        return HideNow();
    ShowCards();
    GiveWay();
}

void CActPopupControl::GiveWay()
{
    auto now = GetTickCount();
    // The tick is renewed before the pointer test, so time under the pointer counts for no card.
    // Unsigned subtraction survives the wrap of the counter: from 0xFFFFFFF0 to 0x10 is 32 ms.
    auto passed = now - std::exchange(m_lastTick, now);
    if (!HasPointer()) {
        for (auto& card : m_cards)
            card.seenMs += IsWindowVisible() ? passed : 0;
        // erase_if comes first in the || chain so that it runs each time; a card with staysMs 0
        // doesn't expire. The other tests catch a new look, other areas to keep clear or a new day
        // at the broker.
        m_isOutdated |= std::erase_if(m_cards, [](auto& card) { return card.staysMs && card.seenMs >= card.staysMs; })
            || m_look != &GetFrameLook(*this) || m_keptClear != ListKeptClear(this)
            || m_day != CTradeUtility::GetBrokerTime().GetDay();
        if (m_cards.empty())
            return HideNow();
        if (m_isOutdated) {
            // The first rectangle is the window's own, so a move by the base class counts as a
            // change too.
            auto before = ListPlaces();
            ShowCards();
            CXTPPopupControl::GiveWay();
            if (ListPlaces() != before)
                NoteReplaced(*this);
            return;
        }
    }
    CXTPPopupControl::GiveWay();
}

std::vector<CRect> CActPopupControl::ListPlaces() const
{
    std::vector<CRect> places { IsWindowVisible() ? CRect(CXTPWindowRect(this)) : CRect() };
    for (auto& card : m_cards)
        places.emplace_back(0, card.top, Width, card.bottom);
    return places;
}

// ---- The look -----------------------------------------------------------------------------------------------------

void CActPopupControl::ShowCards()
{
    m_isOutdated = false;
    m_look = &GetFrameLook(*this);
    m_keptClear = ListKeptClear(this);
    m_day = CTradeUtility::GetBrokerTime().GetDay();
    SetPopupArea(GetNoticeArea());
    SetUrgent(IsUnexpected(m_cards.front().report));
    auto shown = std::min(m_cards.size(), MostShown);
    // Tries fewer cards until they fit: of five, 3, then 2, then 1, which stays even without room.
    for (LayOut(shown); shown > 1 && !HasRoom();)
        LayOut(--shown);
}

void CActPopupControl::LayOut(std::size_t shown)
{
    RemoveAllItems();
    // A card that gets no place keeps 0 to 0, an empty range that OnClick can't hit, and is no
    // longer Untold.
    for (auto& card : m_cards)
        card.top = card.bottom = 0;
    auto last = m_cards.begin() + static_cast<std::ptrdiff_t>(shown) - 1;
    int top = 0;
    for (auto card = m_cards.begin(); card != last; ++card)
        top = AddCard(*card, top);
    // With four unexpected cards, one expected and shown = 3, last moves from index 2 to 4, so
    // cards 0, 1 and 4 are drawn. With a single place the top card has it.
    if (auto expected = FindNewestExpected(); shown > 1 && expected != m_cards.end())
        last = std::max(last, expected); // however many others stand before it
    top = AddCard(*last, top);
    if (m_cards.size() > 1)
        top = AddFooter(top, m_cards.size() - shown);
    SetPopupSize({ Width, top + 1 });
}

CXTPPopupItem* CActPopupControl::AddText(
    const CRect& place, const CString& text, Tone tone, FormFont font, UINT alignment, int id)
{
    LOGFONT face;
    GetFormFont(font).GetLogFont(&face);
    auto* item = AddItem(new CXTPPopupItem(place, text, m_look->TextOf(tone), id));
    item->SetTextFont(face);
    // Without an alignment the item grows to the height of its text, so callers pass an empty
    // height and read the bottom back.
    if (alignment)
        item->SetTextAlignment(alignment);
    else
        item->CalculateHeight();
    return item;
}

int CActPopupControl::AddCard(Card& card, int top)
{
    auto content = GetReportContent(card.report).value_or(ReportContent());
    auto tone = ToneOf(card.report);
    int right = Width - Margin, closeLeft = right - CloseSize, y = top + Margin;
    // Both go in before the texts to lie beneath them, and get their rectangles at the end, when
    // the heights are known.
    auto* ground = AddItem(new CXTPPopupItem(CRect(), m_look->back, m_look->border));
    auto* strip = AddItem(new CXTPPopupItem(CRect(), m_look->TextOf(tone), m_look->TextOf(tone)));

    AddText({ Left, y, closeLeft, y + SmallLine }, GetString(TitleOf(card.report.m_dwOFT)), Tone::Dim, FormFont::Small,
        OneLine);
    AddText({ Left, y, closeLeft - Margin, y + SmallLine }, GetTimeLine(card.report), Tone::Dim, FormFont::Small,
        OneLine | DT_RIGHT);
    AddText({ closeLeft, y, right, y + SmallLine }, "×", Tone::Dim, FormFont::Strong, OneLine | DT_CENTER, CloseItem);
    y += SmallLine + 2;
    // Format writes into detail itself, hence the copy as its argument.
    if (card.isAverage)
        content.detail.Format(AverageText, CString(content.detail));
    y = AddText({ Left, y, right, y }, content.title, tone, FormFont::Strong)->GetRect().bottom + 2;
    y = AddText({ Left, y, right, y }, content.detail, Tone::Plain, FormFont::Normal)->GetRect().bottom + 2;
    AddText({ Left, y, right, y + SmallLine }, content.order, Tone::Dim, FormFont::Small, OneLine);
    auto details = GetString(DetailsText);
    AddText({ right - MeasureFormText(details, FormFont::Small) - 2, y, right, y + SmallLine }, details, Tone::Accent,
        FormFont::Small, OneLine | DT_RIGHT, DetailsItem);

    int bottom = y + SmallLine + Margin;
    ground->SetRect({ 0, top, Width, bottom + 1 });
    strip->SetRect({ 0, top, StripWidth, bottom + 1 });
    card.top = top;
    return card.bottom = bottom;
}

int CActPopupControl::AddFooter(int top, std::size_t hidden)
{
    CRect place(Left, top, Width - Margin, top + FooterHeight);
    AddItem(new CXTPPopupItem({ 0, top, Width, place.bottom + 1 }, m_look->band, m_look->border));
    if (hidden)
        AddText(place, FormatText(GetString(MoreText), static_cast<int>(hidden)), Tone::Dim, FormFont::Small, OneLine);
    auto closeAll = GetString(CloseAllText);
    place.left = place.right - MeasureFormText(closeAll, FormFont::Small) - 2;
    AddText(place, closeAll, Tone::Accent, FormFont::Small, OneLine | DT_RIGHT, CloseAllItem);
    return place.bottom;
}

void CActPopupControl::OnClick(CXTPPopupItem* item)
{
    if (HasJustCome(*this))
        return TellGone(*this);
    int id = item->GetID(), y = item->GetRect().top;
    if (id == CloseAllItem) {
        // Cards that came under the pointer and were not laid out are still Untold and stay; those
        // merely counted in the footer have top 0 and go.
        std::erase_if(m_cards, [](auto& each) { return each.top != Card::Untold; });
        ShowRest();
        return NoteReplaced(*this);
    }
    // bottom is exclusive, as the next card or the footer starts there.
    auto card = std::ranges::find_if(m_cards, [=](auto& each) { return y >= each.top && y < each.bottom; });
    if (card == m_cards.end())
        return;
    // The copy outlives the card, should the callback lead to its removal.
    if (id == DetailsItem)
        return m_openDetails(COrder(card->report));
    m_cards.erase(card);
    ShowRest();
}
