/*
 * Shows one news article in a tool window over its main frame, with buttons to save, print, mail
 * and resize the text. CNewsWindows takes the requests of a frame, creates the bar at the first
 * one that needs it and passes the news on. The bar keeps either an item or a stock's news record,
 * never both, and makes a NewsArticle from it for m_text. When the detail of the kept news
 * arrives, OnDataNotify makes the article afresh. Print, mail and save work on the article that
 * m_text holds.
 */
#include "news/text/NewsBar.h"

#include "libs/controls/FontRef.h"
#include "libs/files/CheckFileName.h"
#include "libs/mini/MiniWV.h"
#include "libs/program/Common.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/text/Texts.h"
#include "news/text/NewsMapi.h"
#include "news/text/NewsWindow.h"
#include "news/text/StockMenu.h"
#include "platform/dlg/common.h"
#include "platform/file/file.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr UINT TextId = 9580, FirstButtonText = 47349, PageTypeText = 47348, NotSavedText = 47356,
               NotPrintedText = 61581;
constexpr UINT ButtonStrip = 9600;
constexpr int ButtonHeight = 24, PictureSize = 16, ButtonPadding = 16;

}

BEGIN_MESSAGE_MAP(CQoNewsBar, CWnd)
ON_WM_SIZE()
ON_WM_CLOSE()
ON_WM_DESTROY()
ON_COMMAND(Save, OnSave)
ON_COMMAND(Print, OnPrint)
ON_COMMAND(Mail, OnMail)
ON_COMMAND_RANGE(LargerFont, DefaultFont, OnFont)
ON_COMMAND(Close, OnClose)
ON_MESSAGE(WM_RW_NOTIFY, OnDataNotify)
END_MESSAGE_MAP()

CQoNewsBar::CQoNewsBar(IFeatureFrame& frame)
    : m_frame(frame)
    , m_text({ .onActivated = [] {},
          .onStock = [this](auto& symbol) { m_frame.OpenSymbolChartPage(symbol, 1); },
          .onStockMenu = [this](auto& symbol) { ShowStockMenu(m_frame.GetWnd(), symbol); } })
{
}

bool CQoNewsBar::CreateBar()
{
    // Created hidden and without a size; Place gives it one when the first news is shown.
    if (!CreateEx(WS_EX_TOOLWINDOW, AfxRegisterWndClass(0, LoadCursor(IDC_ARROW), GetSysColorBrush(COLOR_BTNFACE)), "",
            WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN, CRect(), m_frame.GetWnd(), 0)
        || !m_text.Create(this, TextId))
        return false;
    // Command, caption and picture all count up with i, so the three have to be in the same order:
    // the button at i = 2 gets the id Save + 2, the text 47351 and picture 2.
    for (UINT i = 0; i < ButtonCount; ++i) {
        auto& button = m_buttons[i];
        if (!button.Create(GetString(FirstButtonText + i), WS_CHILD | WS_VISIBLE | BS_LEFT, CRect(), this, Save + i))
            return false;
        button.SetBitmap(ButtonStrip, PictureSize, PictureSize, static_cast<int>(i));
        button.SetStyle(2);
    }
    // The saved size has to be set before ApplyLook hands the font to the text.
    if (auto* parameters = Services().GetSysParam())
        m_font.SetSize(parameters->GetNewsFontSize());
    if (GetSymbolHub())
        GetSymbolHub()->AddNotifyWnd(m_hWnd);
    ApplyLook();
    return true;
}

void CQoNewsBar::OnDestroy()
{
    if (GetSymbolHub())
        GetSymbolHub()->RemoveNotifyWnd(m_hWnd);
    CWnd::OnDestroy();
}

void CQoNewsBar::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // Creating the window sends sizes before there are buttons. They are made in order, so a
    // handle on the last one means that all exist.
    if (type == SIZE_MINIMIZED || !m_buttons.back().GetSafeHwnd())
        return;
    CClientDC dc(this);
    int x = 0;
    for (auto& button : m_buttons) {
        CString caption;
        button.GetWindowText(caption);
        // A caption 40 pixels wide makes a button of 40 + 16 + 16 = 72, and the next one starts at
        // 72.
        int buttonWidth = dc.GetTextExtent(caption).cx + PictureSize + ButtonPadding;
        button.MoveWindow(x, 0, buttonWidth, ButtonHeight);
        x += buttonWidth;
    }
    m_text.MoveWindow(0, ButtonHeight, width, std::max(height - ButtonHeight, 0));
}

