/*
 * Shows the symbols of one user list with their prices in a small topmost window and turns clicks
 * and menu choices into requests to the main window. LoadList builds the rows and fits the window
 * to them. Quote notices merely mark the rows as stale; the timer then reads the quotes again and
 * has the window painted, however many notices came in. Painting and hit testing work from the
 * same measures, which have to change together. Requests are sent and waited for, and the window
 * may be destroyed and deleted before one returns.
 */
#include "libs/mini/MiniWindow.h"

#include "libs/login/QOSProxy.h"
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradedSymbol.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/backend/display.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/menu.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNAMIC(MiniWindow, CWnd)

namespace {

constexpr UINT_PTR RefreshTimer = 1;
constexpr UINT RefreshMs = 500;
// At the least width a name has 272 - 180 - 8 = 84 pixels.
constexpr int LeastWidth = 272, FiguresWidth = 180; // of the window; of what stands beside a name
constexpr int NameLeft = 8;
constexpr int CaptionHeight = 22;
constexpr int MiniRowHeight = 20;
constexpr int MostRows = 12; // in sight
constexpr int FadeLevels = 6; // of 10
constexpr COLORREF BackColor = RGB(16, 18, 22);
constexpr COLORREF CaptionColor = RGB(44, 49, 58);
constexpr COLORREF ChosenColor = RGB(38, 58, 84);
constexpr COLORREF EdgeColor = RGB(96, 104, 118);
constexpr COLORREF TextColor = RGB(238, 240, 244);
constexpr COLORREF NameColor = RGB(255, 244, 160);
// Red for a rise and green for a fall, as is usual in East Asian markets.
constexpr COLORREF UpColor = RGB(255, 72, 64);
constexpr COLORREF DownColor = RGB(40, 204, 92);

// The ids count up from 61600 and have to match the string table, so a text put in between would
// shift those after it.
enum MenuText : UINT {
    ListsText = 61600,
    OpacityText,
    FadeText,
    MiniKeyText,
    HiddenKeyText,
    HideText,
    NormalText,
    KeyTakenText,
    EmptyText,
    ReloadText,
};
// Command ids of the menu, starting at 1 because 0 means that nothing was chosen. Opacities, keys
// and lists each have a range of ids with the index added to its start, and a range must not grow
// into the next: 12 keys take 100 to 111 and 200 to 211.
enum Item : UINT {
    Fade = 1,
    HideProgram,
    ToNormal,
    Reload,
    FirstOpacity = 10,
    FirstMiniKey = 100,
    FirstHiddenKey = 200,
    FirstList = 1000
};
constexpr int Opacities[] = { 100, 80, 60, 40 };
constexpr int FunctionKeys = 12;

bool IsListChange(WPARAM kind, const QosCommand* command)
{
    // The kind is tested first, since lParam is a QosCommand for that kind alone.
    return kind == QOS_Command && command
        && (command->command == QOSC_SymbolLists || command->command == QOSC_UserLists);
}

void AddPopup(CMenu& menu, CMenu& popup, UINT textId)
{
    menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(popup.m_hMenu), GetString(textId));
}

}

MiniWindow* MiniWindow::Create(const mInitParameter& parameter)
{
    auto* window = new MiniWindow(parameter);
    if (!window->CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW, nullptr, parameter.title, WS_POPUP, {},
            CWnd::FromHandle(parameter.owner), 0)) {
        delete window;
        return nullptr;
    }
    // Measuring and placing need the window handle, so the list is loaded after CreateEx. The
    // window starts without a size and hidden; Show brings it up.
    window->LoadList();
    window->SetTimer(RefreshTimer, RefreshMs);
    window->SetFading(window->m_fadeAlpha);
    return window;
}

MiniWindow::MiniWindow(const mInitParameter& parameter)
    : m_parameter(parameter)
    , m_settings(MiniSettings::Load(parameter.settingsFile))
{
}

MiniWindow::~MiniWindow() = default;

