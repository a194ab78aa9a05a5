/*
 * Moves and stretches a window's children by shares of its growth, and builds on this a dialog
 * with a smallest size and a grip. Init records the client size and the place of each control;
 * Resize works out new places from these records and not from the last layout, so rounding errors
 * don't add up. The dialog calls Init once its controls exist and Resize with each WM_SIZE; sizes
 * that arrive before Init are ignored.
 */
#include "platform/toolkit/dialogs/ResizeDialog.h"

#include "platform/win/theme.h"

#include <cmath>

namespace {

constexpr int GripSize = 12;

}

// ---- Anchors ----------------------------------------------------------------------------------------------------

CWnd* CXTResize::FindControl(const Item& item) const
{
    // A rule made for a window ends with that window, while one made by id looks the control up
    // anew each time.
    if (item.window)
        return ::IsWindow(item.window) ? CWnd::FromHandle(item.window) : nullptr;
    return m_window->m_hWnd ? m_window->GetDlgItem(item.id) : nullptr;
}

void CXTResize::TakePlace(Item& item)
{
    auto* control = FindControl(item);
    if (!control)
        return;
    control->GetWindowRect(item.place);
    m_window->ScreenToClient(item.place);
    // The place goes with the size of the last layout, from which later growth is counted.
    item.windowSize = m_size;
    item.hasPlace = true;
}

void CXTResize::Add(Item item)
{
    // A new rule replaces the older one for the same window or the same id. Rules by window and
    // rules by id don't replace each other.
    std::erase_if(m_items,
        [&](auto& other) { return item.window ? other.window == item.window : !other.window && other.id == item.id; });
    if (m_isInitialized)
        TakePlace(item);
    m_items.push_back(item);
}

void CXTResize::SetResize(int id, CXTResizePoint topLeft, CXTResizePoint bottomRight)
{
    Add({ .id = id, .topLeft = topLeft, .bottomRight = bottomRight });
}

void CXTResize::SetResize(CWnd* control, CXTResizePoint topLeft, CXTResizePoint bottomRight)
{
    if (control && control->m_hWnd)
        Add({ .id = control->GetDlgCtrlID(),
            .window = control->m_hWnd,
            .topLeft = topLeft,
            .bottomRight = bottomRight });
}

void CXTResize::RemoveControl(int id)
{
    // Also drops rules made for a window, as these carry its id.
    std::erase_if(m_items, [id](auto& item) { return item.id == id; });
}

void CXTResize::Init()
{
    // A second run would take places already moved as the starting ones.
    if (m_isInitialized || !m_window->m_hWnd)
        return;
    CRect client, window;
    m_window->GetClientRect(client);
    m_window->GetWindowRect(window);
    m_size = client.Size();
    // A minimum set before Init stands.
    if (m_minimumSize == SIZE {})
        m_minimumSize = window.Size();
    m_isInitialized = true;
    for (auto& item : m_items)
        TakePlace(item);
}

void CXTResize::Resize()
{
    if (!m_isInitialized)
        return;
    CRect client, window;
    m_window->GetClientRect(client);
    // There is no client area, as when minimized, so the last layout is kept.
    if (client.IsRectEmpty())
        return;
    CSize size = client.Size();
    // What a window manager made smaller than allowed is cut off, not squeezed.
    if (!(m_window->GetStyle() & WS_CHILD)) {
        m_window->GetWindowRect(window);
        // The minimum includes the frame, the layout doesn't: with a minimum of 300 and a frame of
        // 16 the controls are placed for a width of at least 284.
        CSize frame = window.Size() - size;
        size = { std::max(size.cx, m_minimumSize.cx - frame.cx), std::max(size.cy, m_minimumSize.cy - frame.cy) };
    }
    for (auto& item : m_items) {
        // A control created since the last layout is taken up now. m_size must still hold the
        // former size here, so it is updated only after the loop.
        if (!item.hasPlace)
            TakePlace(item);
        auto* control = FindControl(item);
        if (!control || !item.hasPlace)
            continue;
        CSize growth = size - item.windowSize;
        // With a growth of 40 and a share of 0.5 an edge moves by 20.
        auto moved = [](int from, int by, double share) { return from + static_cast<int>(std::lround(by * share)); };
        CRect place {
            moved(item.place.left, growth.cx, item.topLeft.x),
            moved(item.place.top, growth.cy, item.topLeft.y),
            moved(item.place.right, growth.cx, item.bottomRight.x),
            moved(item.place.bottom, growth.cy, item.bottomRight.y),
        };
        // When the window shrinks, the right edge may pass the left one; the control then gets a
        // width of 0, not a negative one.
        place.right = std::max(place.left, place.right);
        place.bottom = std::max(place.top, place.bottom);
        control->MoveWindow(place);
    }
    m_size = size;
}

