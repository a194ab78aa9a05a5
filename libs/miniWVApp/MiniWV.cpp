/*
 * Shows quotes of the user's default symbol list in a small topmost window, and keeps hot keys in
 * an XML file. Create attaches the main window and the lists, makes the window and calls LoadList,
 * which builds the rows, fits the size and starts the timer. A quote notice only sets a flag; the
 * timer then calls ReadQuotes, which stores texts in the rows and invalidates, and Paint draws
 * just those texts. Clicks go to the main window as WM_FRAME_REQUEST. The hot key functions share
 * nothing with the window and load the file anew at each call.
 */
#include "libs/miniWVApp/MiniWV.h"

#include "libs/market/Fields.h"
#include "libs/qoCommon/Common.h"
#include "libs/qoStock/StockKey.h"
#include "libs/qoSymbol/SymbolListMgr.h"
#include "libs/qoUtil/UserFile.h"
#include "libs/RwProxy/RwProxy.h"
#include "platform/afx.h"
#include "platform/backend/display.h"
#include "platform/ctl/theme.h"
#include "platform/file/path.h"
#include "platform/xml/dom.h"

namespace {

constexpr UINT WM_LISTS_CHANGED = WM_USER + 0x209;
constexpr UINT_PTR RefreshTimer = 1;
constexpr UINT RefreshMs = 500;
constexpr int Width = 272;
constexpr int CaptionHeight = 22;
constexpr int RowHeight = 20;
constexpr int MostRows = 12;
constexpr COLORREF Back = RGB(16, 18, 22);
constexpr COLORREF Text = RGB(238, 240, 244);
constexpr COLORREF Up = RGB(255, 72, 64);
constexpr COLORREF Down = RGB(40, 204, 92);

// The object belongs to its window: Release destroys the window, and PostNcDestroy then ends the
// object. The pointer from mCreateMiniWV is of no use after that, and nobody else may delete it.
class MiniWindow : public CWnd, public IMiniWindow {
public:
    static MiniWindow* Create(const mInitParameter& parameter)
    {
        auto* window = new MiniWindow;
        // Attach comes before LoadList, which reads m_lists; LoadList comes after CreateEx,
        // because it sizes the window and sets a timer on it.
        window->Attach(&parameter);
        if (!window->CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW, nullptr, parameter.title, WS_POPUP, {},
                CWnd::FromHandle(parameter.owner), 0)) {
            delete window;
            return nullptr;
        }
        window->LoadList();
        return window;
    }