LRESULT MiniWindow::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // Button messages bring client coordinates, WM_NCHITTEST and WM_CONTEXTMENU bring screen
    // coordinates. Hence the conversion in the hit test, while ShowMenu takes the point as it is.
    CPoint point(lParam);
    switch (message) {
    case WM_PAINT:
        Paint();
        return 0;
    case WM_ERASEBKGND:
        // Paint fills the whole client area itself, so erasing first would only add flicker.
        return 1;
    case WM_NCHITTEST:
        ScreenToClient(&point);
        // A press on the caption then arrives as WM_NCLBUTTONDOWN and starts a drag. The close box
        // has to stay client area, or its release would not come as WM_LBUTTONUP.
        return point.y < CaptionHeight && !GetCloseRect().PtInRect(point) ? HTCAPTION : HTCLIENT;
    case WM_NCLBUTTONDOWN:
        m_drag.Begin(*this);
        // Not passed on, as the default handling would start the system's own move loop beside
        // m_drag.
        return 0;
    case WM_MOUSEMOVE:
        m_drag.Follow(*this);
        return 0;
    case WM_LBUTTONDOWN:
        if (auto* row = FindRow(point)) {
            ClientToScreen(&point);
            ToggleChart(*row, point);
        }
        return 0;
    case WM_LBUTTONUP:
        // End comes first in the condition, so that any release finishes the drag; a release that
        // ends one over the close box is no click on it.
        if (!m_drag.End() && GetCloseRect().PtInRect(point))
            Ask(MiniToNormal);
        return 0;
    case WM_LBUTTONDBLCLK:
        // The first press of a double click has already gone through WM_LBUTTONDOWN and toggled
        // the chart.
        if (auto* row = FindRow(point)) {
            CString id = row->id; // the row goes with this window
            Ask(MiniOpenSymbol, id.GetString());
        }
        return 0;
    case WM_CONTEXTMENU:
        ShowMenu(point);
        return 0;
    case WM_MOUSEWHEEL:
        // The high word is signed and positive when the wheel turns away from the user. Each
        // message moves one row, whatever the distance.
        Scroll(static_cast<short>(HIWORD(wParam)) > 0 ? -1 : 1);
        return 0;
    case WM_RW_NOTIFY:
        m_isStale = true;
        return 0;
    case WM_QOS_NOTIFY:
        if (IsListChange(wParam, reinterpret_cast<const QosCommand*>(lParam)))
            LoadList();
        return 0;
    case WM_TIMER:
        // The flag is cleared before the reading, so a notice that arrives during it marks the
        // rows for the next tick.
        if (std::exchange(m_isStale, false) && IsWindowVisible())
            ReadQuotes();
        return 0;
    case WM_DESTROY:
        // The window still has its rectangle here, which SaveSettings needs. The message then goes
        // on to the base class.
        SaveSettings();
        break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

// ---- Its list -----------------------------------------------------------------------------------------------------

void MiniWindow::LoadList()
{
    // From here on, pointers and references to the old rows are dead. m_chartSymbol is an id and
    // stays, so the row of an open chart is marked again if the new list has it.
    m_rows.clear();
    m_firstRow = 0;
    m_listId = {};
    auto* lists = m_parameter.symbolLists;
    CStringArray ids;
    if (lists) {
        QOSymbolListInfo info;
        int index = 0;
        lists->GetDefaultListIdx(index);
        CString name = m_settings.list;
        // A list that is gone or was never chosen gives way to the default one, or the first if
        // the index is negative. m_settings.list keeps the user's choice, so it counts again once
        // that list is back.
        if (!lists->CheckSymbolListExist(name) || name.IsEmpty())
            name = lists->GetQOSymbolListInfo(std::max(0, index), &info) ? CString(info.id) : CString();
        m_listId = { ListUser, name };
        lists->GetSymbolListIDs(ListUser, name, nullptr, &ids);
    }
    for (auto& id : ids) {
        auto key = std::make_unique<CStockKey>();
        // Symbols whose key can't be set up are left out, so there may be fewer rows than ids.
        if (!key->Setup(id))
            continue;
        Row row { .id = id };
        key->GetFieldString(market::FieldName, row.name);
        row.key = std::move(key);
        m_rows.push_back(std::move(row));
    }
    m_width = MeasureWidth();
    // An empty list keeps the height of one row for its message: 22 + 20 + 4 = 46. From 12 rows on
    // the height stays at 22 + 240 + 4 = 266 and the rest is scrolled to.
    PlaceWindow(CaptionHeight + MiniRowHeight * std::clamp(static_cast<int>(m_rows.size()), 1, MostRows) + 4);
    ReadQuotes();
}

int MiniWindow::MeasureWidth()
{
    CClientDC dc(this);
    // The font has to be the one Paint uses, or the names would not fit. A name of 120 pixels
    // makes the window 8 + 120 + 180 = 308 wide.
    CContextObjHandler font(&dc, &theme::GetDefaultFont());
    int width = LeastWidth;
    for (auto& row : m_rows)
        width = std::max<int>(width, NameLeft + dc.GetTextExtent(row.name).cx + FiguresWidth);
    return width;
}

// Where the user left it.
void MiniWindow::PlaceWindow(int height)
{
    constexpr int Margin = 12;
    auto work = GetDisplay().GetMonitors().front().workArea;
    CSize size(m_width, height);
    // A visible window stays where it is when its list changes; a hidden one goes to the saved
    // place. With neither, it takes the lower right corner of the first monitor's work area.
    auto last = IsWindowVisible() ? CXTPWindowRect(this).TopLeft() : m_settings.place;
    auto corner = last ? CXTPDrawHelpers::MoveIntoView({ *last, size })
                       : CPoint(work.right - m_width - Margin, work.bottom - height - Margin);
    SetWindowPos(&wndTopMost, corner.x, corner.y, m_width, height, SWP_NOACTIVATE);
}

void MiniWindow::ReadQuotes()
{
    for (auto& row : m_rows) {
        // A key that reports a moved id is replaced by one set up afresh from the row's own id,
        // which stays the same.
        if (!GetMovedId(*row.key).IsEmpty()) {
            row.key = std::make_unique<CStockKey>();
            row.key->Setup(row.id);
        }
        row.key->UpdateQuote();
        // INT_MIN means there is no price, and then the age mark is left off too.
        if (row.key->GetFieldString(market::FieldPrice, row.price) != INT_MIN)
            row.price += GetPriceAgeMark(*row.key);
        row.key->GetFieldString(market::FieldChange, row.change);
        row.key->GetFieldString(market::FieldChangeRatio, row.ratio);
        int change = row.key->GetField(market::FieldChange);
        // 1 for a rise, -1 for a fall, 0 for no change. NoValue is sorted out first, because its
        // sign would otherwise be taken for a direction.
        row.direction = change == market::NoValue ? 0 : (change > 0) - (change < 0);
    }
    Invalidate(FALSE);
}

void MiniWindow::Scroll(int rows)
{
    // The last first row that still fills the window: 15 rows give 3, and 12 or fewer give 0, so
    // nothing scrolls.
    int last = std::max(0, static_cast<int>(m_rows.size()) - MostRows);
    m_firstRow = std::clamp(m_firstRow + rows, 0, last);
    Invalidate(FALSE);
}

CRect MiniWindow::GetCloseRect() const
{
    // A square at the right end of the caption, used for drawing the cross as well as for hitting
    // it.
    return { m_width - CaptionHeight, 0, m_width, CaptionHeight };
}

const MiniWindow::Row* MiniWindow::FindRow(CPoint point) const
{
    // With m_firstRow at 3, a click at y 70 gives 3 + 48 / 20 = 5. Below the last row the answer
    // is null. The pointer leads into m_rows and lasts until the next LoadList.
    int row = m_firstRow + (point.y - CaptionHeight) / MiniRowHeight;
    return point.y > CaptionHeight && row < std::ssize(m_rows) ? &m_rows[row] : nullptr;
}

void MiniWindow::Paint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, BackColor);
    dc.FillSolidRect(0, 0, client.right, CaptionHeight, CaptionColor);
    dc.Draw3dRect(client, EdgeColor, EdgeColor);
    CContextObjHandler font(&dc, &theme::GetDefaultFont());
    dc.SetBkMode(TRANSPARENT);
    auto write = [&](const CString& text, CRect rect, UINT format, COLORREF color) {
        dc.SetTextColor(color);
        // DT_NOPREFIX keeps an ampersand in a name from becoming an underline; text too long for
        // its rectangle ends in dots.
        dc.DrawText(text, rect, format | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    };
    write(m_listId.GetID().IsEmpty() ? m_parameter.title : m_listId.GetID(),
        { NameLeft, 0, m_width - CaptionHeight, CaptionHeight }, DT_LEFT, TextColor);
    write("×", GetCloseRect(), DT_CENTER, TextColor);
    int top = CaptionHeight + 1, figures = m_width - FiguresWidth;
    if (m_rows.empty())
        write(GetString(EmptyText), { NameLeft, top, m_width - NameLeft, top + MiniRowHeight }, DT_LEFT, TextColor);
    for (int i = m_firstRow; i < std::min(m_firstRow + MostRows, static_cast<int>(m_rows.size())); ++i) {
        auto& row = m_rows[i];
        if (row.id == m_chartSymbol)
            dc.FillSolidRect(1, top, m_width - 2, MiniRowHeight, ChosenColor);
        COLORREF color = FadeIfOld(row.direction > 0 ? UpColor : row.direction < 0 ? DownColor : TextColor, BackColor);
        write(row.name, { NameLeft, top, figures, top + MiniRowHeight }, DT_LEFT, NameColor);
        // Price, change and ratio take 66, 50 and 58 pixels, which with the margin of 6 make up
        // FiguresWidth. A change to one of them has to be balanced by another.
        write(row.price, { figures, top, figures + 66, top + MiniRowHeight }, DT_RIGHT, color);
        write(row.change, { figures + 66, top, figures + 116, top + MiniRowHeight }, DT_RIGHT, color);
        write(row.ratio, { figures + 116, top, m_width - 6, top + MiniRowHeight }, DT_RIGHT, color);
        top += MiniRowHeight;
    }
}

