/*
 * Shows a gallery of strategies as tiles in a scrolling page and hands the legs of the chosen one
 * to the order page. The tiles are loaded once from the layout XML, placed by LayOut and painted
 * with the scroll offset, so layout has to follow each scroll. Choices come from a tile's two
 * buttons or, for tiles without buttons, from a click on the tile; both ways end in Pick.
 */
#include "trade/strategy/ViewStrategy.h"

#include "libs/text/Texts.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/adapt.h"
#include "platform/win/scrollpart.h"
#include "shell/AppValues.h"
#include "trade/strategy/StrategyLegs.h"

IMPLEMENT_DYNCREATE(CViewStrategy, CViewStrategyBaseFooter)

namespace {

constexpr UINT WM_DISCLAIM = WM_USER + 0x273;
// The 50 IDs are enough for the buttons of 25 tiles.
constexpr UINT FirstButton = 740, LastButton = 789; // a tile has two: its suggestion, its comparison
constexpr UINT QuickPickTip = 45182, CompareTip = 45183, DisclaimerText = 45184;

}

BEGIN_MESSAGE_MAP(CViewStrategy, CViewStrategyBaseFooter)
ON_WM_CREATE()
ON_WM_LBUTTONDOWN()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_COMMAND_RANGE(FirstButton, LastButton, OnStrategyButton)
ON_MESSAGE(WM_DISCLAIM, OnDisclaim)
END_MESSAGE_MAP()

int CViewStrategy::OnCreate(CREATESTRUCT* create)
{
    // The page paints its tiles under the buttons, which are child windows; clipping keeps it from
    // painting over them.
    ModifyStyle(0, WS_CLIPCHILDREN | WS_VSCROLL);
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    return CViewStrategyBaseFooter::OnCreate(create) == -1 || !m_buttonTip.Create(this) ? -1 : 0;
}

void CViewStrategy::DoPropExchange(CXTPPropExchange* exchange)
{
    auto* node = dynamic_cast<CXTPPropExchangeXMLNode*>(exchange);
    // The tiles are loaded once; a later exchange, or one that saves, leaves them alone.
    if (!node || !exchange->IsLoading() || !m_gallery.IsEmpty())
        return;
    m_gallery.Load(node->GetNode(), static_cast<UINT>(GetViewData()));
    for (UINT id = FirstButton; auto& tile : m_gallery.GetTiles()) {
        // The bound keeps the second ID, id + 1, within the range too: the last pair is 788 and
        // 789.
        if (tile->Type == 0 && id < LastButton)
            tile->CreateButtons(this, id, id + 1);
        // Tiles without buttons use up their IDs as well, so that a tile's index can be worked out
        // from a button's ID.
        id += 2;
    }
}

void CViewStrategy::OnInitialUpdate()
{
    CViewStrategyBaseFooter::OnInitialUpdate();
    // The flag is set as it is read, so a further initial update doesn't post the message again.
    if (!std::exchange(m_hasDisclaimed, true))
        PostMessage(WM_DISCLAIM); // once the page can be seen
}

LRESULT CViewStrategy::OnDisclaim(WPARAM, LPARAM)
{
    ShowMessageBoxById(this, DisclaimerText);
    return 0;
}

// ---- The tiles ----------------------------------------------------------------------------------------------------

void CViewStrategy::LayOut(CRect area)
{
    constexpr CSize Cell = CStrategyPane::CellSize;
    // The same with and without the scroll bar, or it would come and go.
    int width = CXTPWindowRect(this).Width() - ScrollBarPart::Thickness;
    // At least one column, however narrow the window, since the index is divided by this number.
    int columns = std::max<int>(width / Cell.cx, 1), index = 0;
    for (auto& tile : m_gallery.GetTiles()) {
        // With 3 columns, tile 4 goes to column 1 of row 1, both counted from 0.
        CPoint corner(index % columns * Cell.cx, index / columns * Cell.cy);
        tile->SetPaneRect({ corner, Cell }, GetScrollPosition().y);
        ++index;
    }
    // Rounded up to whole rows: 7 tiles in 3 columns make (7 + 2) / 3 = 3 rows.
    int height = (index + columns - 1) / columns * Cell.cy;
    if (GetTotalSize().cy != height)
        SetScrollSizes(MM_TEXT, { 0, height }, { 0, area.Height() }, { 0, Cell.cy / 4 });
}

