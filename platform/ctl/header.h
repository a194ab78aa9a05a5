/*
 * Declares the flags, messages, notification codes and structs of a column header control,
 * together with a thin CWnd wrapper for it. The item methods of the wrapper pack their arguments
 * into an HDM_ message to their own window and cast the result back, so the wrapper itself holds
 * no column state. Structs travel as plain pointers, which suits a synchronous SendMessage: the
 * caller's struct lives until the call returns.
 */
#pragma once

#include "platform/ctl/common.h"

class CImageList;

constexpr UINT HDI_WIDTH = 1;
constexpr UINT HDI_TEXT = 2;
constexpr UINT HDI_FORMAT = 4;
constexpr UINT HDI_LPARAM = 8;
constexpr UINT HDI_IMAGE = 0x20;
constexpr int HDF_LEFT = 0;
constexpr int HDF_RIGHT = 1;
constexpr int HDF_CENTER = 2;
// The alignment is a two-bit number, not a set of flags. Mask fmt with this before comparing,
// because HDF_LEFT is 0 and cannot be found with a bit test.
constexpr int HDF_JUSTIFYMASK = 3;
constexpr int HDF_SORTDOWN = 0x200;
constexpr int HDF_SORTUP = 0x400;
constexpr int HDF_IMAGE = 0x800;
constexpr int HDF_STRING = 0x4000;
constexpr int HDF_OWNERDRAW = 0x8000;
constexpr DWORD HDS_BUTTONS = 2;

constexpr UINT HDM_GETITEMCOUNT = 0x1200;
constexpr UINT HDM_INSERTITEM = 0x1201;
constexpr UINT HDM_DELETEITEM = 0x1202;
constexpr UINT HDM_GETITEM = 0x1203;
constexpr UINT HDM_SETITEM = 0x1204;
constexpr UINT HDM_HITTEST = 0x1206;
constexpr UINT HDM_GETITEMRECT = 0x1207;
constexpr UINT HDM_SETIMAGELIST = 0x1208;

constexpr UINT HHT_NOWHERE = 1;
constexpr UINT HHT_ONHEADER = 2;
constexpr UINT HHT_ONDIVIDER = 4;

// These negative codes wrap when stored in a UINT: -300 becomes 4294966996. Compare them as UINT,
// not with a wider signed value.
constexpr UINT HDN_ITEMCHANGING = -300; // a result other than 0 refuses
constexpr UINT HDN_ITEMCHANGED = -301;
constexpr UINT HDN_ITEMCLICK = -302;
constexpr UINT HDN_ITEMDBLCLICK = -303;
constexpr UINT HDN_DIVIDERDBLCLICK = -305;
constexpr UINT HDN_BEGINTRACK = -306; // a result other than 0 refuses
constexpr UINT HDN_ENDTRACK = -307;
constexpr UINT HDN_TRACK = -308;

struct HDITEM {
    // HDI_ bits that say which of the fields below count in a call.
    UINT mask = 0;
    int cxy = 0;
    char* pszText = nullptr;
    int cchTextMax = 0;
    int fmt = 0;
    LPARAM lParam = 0;
    int iImage = -1;
};

struct NMHEADER {
    // Must stay the first field, so that the NMHDR pointer of a WM_NOTIFY can be cast to NMHEADER.
    NMHDR hdr;
    int iItem = -1;
    int iButton = 0;
    HDITEM* pitem = nullptr;
};

struct HDHITTESTINFO {
    // The caller fills in the point; flags and iItem carry the answer.
    POINT pt;
    UINT flags = 0;
    int iItem = -1;
};

class CHeaderCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CHeaderCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetItemCount() const { return static_cast<int>(::SendMessage(m_hWnd, HDM_GETITEMCOUNT)); }
    int InsertItem(int index, HDITEM* item)
    {
        return static_cast<int>(
            SendMessage(HDM_INSERTITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(item)));
    }
    BOOL DeleteItem(int index) { return static_cast<BOOL>(SendMessage(HDM_DELETEITEM, static_cast<WPARAM>(index))); }
    BOOL GetItem(int index, HDITEM* item) const
    {
        return static_cast<BOOL>(
            ::SendMessage(m_hWnd, HDM_GETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(item)));
    }
    BOOL SetItem(int index, HDITEM* item)
    {
        return static_cast<BOOL>(SendMessage(HDM_SETITEM, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(item)));
    }
    BOOL GetItemRect(int index, RECT* rect) const
    {
        return static_cast<BOOL>(
            ::SendMessage(m_hWnd, HDM_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(rect)));
    }
    int HitTest(HDHITTESTINFO* info) const
    {
        return static_cast<int>(::SendMessage(m_hWnd, HDM_HITTEST, 0, reinterpret_cast<LPARAM>(info)));
    }
    // The message carries the CImageList pointer itself, not an image list handle, and the result
    // is read back as the same type.
    CImageList* SetImageList(CImageList* images)
    {
        return reinterpret_cast<CImageList*>(SendMessage(HDM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(images)));
    }

    // Called for HDF_OWNERDRAW items.
    virtual void DrawItem(DRAWITEMSTRUCT*) { }

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};