// ---- What the user does -------------------------------------------------------------------------------------------

// The answer may be the end of this window.
LRESULT MiniWindow::Ask(MiniRequest request, const void* payload)
{
    auto* window = m_parameter.mainWindow;
    // SendMessage returns after the main window has dealt with the request, so a payload may point
    // to a caller's local. Without a main window the answer is 0.
    return ::IsWindow(window) ? ::SendMessage(window, WM_FRAME_REQUEST, request, reinterpret_cast<LPARAM>(payload)) : 0;
}

void MiniWindow::ToggleChart(const Row& row, CPoint onScreen)
{
    using enum MiniChartRequest::Kind;
    bool hides = m_chartSymbol == row.id;
    MiniChartRequest request { .kind = hides ? Hide : Show,
        .symbol = row.id,
        .anchor = onScreen,
        .fadeLimit = m_settings.fadesChart ? FadeLevels : 0 };
    // Set before asking, also when the chart is to be hidden: OnChartHidden empties it, and
    // setting it afterwards could undo that. Nothing of the window is touched after Ask, since it
    // may be gone.
    m_chartSymbol = row.id;
    Invalidate(FALSE);
    Ask(MiniChart, &request);
}

void MiniWindow::ShowMenu(CPoint onScreen)
{
    CMenu menu, listMenu, opacityMenu, keyMenus[2];
    for (auto* each : { &menu, &listMenu, &opacityMenu, &keyMenus[0], &keyMenus[1] })
        each->CreatePopupMenu();
    auto add = [](CMenu& popup, UINT item, const CString& text, bool isChosen) {
        popup.AppendMenu(MF_STRING | (isChosen ? MF_CHECKED : 0U), item, text);
    };

    std::vector<CString> lists;
    QOSymbolListInfo info;
    // The index serves as menu id and as place in lists. The names are copied, so the choice means
    // the list that was shown even if the lists change while the menu is open.
    for (int i = 0; m_parameter.symbolLists && m_parameter.symbolLists->GetQOSymbolListInfo(i, &info); ++i) {
        add(listMenu, FirstList + static_cast<UINT>(i), info.id, m_listId.GetID() == info.id);
        lists.emplace_back(info.id);
    }
    for (UINT i = 0; i < std::size(Opacities); ++i)
        add(opacityMenu, FirstOpacity + i, FormatText("%d%%", Opacities[i]), m_settings.opacity == Opacities[i]);
    for (int kind : { 0, 1 }) {
        for (int key = 0; m_parameter.hotkeys && key < FunctionKeys; ++key)
            add(keyMenus[kind], (kind ? FirstHiddenKey : FirstMiniKey) + static_cast<UINT>(key),
                FormatText("Ctrl+F%d", key + 1), m_parameter.hotkeys->GetHotkey(kind) == VK_F1 + key);
    }

    AddPopup(menu, listMenu, ListsText);
    AddPopup(menu, opacityMenu, OpacityText);
    add(menu, Fade, GetString(FadeText), m_settings.fadesChart);
    add(menu, Reload, GetString(ReloadText), false);
    menu.AppendMenu(MF_SEPARATOR);
    AddPopup(menu, keyMenus[0], MiniKeyText);
    AddPopup(menu, keyMenus[1], HiddenKeyText);
    menu.AppendMenu(MF_SEPARATOR);
    // Hiding is offered only while a key of kind 1 is set, the one meant to bring the program
    // back.
    bool canReturn = m_parameter.hotkeys && m_parameter.hotkeys->GetHotkey(1) != 0;
    menu.AppendMenu(MF_STRING | (canReturn ? 0U : MF_GRAYED), HideProgram, GetString(HideText));
    add(menu, ToNormal, GetString(NormalText), false);
    // Messages are handled while the menu is open, and one of them may destroy this window. Its
    // members may be used afterwards only if the guard still holds.
    WindowGuard alive(this);
    auto chosen = CXTPCommandBars::TrackPopupMenu(&menu, TPM_RETURNCMD, onScreen.x, onScreen.y, this);
    if (alive && chosen)
        RunMenuItem(chosen, lists);
}