// ---- What it shows ------------------------------------------------------------------------------------------------

void CQoNewsBar::ShowNews(const CNewsItem& item, const CString& symbol)
{
    // Dropping the other kind keeps a late detail for the earlier news from replacing this one.
    // The item is copied, since OnDataNotify needs it after the caller is done.
    m_stockNews.reset();
    m_item = item;
    m_symbol = symbol;
    Show(NewsArticle::Of(*m_item, m_symbol));
}

void CQoNewsBar::ShowSymbolNews(const RwStockNews& news)
{
    m_item.reset();
    m_stockNews = news;
    Show(NewsArticle::Of(news));
}

void CQoNewsBar::Show(NewsArticle news)
{
    ApplyLook(); // its colors are those of the frame
    SetWindowText(news.title);
    m_text.Show(std::move(news));
    // A bar that is already open stays where the user has put it.
    if (!IsWindowVisible())
        Place();
    ShowWindow(SW_SHOW);
    m_text.SetFocus();
}

// Over its frame, and as large as a text needs.
void CQoNewsBar::Place()
{
    CRect frame, place;
    m_frame.GetWnd()->GetWindowRect(frame);
    GetWindowRect(place);
    // An earlier size is kept unless it is empty or narrower than a quarter of the frame. For a
    // frame of 1000 by 800 the new size is 600 by 480, and the bar goes 100 to the right of and
    // 200 below the frame's corner.
    if (place.IsRectEmpty() || place.Width() < frame.Width() / 4)
        place = { 0, 0, frame.Width() * 3 / 5, frame.Height() * 3 / 5 };
    place.MoveToXY(frame.left + frame.Width() / 10, frame.top + frame.Height() / 4);
    MoveWindow(place);
}

LRESULT CQoNewsBar::OnDataNotify(WPARAM kind, LPARAM payload)
{
    auto notify = DataNotify::FromMessage(kind, payload);
    // Goes to m_text directly and not through Show, so that an arriving text doesn't bring up a
    // hidden bar, move it or take the focus.
    if (auto* key = notify.GetKind() == RWS_NewsDetail ? notify.AsNews() : nullptr;
        key && m_item && m_item->Matches(*key))
        m_text.Show(NewsArticle::Of(*m_item, m_symbol));
    auto* key = notify.GetKind() == RWS_SymbolNewsDetail ? notify.AsSymbolNews() : nullptr;
    // Number, stock and date must all agree. Wrapping one side in a CString makes these
    // comparisons of text.
    if (key && m_stockNews && m_stockNews->seq == key->seq && CString(m_stockNews->symbol) == key->symbol
        && CString(m_stockNews->date) == key->date)
        m_text.Show(NewsArticle::Of(*m_stockNews));
    return 0;
}

// ---- Its buttons --------------------------------------------------------------------------------------------------

void CQoNewsBar::ApplyLook()
{
    // Without a color set the colors from the last call stay in use.
    if (auto* colors = GetColorSetOf(m_frame.GetWnd()))
        m_colors.ApplyStyle(colors->GetStyleColumn());
    m_text.SetLook(m_colors, m_font.GetFontRef());
}

void CQoNewsBar::OnFont(UINT id)
{
    if (id == LargerFont)
        m_font.Enlarge();
    else if (id == SmallerFont)
        m_font.Shrink();
    else
        m_font.ResetToDefault();
    // Stored so that a bar created later starts with this size, which CreateBar reads.
    if (auto* parameters = Services().GetSysParam())
        parameters->SetNewsFontSize(m_font.GetSize());
    ApplyLook();
}

void CQoNewsBar::OnPrint()
{
    // Messages can be handled while printing goes on, and the bar may be destroyed by one. The
    // guard is asked before the bar is used again as the owner of a message.
    WindowGuard alive(this);
    if (!m_text.Print(m_text.GetNews().title) && alive)
        qoShowMessage(this, NotPrintedText, MB_ICONEXCLAMATION);
}

