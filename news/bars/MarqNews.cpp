/*
 * Turns buffered headlines into items that run through the ticker. The marquee asks TakeNextItem
 * for one item at a time, and each item shares ownership of its headline. It can thus still open
 * the right text after the buffer has moved on.
 */
#include "news/bars/MarqNews.h"

#include "news/text/NewsWindow.h"
#include "pages/settings/ModeData.h"

namespace {

class CMarqNewsItem : public CMarqueeItem {
public:
    explicit CMarqNewsItem(NewsItem news)
        : CMarqueeItem({ .leading = 20, .between = 10 })
        , m_news(std::move(news))
    {
        // Takes the first four digits of the time: 091500 becomes 09:15.
        CString time = m_news->record.Time;
        m_cells = { { .text = time.Left(2) + ":" + time.Mid(2, 2), .part = TimePart },
            { .text = m_news->GetTitle(), .part = TitlePart } };
    }

    const CNewsItem& GetNews() const { return *m_news; }
    CString GetToolTipText(int part) const override { return part == TitlePart ? m_news->GetTitle() : CString(); }

private:
    enum Part { TimePart = 1, TitlePart = 2 };

    CRect GetHotLine(int) const override
    {
        // The line is one pixel high and runs under time and title together, whichever part is
        // meant.
        auto line = GetPartRect(TimePart) | GetPartRect(TitlePart);
        line.top = line.bottom - 1;
        return line;
    }

    NewsItem m_news;
};

}

IMPLEMENT_DYNCREATE(CMarqNews, CMarquee)

BOOL CMarqNews::Create(CWnd* pane, UINT id)
{
    if (!CMarquee::Create(pane, id))
        return FALSE;
    // The ticker starts hidden and suspended, so it does not run before its pane wants it.
    ShowWindow(SW_HIDE);
    CMarquee::Suspend(true);
    SetScrollState(true);
    return TRUE;
}

void CMarqNews::ReloadNews(const CNewsArray* news)
{
    // Clearing also forgets the last headline seen, so the whole list counts as new in the Update
    // below.
    m_news.Clear();
    ResetItems();
    m_news.Update(news);
}

std::unique_ptr<CMarqueeItem> CMarqNews::TakeNextItem()
{
    auto news = m_news.TakeNext();
    // Null tells the marquee that there is no headline to show.
    return news ? std::make_unique<CMarqNewsItem>(std::move(news)) : nullptr;
}

MarqueeFonts CMarqNews::GetFonts() const
{
    // Before SetModeData there are no settings, and both fonts are null.
    auto* font = m_settings ? FitFonts(m_settings->GetChosenFont()).text : nullptr;
    return { font, font };
}

void CMarqNews::OnBackgroundMenu(CPoint screen)
{
    // The pane shows the menu. The message has the form of WM_CONTEXTMENU, with the window in
    // wParam and the screen position in lParam.
    GetParent()->SendMessage(WM_CONTEXTMENU, reinterpret_cast<WPARAM>(m_hWnd), MAKELPARAM(screen.x, screen.y));
}

void CMarqNews::OnItemReleased(const CMarqueeItem& item, int)
{
    if (auto* window = GetNewsWindow(this))
        window->ShowNews(static_cast<const CMarqNewsItem&>(item).GetNews());
}
