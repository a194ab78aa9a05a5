/*
 * Puts a symbol box over the name in a pane's title and sends what is entered there to the page.
 * TrackHover creates the bar and starts its delayed display; WM_SYMBOLBAR_DUE then makes the bar
 * place itself where the owner's callback says the name is. Execution of the box leads to Enter,
 * loss of the focus to Hide. The bar may exist without a window, so its handle is tested before
 * use.
 */
#include "pages/pane/TitleSymbolEntry.h"

#include "libs/controls/FontRef.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/PaneWnd.h"
#include "shell/AppValues.h"
#include "ui/SymbolEditToolBar.h"
#include "ui/SymbolSearchBox.h"
#include "util/ColorSet.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

// Posted by the bar to itself, so that the focus is looked at only after it has arrived at its new
// window.
constexpr UINT WM_FOCUSLEFT = WM_USER + 0x268;

CPaneWnd* FindPaneOf(CWnd* window)
{
    // The window itself counts too. The loop ends at a pane or at null, which makes the
    // static_cast below valid.
    while (window && !dynamic_cast<CPaneWnd*>(window))
        window = window->GetParent();
    return static_cast<CPaneWnd*>(window);
}

bool IsOffered(CWnd& owner)
{
    auto* parameters = Services().GetSysParam();
    auto* pane = FindPaneOf(&owner);
    return parameters && parameters->SymbolToolBar && pane && pane->GetActivePaneOfPage() == pane;
}

}

// Its own site, so that the owner needs no handlers.
class CTitleSymbolEntry::Bar : public CQOSymbolEditToolBar {
public:
    explicit Bar(CTitleSymbolEntry& entry)
        : m_entry(entry)
    {
        // If creation fails, the object stays without a window, and the entry then never shows it.
        if (!CreateSymbolBar(&entry.m_owner))
            return;
        SetOwnerSite(this);
        // Leaving the box must only close it, not enter what was typed so far.
        GetSymbolCombo()->SetExecuteOnKillFocus(false);
        HideBar(true);
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_SYMBOLBAR_DUE)
            return Show(), 1;
        if (message == WM_NOTIFY && reinterpret_cast<NMHDR*>(lParam)->code == XTP_NOTIFY_EXECUTE)
            return Enter(), 1;
        if (message == WM_COMMAND && HIWORD(wParam) == EN_KILLFOCUS)
            PostMessage(WM_FOCUSLEFT);
        // The focus may just have moved to another part of the combo or to its open list; the box
        // stays then.
        if (message == WM_FOCUSLEFT && !IsComboWindow(GetFocus()) && !GetSymbolCombo()->IsDropped())
            m_entry.Hide();
        return CQOSymbolEditToolBar::WindowProc(message, wParam, lParam);
    }

    void Show()
    {
        auto title = m_entry.m_describe();
        auto* colors = GetColorSetOf(&m_entry.m_owner);
        // Asked again here, since another pane may have become active since the hover began.
        if (!IsOffered(m_entry.m_owner) || !colors || !title.font)
            return HideBar(true);
        SetBackColor(colors->GetColor(ColorPaneBack));
        SetTextColor(colors->GetColor(ColorPlain));
        SetBarFont(title.font->GetFont());
        SetSymbolText(title.symbol);
        // The box covers at least the whole name: a name 120 wide with a symbol that needs 90
        // gives 120.
        ApplyToCombo(std::max(title.place.Width(), MeasureComboWidth(title.symbol)));
        MoveWindow(CRect(title.place.TopLeft(), CalcLayout()));
        PlaceControls();
        ShowBar(false, true);
    }

    void Enter()
    {
        CString symbol;
        auto* pane = FindPaneOf(&m_entry.m_owner);
        WindowGuard alive(&m_entry.m_owner); // the page may close under the search
        if (!pane || !ResolveSymbol(symbol) || !alive)
            return;
        // Compared without regard to case, so "abc" entered over "ABC" just closes the box and
        // sends nothing.
        bool differs = symbol.CompareNoCase(m_entry.m_describe().symbol) != 0;
        m_entry.Hide();
        if (!differs)
            return;
        if (auto* page = pane->GetPageView())
            SendSymbol(*page, symbol); // as any other symbol box does: tabs and linked panes follow
        else
            SendSymbol(*pane, symbol);
    }

    CTitleSymbolEntry& m_entry;
};

CTitleSymbolEntry::CTitleSymbolEntry(CWnd& owner, std::function<Title()> describe)
    : m_owner(owner)
    , m_describe(std::move(describe))
{
}

CTitleSymbolEntry::~CTitleSymbolEntry()
{
    // The window goes while the Bar is still whole, because its WindowProc handles messages during
    // destruction.
    if (m_bar && m_bar->GetSafeHwnd())
        m_bar->DestroyWindow();
}

void CTitleSymbolEntry::TrackHover(bool isOverName)
{
    // Once the box is up, the mouse no longer matters; only entering a symbol or losing the focus
    // closes it.
    if (IsShown())
        return;
    if (!isOverName || !IsOffered(m_owner))
        return Hide();
    if (!m_bar)
        m_bar = std::make_unique<Bar>(*this);
    if (m_bar->GetSafeHwnd())
        m_bar->ShowBar(true, false);
}

void CTitleSymbolEntry::Hide()
{
    if (!m_bar || !m_bar->GetSafeHwnd())
        return;
    // The focus goes back to the pane first, or it would stay in a box that is hidden.
    if (auto* pane = FindPaneOf(&m_owner); pane && m_bar->IsComboWindow(CWnd::GetFocus()))
        pane->SetFocus();
    m_bar->HideBar(true);
}

bool CTitleSymbolEntry::IsShown() const
{
    return m_bar && m_bar->GetSafeHwnd() && m_bar->IsVisible();
}

CRect CTitleSymbolEntry::GetRect() const
{
    CRect place;
    if (IsShown()) {
        m_bar->GetWindowRect(place);
        m_owner.ScreenToClient(place);
    }
    return place;
}