void MiniWindow::RunMenuItem(UINT item, const std::vector<CString>& lists)
{
    // These requests can end the window, so nothing follows them; the settings are saved on
    // WM_DESTROY.
    if (item == HideProgram || item == ToNormal) {
        Ask(item == ToNormal ? MiniToNormal : MiniHideAll);
        return;
    }
    if (item == Reload) {
        Ask(MiniChartReload);
        return;
    }
    // The ranges are open at the top and have to be tested from the highest down. 1002 stands for
    // lists[2].
    if (item >= FirstList) {
        m_settings.list = lists[item - FirstList];
        LoadList();
    } else if (item >= FirstMiniKey) {
        int kind = item >= FirstHiddenKey;
        // Item 204 is kind 1 and F5, 104 is kind 0 and F5. These items exist only when hotkeys is
        // set, so it needs no test here.
        int key = VK_F1 + static_cast<int>(item - (kind ? FirstHiddenKey : FirstMiniKey));
        if (!m_parameter.hotkeys->SetHotkey(kind, key))
            qoShowMessageStr(this, GetString(KeyTakenText), MB_OK | MB_ICONEXCLAMATION);
        // The keys are no part of m_settings, so there is nothing to save.
        return;
    } else if (item >= FirstOpacity) {
        m_settings.opacity = Opacities[item - FirstOpacity];
        // Applies the new opacity at once, with the fading last asked for.
        SetFading(m_fadeAlpha);
    } else {
        m_settings.fadesChart = !m_settings.fadesChart;
        // The kind stays Update and the symbol empty: the chart is told the new limit and nothing
        // else.
        MiniChartRequest request { .fadeLimit = m_settings.fadesChart ? FadeLevels : 0 };
        Ask(MiniChart, &request);
    }
    SaveSettings();
}

void MiniWindow::SetFading(int alpha)
{
    m_fadeAlpha = alpha;
    // The lower of the two wins: at 60 percent the limit is 153, so an alpha of 200 gives 153 and
    // one of 100 stays 100. Fading can't make the window more opaque than the user chose.
    SetLayeredWindowAttributes(0, static_cast<BYTE>(std::min(alpha, 255 * m_settings.opacity / 100)), LWA_ALPHA);
}

void MiniWindow::OnChartHidden()
{
    // With no symbol kept, the next click on the same row shows the chart again instead of hiding
    // it.
    m_chartSymbol.Empty();
    Invalidate(FALSE);
}

void MiniWindow::SaveSettings()
{
    CRect rect;
    GetWindowRect(rect);
    // Each save also takes down where the window is now, so it needs a live window handle.
    m_settings.place = rect.TopLeft();
    m_settings.Save(m_parameter.settingsFile);
}