    HWND GetWindow() override { return m_hWnd; }
    // Showing it leaves the activation, and with it the keyboard, where it is.
    void Show(BOOL show) override { ShowWindow(show ? SW_SHOWNOACTIVATE : SW_HIDE); }
    void Release() override { DestroyWindow(); }
    BOOL PreTranslate(MSG*) override { return FALSE; }
    HWND GetMainWindow() override { return m_mainWindow; }
    void Attach(const mInitParameter* parameter) override
    {
        m_mainWindow = parameter->mainWindow;
        m_title = parameter->title;
        // Null keeps the lists from before. The manager isn't owned and has to outlive its use
        // here. The rows stay as they are until the next LoadList.
        if (parameter->symbolLists)
            m_lists = parameter->symbolLists;
    }
    HWND GetChartAnchor() override { return m_hWnd; }
    void SetState(int) override { }
    void SetTransparency(int value, int) override
    {
        m_opacity = std::clamp(value, 32, 255); // never out of sight
        SetLayeredWindowAttributes(0, static_cast<BYTE>(m_opacity), LWA_ALPHA);
    }
    void SetStay(int) override { }
    bool IsMouseOver() override
    {
        CPoint mouse;
        CRect rect;
        ::GetCursorPos(&mouse);
        GetWindowRect(rect);
        return rect.PtInRect(mouse);
    }
    int GetOpacity() override { return m_opacity; }
    int GetFadeLevel() override { return 0; }
    const CListID& GetListID() override { return m_listId; }

private:
    // One line of the list. The texts are kept from the last ReadQuotes, so painting asks for no
    // quotes.
    struct Row {
        CString id;
        std::unique_ptr<CStockKey> key;
        CString name;
        CString price;
        CString change;
        CString ratio;
        // 1 for up, -1 for down, 0 for unchanged or no value; it picks the colour.
        int direction = 0;
    };

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        switch (message) {
        case WM_PAINT:
            Paint();
            return 0;
        case WM_ERASEBKGND:
            // Paint fills the whole client area itself, so erasing first would only flicker.
            return 1;
        case WM_NCHITTEST: {
            CPoint point(lParam);
            ScreenToClient(&point);
            // The strip at the top counts as a caption, by which a window can be dragged. The
            // close box is left out of it: over a caption the button messages come as non-client
            // ones, and WM_LBUTTONUP would miss the click.
            return point.y < CaptionHeight && !GetCloseRect().PtInRect(point) ? HTCAPTION : HTCLIENT;
        }
        case WM_LBUTTONUP:
            if (GetCloseRect().PtInRect(CPoint(lParam)))
                Ask(MiniToNormal);
            return 0;
        case WM_LBUTTONDBLCLK:
            // A click at y = 70 gives (70 - 22) / 20 = 2, the third row. OpenSymbol turns down a
            // row past the last.
            OpenSymbol((CPoint(lParam).y - CaptionHeight) / RowHeight);
            return 0;
        case WM_RW_NOTIFY:
            // Quotes may come in bursts; however many arrive between two timer ticks, they cost
            // one reading and one repaint.
            m_isStale = true;
            return 0;
        case WM_LISTS_CHANGED:
            LoadList();
            return 0;
        case WM_TIMER:
            if (std::exchange(m_isStale, false) && IsWindowVisible())
                ReadQuotes();
            return 0;
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
    void PostNcDestroy() override { DeleteSelf(); }

    CRect GetCloseRect() const { return { Width - CaptionHeight, 0, Width, CaptionHeight }; }

    void Ask(MiniRequest request, const CString* symbol = nullptr)
    {
        if (::IsWindow(m_mainWindow))
            ::PostMessage(
                m_mainWindow, WM_FRAME_REQUEST, static_cast<WPARAM>(request), reinterpret_cast<LPARAM>(symbol));
    }

    void OpenSymbol(int row)
    {
        if (row < 0 || row >= std::ssize(m_rows) || !::IsWindow(m_mainWindow))
            return;
        // A copy, which stays valid even if the main window's answer reloads the rows. It may be
        // local because SendMessage returns only when the request is done.
        CString id = m_rows[static_cast<std::size_t>(row)].id;
        ::SendMessage(m_mainWindow, WM_FRAME_REQUEST, MiniOpenSymbol, reinterpret_cast<LPARAM>(&id));
    }

    // The user's default list, as long as the window may become.
    void LoadList()
    {
        m_rows.clear();
        QOSymbolListInfo info;
        int index = 0;
        if (m_lists)
            m_lists->GetDefaultListIdx(index);
        CStringArray ids;
        // A negative index means the first list. Without a manager or a list, ids stays empty and
        // the window has no rows.
        if (m_lists && m_lists->GetQOSymbolListInfo(std::max(0, index), &info)) {
            m_listId = { ListUser, info.id };
            m_lists->GetSymbolListIDs(ListUser, info.id, nullptr, &ids);
        }
        // The limit counts rows and not ids, so a symbol that Setup refuses takes no place from a
        // later one.
        for (int place = 0; place < ids.GetSize() && std::ssize(m_rows) < MostRows; ++place) {
            auto key = std::make_unique<CStockKey>();
            if (!key->Setup(ids[place]))
                continue;
            Row row { .id = ids[place] };
            key->GetFieldString(market::FieldName, row.name);
            row.key = std::move(key);
            m_rows.push_back(std::move(row));
        }

        CRect work = GetDisplay().GetMonitors().front().workArea;
        // Three rows give 22 + 60 + 4 = 86, the most is 22 + 240 + 4 = 266, and an empty list
        // still has the height of one row.
        int height = CaptionHeight + RowHeight * std::max(1, static_cast<int>(m_rows.size())) + 4;
        // Being visible stands for having been placed. A load while hidden puts the window 12
        // pixels from the lower right corner of the first monitor's work area; a load while it is
        // shown changes only the size and leaves it where the user has put it.
        bool isPlaced = IsWindowVisible();
        SetWindowPos(&wndTopMost, work.right - Width - 12, work.bottom - height - 12, Width, height,
            SWP_NOACTIVATE | (isPlaced ? SWP_NOMOVE : 0));
        // The same id replaces the running timer, so repeated loads don't add up timers.
        SetTimer(RefreshTimer, RefreshMs);
        ReadQuotes();
    }

    void ReadQuotes()
    {
        for (auto& row : m_rows) {
            row.key->UpdateQuote();
            row.key->GetFieldString(market::FieldPrice, row.price);
            row.key->GetFieldString(market::FieldChange, row.change);
            row.key->GetFieldString(market::FieldChangeRatio, row.ratio);
            int change = row.key->GetField(market::FieldChange);
            // NoValue has to be sorted out first, or its sign would colour a row without a quote.
            // Otherwise a change of -15 gives 0 - 1 = -1.
            row.direction = change == market::NoValue ? 0 : (change > 0) - (change < 0);
        }
        Invalidate(FALSE);
    }

    void Paint()
    {
        CPaintDC dc(this);
        CRect client;
        GetClientRect(client);
        dc.FillSolidRect(client, Back);
        dc.GradientFill(CRect { 0, 0, client.right, CaptionHeight }, RGB(64, 70, 82), RGB(38, 42, 50), true);
        dc.Draw3dRect(client, RGB(96, 104, 118), RGB(96, 104, 118));
        CContextObjHandler font(&dc, &theme::GetDefaultFont());
        dc.SetBkMode(TRANSPARENT);
        auto write = [&](const CString& text, CRect rect, UINT format, COLORREF colour) {
            dc.SetTextColor(colour);
            dc.DrawText(text, rect, format | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
        };
        // The title from the parameter stands in until a list with an id has been loaded.
        write(m_listId.GetID().IsEmpty() ? m_title : m_listId.GetID(), { 8, 0, Width - CaptionHeight, CaptionHeight },
            DT_LEFT, Text);
        write("×", GetCloseRect(), DT_CENTER, Text);
        int top = CaptionHeight + 1;
        for (auto& row : m_rows) {
            COLORREF colour = row.direction > 0 ? Up : row.direction < 0 ? Down : Text;
            write(row.name, { 8, top, 96, top + RowHeight }, DT_LEFT, RGB(255, 244, 160));
            write(row.price, { 96, top, 154, top + RowHeight }, DT_RIGHT, colour);
            write(row.change, { 154, top, 208, top + RowHeight }, DT_RIGHT, colour);
            write(row.ratio, { 208, top, Width - 6, top + RowHeight }, DT_RIGHT, colour);
            top += RowHeight;
        }
    }

    HWND m_mainWindow = nullptr;
    CString m_title;
    CQOSymbolListMgr* m_lists = nullptr;
    CListID m_listId;
    std::vector<Row> m_rows;
    int m_opacity = 255;
    bool m_isStale = false;
};

}

BOOL InitMiniWV(void*)
{
    return TRUE;
}
void FiniMiniWV() { }

// Null without a parameter and also when the window can't be created.
IMiniWindow* mCreateMiniWV(const mInitParameter* parameter)
{
    return parameter ? MiniWindow::Create(*parameter) : nullptr;
}

// ---- Hot keys ---------------------------------------------------------------------------------------------------

namespace {

constexpr const char* KeyName = "Hotkey";

// The two are joined as they stand, so the path has to bring its own leading separator.
CString FileOf(const char* path)
{
    return GetProgramFolder() + path;
}

XmlNode FindKey(const XmlDocument& document, int kind)
{
    for (auto& node : document.GetRoot().GetChildren(KeyName)) {
        // A node without a kind counts as -1 and so isn't taken for kind 0. The first match wins,
        // and an empty node means there is none.
        if (node.GetAttributeInt("Kind", -1) == kind)
            return node;
    }
    return {};
}

}

BOOL GetHotkey(int& key, int kind, const char* path, BOOL)
{
    XmlDocument document;
    if (!LoadUserFile(document, FileOf(path)))
        return FALSE;
    auto node = FindKey(document, kind);
    int stored = node ? node.GetAttributeInt("Key", 0) : 0;
    // Virtual key codes fit in one byte. A missing key reads as 0 and is refused like one out of
    // range, before the caller's value is touched.
    if (stored <= 0 || stored > 0xFF)
        return FALSE;
    key = stored;
    return TRUE;
}

BOOL SetHotkey(int kind, int key, const char* path, BOOL)
{
    XmlDocument document;
    // Without a file that loads, the document starts with an empty root.
    if (!LoadUserFile(document, FileOf(path)))
        document.CreateRoot("MiniMode");
    auto node = FindKey(document, kind);
    // A known kind gets its key replaced, so the file holds no second node for it, and the nodes
    // of other kinds are saved again as they were.
    if (!node) {
        node = document.GetRoot().AddChild(KeyName);
        node.SetAttribute("Kind", kind);
    }
    node.SetAttribute("Key", key);
    return document.SaveFile(FileOf(path), GetXmlEncoding());
}
