/*
 * Declares the tab control's styles, messages, notifications and exchange structures, together
 * with the class through which programs use it. The class stores nothing: its methods pack their
 * arguments into messages, and tabs and selection live in the control. Structures and rectangles
 * are passed by pointer, and the control reads or fills them during the call.
 */
#pragma once

#include "platform/ctl/common.h"

class CImageList;

constexpr DWORD TCS_FLATBUTTONS = 8;
constexpr DWORD TCS_BOTTOM = 2;
constexpr DWORD TCS_HOTTRACK = 0x40;
constexpr DWORD TCS_BUTTONS = 0x100;
constexpr DWORD TCS_MULTILINE = 0x200;
constexpr DWORD TCS_FIXEDWIDTH = 0x400;
constexpr DWORD TCS_FOCUSNEVER = 0x8000;

constexpr UINT TCIF_TEXT = 1;
constexpr UINT TCIF_IMAGE = 2;
constexpr UINT TCIF_PARAM = 8;

constexpr UINT TCM_GETIMAGELIST = 0x1302;
constexpr UINT TCM_SETIMAGELIST = 0x1303;
constexpr UINT TCM_GETITEMCOUNT = 0x1304;
constexpr UINT TCM_GETITEM = 0x1305;
constexpr UINT TCM_SETITEM = 0x1306;
constexpr UINT TCM_INSERTITEM = 0x1307;
constexpr UINT TCM_DELETEITEM = 0x1308;
constexpr UINT TCM_DELETEALLITEMS = 0x1309;
constexpr UINT TCM_GETITEMRECT = 0x130A;
constexpr UINT TCM_GETCURSEL = 0x130B;
constexpr UINT TCM_SETCURSEL = 0x130C;
constexpr UINT TCM_HITTEST = 0x130D;
constexpr UINT TCM_ADJUSTRECT = 0x1328;
constexpr UINT TCM_SETITEMSIZE = 0x1329;
constexpr UINT TCM_SETPADDING = 0x132B;
constexpr UINT TCM_GETROWCOUNT = 0x132C;

// These codes wrap to large unsigned values, so compare them with a notification code that is
// unsigned too.
constexpr UINT TCN_KEYDOWN = -550;
constexpr UINT TCN_SELCHANGE = -551;
constexpr UINT TCN_SELCHANGING = -552; // a result other than 0 refuses

// Serves both directions. For inserting and setting, the mask names the fields to be read; for
// getting text, the caller supplies pszText as a buffer and cchTextMax as its size.
struct TCITEM {
    UINT mask = 0;
    DWORD dwState = 0;
    DWORD dwStateMask = 0;
    char* pszText = nullptr;
    int cchTextMax = 0;
    // No image: a tab with a negative index gets neither a picture nor room for one.
    int iImage = -1;
    LPARAM lParam = 0;
};

struct TCHITTESTINFO {
    POINT pt;
    UINT flags = 0;
};

class CTabCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CTabCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int InsertItem(int index, const char* text, int image = -1);
    // Returns the index actually used, which differs from the one given if that lay outside the
    // list.
    int InsertItem(int index, TCITEM* item)
    {
        return static_cast<int>(
            SendMessage(TCM_INSERTITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(item)));
    }
    BOOL GetItem(int index, TCITEM* item) const
    {
        return static_cast<BOOL>(
            ::SendMessage(m_hWnd, TCM_GETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(item)));
    }
    BOOL SetItem(int index, TCITEM* item)
    {
        return static_cast<BOOL>(SendMessage(TCM_SETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(item)));
    }
    CString GetItemText(int index) const;
    // After the chosen tab is deleted, GetCurSel gives -1 until another is set or a tab is
    // inserted.
    BOOL DeleteItem(int index) { return static_cast<BOOL>(SendMessage(TCM_DELETEITEM, static_cast<WPARAM>(index))); }
    BOOL DeleteAllItems() { return static_cast<BOOL>(SendMessage(TCM_DELETEALLITEMS)); }
    int GetItemCount() const { return static_cast<int>(::SendMessage(m_hWnd, TCM_GETITEMCOUNT)); }
    int GetCurSel() const { return static_cast<int>(::SendMessage(m_hWnd, TCM_GETCURSEL)); }
    int SetCurSel(int index)
    {
        return static_cast<int>(SendMessage(TCM_SETCURSEL, static_cast<WPARAM>(index)));
    } // no notification
    // In the control's client coordinates, and only good until the next layout. For an unknown
    // index the result is FALSE and the rectangle stays as it was.
    BOOL GetItemRect(int index, RECT* rect) const
    {
        return static_cast<BOOL>(
            ::SendMessage(m_hWnd, TCM_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(rect)));
    }
    // Reads the point in client coordinates and gives -1 where no tab lies.
    int HitTest(TCHITTESTINFO* info) const
    {
        return static_cast<int>(::SendMessage(m_hWnd, TCM_HITTEST, 0, reinterpret_cast<LPARAM>(info)));
    }
    // From the outer rectangle to that of the pages, or with `larger` back.
    void AdjustRect(BOOL larger, RECT* rect)
    {
        SendMessage(TCM_ADJUSTRECT, static_cast<WPARAM>(larger), reinterpret_cast<LPARAM>(rect));
    }
    CSize SetItemSize(CSize size);
    // The width is added on both sides of a measured label; the height counts above and below the
    // text, unless SetItemSize has fixed the tab height.
    void SetPadding(CSize size) { SendMessage(TCM_SETPADDING, 0, MAKELPARAM(size.cx, size.cy)); }
    // Returns the list set before. The control keeps the bare pointer, so replace the list here
    // before destroying it.
    CImageList* SetImageList(CImageList* images)
    {
        return reinterpret_cast<CImageList*>(SendMessage(TCM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(images)));
    }
    CImageList* GetImageList() const { return reinterpret_cast<CImageList*>(::SendMessage(m_hWnd, TCM_GETIMAGELIST)); }
};