void CXTResize::LimitSize(MINMAXINFO& info) const
{
    info.ptMinTrackSize = { m_minimumSize.cx, m_minimumSize.cy };
    // 0 leaves the system's limit for that direction.
    if (m_maximumSize.cx)
        info.ptMaxTrackSize.x = m_maximumSize.cx;
    if (m_maximumSize.cy)
        info.ptMaxTrackSize.y = m_maximumSize.cy;
}

// ---- The dialog -------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CXTResizeDialog, CDialog)

BEGIN_MESSAGE_MAP(CXTResizeDialog, CDialog)
ON_WM_SIZE()
ON_WM_GETMINMAXINFO()
ON_WM_NCHITTEST()
END_MESSAGE_MAP()

BOOL CXTResizeDialog::OnInitDialog()
{
    BOOL setsFocus = CDialog::OnInitDialog();
    // Must follow the base class, so that the controls are there to be recorded.
    Init();
    return setsFocus;
}

void CXTResizeDialog::OnSize(UINT type, int width, int height)
{
    CDialog::OnSize(type, width, height);
    if (type == SIZE_MINIMIZED)
        return;
    Resize();
    // The grip moves with the corner, and its old dots have to be erased.
    if (HasGrip())
        Invalidate();
}

void CXTResizeDialog::OnGetMinMaxInfo(MINMAXINFO* info)
{
    if (IsInitialized() && !(GetStyle() & WS_CHILD))
        LimitSize(*info);
}

bool CXTResizeDialog::HasGrip() const
{
    auto style = GetStyle();
    return (style & WS_THICKFRAME) && !(style & (WS_CHILD | WS_MAXIMIZE));
}

CRect CXTResizeDialog::GetGripRect() const
{
    CRect client;
    GetClientRect(client);
    return { client.right - GripSize, client.bottom - GripSize, client.right, client.bottom };
}

UINT CXTResizeDialog::OnNcHitTest(CPoint screen)
{
    CPoint point = screen;
    ScreenToClient(&point);
    // With this answer the system sizes the window from a point inside the client area.
    if (HasGrip() && GetGripRect().PtInRect(point))
        return HTBOTTOMRIGHT;
    return CDialog::OnNcHitTest(screen);
}

LRESULT CXTResizeDialog::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto result = CDialog::WindowProc(message, wParam, lParam);
    // The dots go on top of the background the base class has just erased. The handle is checked
    // because the message may have ended the window.
    if (message == WM_ERASEBKGND && m_hWnd && HasGrip()) {
        auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam));
        CRect grip = GetGripRect();
        for (int row = 0; row < 3; ++row) {
            // Row 0 has one dot, row 1 two and row 2 three, all flush right, which gives a
            // triangle in the corner.
            for (int column = 2 - row; column < 3; ++column) {
                int x = grip.left + 1 + column * 4, y = grip.top + 1 + row * 4;
                dc->FillSolidRect(x, y, 2, 2, theme::Border);
            }
        }
    }
    return result;
}