void CQoNewsBar::OnMail()
{
    CSingleDBChecker checker;
    // The title is empty until some news has been shown, and then nothing is mailed.
    if (checker.Check(this) && !m_text.GetNews().title.IsEmpty())
        SendNewsByMail(this, m_text.GetNews());
}

void CQoNewsBar::OnSave()
{
    CSingleDBChecker checker;
    if (!checker.Check(this))
        return;
    auto& news = m_text.GetNews();
    auto page = news.MakePage(); // while the dialog is open, another news may come
    WindowGuard alive(this);
    // While this is set, OnFrameRequest leaves the text alone.
    m_isSaving = true;
    CFileDialog dialog(FALSE, "htm", CCheckFileName::MakeFileName(news.title), OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
        GetString(PageTypeText) + " (*.htm)|*.htm||", this);
    auto result = dialog.DoModal();
    // The bar may have been destroyed while the dialog was open, so no member may be touched
    // before this test.
    if (!alive)
        return;
    m_isSaving = false;
    // Cancelling is silent; the message appears just when the file couldn't be written.
    if (result == IDOK && !WriteWholeFile(dialog.GetPathName(), page))
        qoShowMessage(this, NotSavedText, MB_ICONEXCLAMATION);
}

// ---- One in each main frame ---------------------------------------------------------------------------------------

namespace {

class CNewsWindows : public CFrameFeature, public INewsWindow {
public:
    using CFrameFeature::CFrameFeature;

    void DestroyWindows() override
    {
        if (m_bar.GetSafeHwnd())
            m_bar.DestroyWindow();
    }
    void OnLogout() override { Hide(); }
    void ShowNews(const CNewsItem& item, const CString& symbol) override
    {
        // Without a given symbol the stock is chosen from the item. An empty choice leaves the
        // earlier m_chosenStock as it was.
        if (auto stock = symbol.IsEmpty() ? ChooseStockOf(item, FrameWnd()) : CString(); !stock.IsEmpty())
            m_chosenStock = stock;
        if (Prepare())
            m_bar.ShowNews(item, symbol);
    }
    void ShowSymbolNews(const RwStockNews& news) override
    {
        if (Prepare())
            m_bar.ShowSymbolNews(news);
    }
    void Hide() override
    {
        if (m_bar.GetSafeHwnd())
            m_bar.ShowWindow(SW_HIDE);
    }
    CString GetChosenStock() const override
    {
        // The choice holds while the frame still shows that stock. If 2330 was chosen and the
        // frame has moved on to another symbol, the answer is empty.
        return Frame().GetCurrentSymbolText() == m_chosenStock ? m_chosenStock : CString();
    }

private:
    // The handle is empty before the first use and again after DestroyWindows, so the bar is
    // created when it is next needed.
    bool Prepare() { return m_bar.GetSafeHwnd() || m_bar.CreateBar(); }
    LRESULT OnFrameRequest(WPARAM request, LPARAM headline);

    CQoNewsBar m_bar { Frame() };
    CString m_chosenStock;

    DECLARE_MESSAGE_MAP()
};

}

REGISTER_FEATURE(CNewsWindows)

BEGIN_MESSAGE_MAP(CNewsWindows, CFrameFeature)
ON_MESSAGE(WM_FRAME_REQUEST, OnFrameRequest)
END_MESSAGE_MAP()

// From windows outside the frame, which don't replace a text that is being saved.
LRESULT CNewsWindows::OnFrameRequest(WPARAM request, LPARAM headline)
{
    constexpr WPARAM ShowHeadline = 2, HideNews = 3;
    if (request == HideNews)
        Hide();
    // Answers 1 for a request that it knows and 0 for others, including a request to show without
    // a headline.
    if (request != ShowHeadline || !headline)
        return request == HideNews;
    // The headline is a pointer that is read during this call, so it must stay valid until the
    // call returns. A request that comes during saving is dropped, yet still answered with 1.
    if (!m_bar.IsSaving())
        ShowNews(CNewsItem(*reinterpret_cast<const RwNewsHeadline*>(headline)), {});
    return 1;
}