void CViewStrategy::PaintBackground(CDC& dc, const CRect& area)
{
    CXTMemDC buffer(&dc, area, theme::Adapt(theme::Face));
    // The tile rectangles don't include scrolling, so the offset is applied here, and FindTile
    // adds it to the point instead.
    for (auto& tile : m_gallery.GetTiles())
        tile->Draw(buffer, m_gallery.GetPicture(*tile), { 0, -GetScrollPosition().y });
}

void CViewStrategy::OnVScroll(UINT code, UINT position, CScrollBar* bar)
{
    CViewStrategyBaseFooter::OnVScroll(code, position, bar);
    // Comes after the base class has scrolled, because the layout reads the new scroll position.
    LayOutPage();
}

BOOL CViewStrategy::OnMouseWheel(UINT keys, short delta, CPoint screen)
{
    BOOL isDone = CViewStrategyBaseFooter::OnMouseWheel(keys, delta, screen);
    LayOutPage();
    return isDone;
}

CStrategyPane* CViewStrategy::FindTile(CPoint point) const
{
    point.y += GetScrollPosition().y;
    auto found
        = std::ranges::find_if(m_gallery.GetTiles(), [&](auto& tile) { return tile->GetPaneRect().PtInRect(point); });
    return found == m_gallery.GetTiles().end() ? nullptr : found->get();
}

// ---- Picking ------------------------------------------------------------------------------------------------------

void CViewStrategy::Pick(CStrategyPane& tile, bool compares)
{
    m_buttonTip.HideTipWindow();
    // The page may be gone by the time the user has chosen; the legs are handed on only if it
    // still exists.
    WindowGuard alive(this);
    auto packs = StrategyGallery::Choose(tile, compares, *this);
    if (alive)
        HandToOrderPage(*this, MakeLegs(packs));
}

void CViewStrategy::OnStrategyButton(UINT id)
{
    // ID 743 gives index 1 and remainder 1: the comparison of the second tile. An ID with no tile
    // is ignored.
    if (auto index = (id - FirstButton) / 2; index < m_gallery.GetTiles().size())
        Pick(*m_gallery.GetTiles()[index], (id - FirstButton) % 2 != 0);
}

void CViewStrategy::OnLButtonDown(UINT flags, CPoint point)
{
    SetFocus();
    // Tiles of type 0 have buttons for this, so a click beside those does nothing but take the
    // focus.
    if (auto* tile = FindTile(point); tile && tile->Type != 0)
        Pick(*tile, false);
}

BOOL CViewStrategy::PreTranslateMessage(MSG* message)
{
    if (message->message == WM_KEYDOWN) {
        constexpr std::pair<WPARAM, UINT> keys[] { { VK_PRIOR, SB_PAGEUP }, { VK_NEXT, SB_PAGEDOWN },
            { VK_UP, SB_LINEUP }, { VK_DOWN, SB_LINEDOWN } };
        for (auto [key, code] : keys) {
            // The keys become scroll messages, so OnVScroll does the work, including the new
            // layout.
            if (message->wParam == key)
                SendMessage(WM_VSCROLL, code);
        }
    } else if (message->message == WM_MOUSEMOVE && !(message->wParam & (MK_LBUTTON | MK_RBUTTON))) {
        // Mouse moves over a button go to the button's window, so they are caught here before they
        // are dispatched.
        if (auto* child = FromHandle(message->hwnd); child && child->GetParent() == this)
            ShowButtonTip(*child);
    }
    return CViewStrategyBaseFooter::PreTranslateMessage(message);
}

void CViewStrategy::ShowButtonTip(const CWnd& button)
{
    auto id = static_cast<UINT>(button.GetDlgCtrlID());
    // A tip that is already visible is left alone, or each small move of the mouse would show it
    // again.
    if (id < FirstButton || id > LastButton || m_buttonTip.IsWindowVisible())
        return;
    // 0 for the suggestion and 1 for the comparison, which is also the step from the first title
    // text to the second.
    UINT action = (id - FirstButton) % 2;
    m_buttonTip.SetTipText(GetString(texts::QuickPick + action), GetString(action ? CompareTip : QuickPickTip));
    CPoint pointer;
    ::GetCursorPos(&pointer);
    m_buttonTip.ShowTipWindow(CXTPWindowRect(&button), pointer);
}
