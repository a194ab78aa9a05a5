/*
 * Shows each report in a pop-up window of its own. ActPopups owns the windows, and each window
 * refers back to the list, so it must not outlive it. A click or a change of state reaches the
 * window's Notify, which hands it to OnClick or OnClosed in the list; OnClosed takes a closed
 * window out and destroys it. Show builds, times and places a window, and stores it once it is on
 * screen.
 */
#include "trade/notices/ActPopups.h"

#include "libs/text/Texts.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "ui/PopupStack.h"

namespace {

enum : UINT {
    OrderTitle = 37235,
    FillTitle = 37236,
    DetailsText = 37238,
    FailureTitle = 37239,
};

constexpr int Width = 282, UsualHeight = 168, TallHeight = 198;
constexpr int Margin = 5, LineGap = 6;
constexpr UINT CloseIcon = 6545;
constexpr int Opacity = 242;
constexpr std::size_t MostPopups = 48; // more than a screen holds; the lists keep the older reports

constexpr COLORREF Black = RGB(0, 0, 0), Frame = RGB(236, 233, 217), Border = RGB(172, 168, 153);
constexpr COLORREF BuyBand = RGB(254, 244, 244), SellBand = RGB(225, 244, 253);
constexpr COLORREF BuyInk = RGB(255, 50, 50), SellInk = RGB(39, 92, 200);

UINT TitleOf(DWORD flags)
{
    if (flags & OFT_ORDER)
        return flags & OFT_FAILED ? FailureTitle : OrderTitle;
    return flags & OFT_FILL ? FillTitle : texts::ActiveReports;
}

}

class CActPopupControl : public CXTPPopupControl {
public:
    CActPopupControl(ActPopups& list, const COrder& report, const ReportContent& content, int leastHeight);

    const COrder& GetReport() const { return m_report; }

private:
    CXTPPopupItem* AddText(const CRect& rect, const CString& text, COLORREF ink = Black, int id = 0, int size = 15);
    void Notify(int code, LPARAM param) override;

    ActPopups& m_list;
    COrder m_report;
};

CActPopupControl::CActPopupControl(ActPopups& list, const COrder& report, const ReportContent& content, int leastHeight)
    : m_list(list)
    , m_report(report)
{
    // Background and band are added first to lie beneath the rest, and sized last, when the height
    // of the texts is known.
    auto* background = AddItem(new CXTPPopupItem(CRect(), Frame, Border));
    auto* band = AddItem(new CXTPPopupItem(CRect(),
        report.IsBuy()        ? BuyBand
            : report.IsSell() ? SellBand
                              : Frame,
        Border));
    auto* title = AddText({ Margin, 0, 190, 25 }, GetString(TitleOf(report.m_dwOFT)));
    title->SetBold(TRUE);
    title->SetTextAlignment(DT_VCENTER | DT_SINGLELINE);
    AddText({ 194, 4, 259, 22 }, GetString(texts::CloseAll), Black, ActPopups::CloseAllItem)->SetUnderlined(TRUE);
    AddItem(new CXTPPopupItem({ 261, 4, 277, 20 }, LoadIcon(CloseIcon), { 16, 16 }, ActPopups::CloseItem, TRUE));
    AddItem(new CXTPPopupItem({ 12, 30, 44, 62 }, LoadIcon(GetReportLook(report).icon), { 32, 32 }));
    AddText({ 222, 27, Width, 45 }, GetString(DetailsText), Black, ActPopups::DetailsItem);
    AddText({ 50, 45, Width, 63 }, content.time);

    int top = 70;
    // Each line starts with no height and grows to its text, and the next begins 6 below it: a
    // title that ends at 92 puts the order at 98.
    for (auto* text : { &content.title, &content.order, &content.detail }) {
        bool isTitle = text == &content.title;
        auto ink = report.IsBuy() ? BuyInk : report.IsSell() ? SellInk : Black;
        auto* line = AddText({ 8, top, 274, top }, *text, ink, 0, isTitle ? 18 : 15);
        line->SetBold(isTitle);
        line->CalculateHeight();
        top = line->GetRect().bottom + LineGap;
    }
    int height = std::max(leastHeight, top + Margin);
    background->SetRect({ 0, 0, Width, height });
    band->SetRect({ Margin, 25, Width - Margin, height - Margin });
    SetPopupSize({ Width, height });
    SetPopupAnimation(xtpPopupNoAnimation);
    SetTransparency(Opacity);
    SetAllowMove(TRUE);
}

CXTPPopupItem* CActPopupControl::AddText(const CRect& rect, const CString& text, COLORREF ink, int id, int size)
{
    LOGFONT face;
    CFont("Arial", size).GetLogFont(&face);
    auto* item = AddItem(new CXTPPopupItem(rect, text, ink, id));
    item->SetTextFont(face);
    return item;
}

void CActPopupControl::Notify(int code, LPARAM param)
{
    // param is an item only with this code. OnClosed may destroy this window, so nothing here may
    // touch a member after that call.
    constexpr int ItemClicked = 1;
    if (code == ItemClicked)
        m_list.OnClick(*this, reinterpret_cast<CXTPPopupItem*>(param)->GetID());
    else if (GetPopupState() == xtpPopupClosed)
        m_list.OnClosed(*this);
}

ActPopups::ActPopups(std::function<void(const COrder&)> openDetails)
    : m_openDetails(std::move(openDetails))
{
}

ActPopups::~ActPopups()
{
    Clear();
}

void ActPopups::Show(CWnd* owner, const COrder& report, const ReportContent& content, bool isTall, int seconds)
{
    // At 48 the oldest is destroyed at once, so the new one makes 48 again.
    if (m_popups.size() >= MostPopups)
        OnClosed(*m_popups.front());
    auto popup = std::make_unique<CActPopupControl>(*this, report, content, isTall ? TallHeight : UsualHeight);
    popup->SetShowDelay(static_cast<UINT>(std::max(seconds, 0)) * 1000);
    popup->SetPopupPos(PlaceActPopup(popup->GetPopupSize(), owner));
    // A window that fails to show isn't stored and is destroyed with popup.
    if (popup->Show(owner))
        m_popups.push_back(std::move(popup));
}

void ActPopups::CloseAll()
{
    // List returns a copy of the pointers, so the loop holds even when a Close leads to OnClosed
    // and m_popups shrinks.
    for (auto* popup : List())
        popup->Close();
}

void ActPopups::Clear()
{
    // m_popups is empty before the windows are destroyed, so an OnClosed from one of them finds
    // nothing to erase.
    std::exchange(m_popups, {}).clear();
}

std::vector<CXTPPopupControl*> ActPopups::List() const
{
    std::vector<CXTPPopupControl*> popups;
    for (auto& popup : m_popups)
        popups.push_back(popup.get());
    return popups;
}

void ActPopups::OnClick(CActPopupControl& popup, int item)
{
    // The report is copied because the window may go while the details open. Any id other than
    // these two closes the window.
    if (item == CloseAllItem)
        CloseAll();
    else if (item == DetailsItem)
        m_openDetails(COrder(popup.GetReport()));
    else
        popup.Close();
}

void ActPopups::OnClosed(CActPopupControl& popup)
{
    auto found = std::ranges::find(m_popups, &popup, &std::unique_ptr<CActPopupControl>::get);
    if (found == m_popups.end())
        return;
    // Taken out of the list first and destroyed at the end of the scope, so a second call on the
    // way finds nothing. The popup reference is dead afterwards.
    auto closed = std::move(*found);
    m_popups.erase(found);
}
