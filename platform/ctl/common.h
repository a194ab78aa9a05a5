/*
 * Holds the notification codes, custom-draw stages and replies, and the notification structures
 * that controls share, so that each control header need not declare its own.
 */
#pragma once

#include "platform/base/constants.h"
#include "platform/win/wnd.h"

// Notifications that several controls send with WM_NOTIFY.
constexpr UINT NM_OUTOFMEMORY = -1;
// The negative codes wrap round in the unsigned type: -2 is stored as 0xFFFFFFFE, matching the
// unsigned code field of NMHDR.
constexpr UINT NM_CLICK = -2;
constexpr UINT NM_DBLCLK = -3;
constexpr UINT NM_RETURN = -4;
constexpr UINT NM_RCLICK = -5;
constexpr UINT NM_RDBLCLK = -6;
constexpr UINT NM_SETFOCUS = -7;
constexpr UINT NM_KILLFOCUS = -8;
constexpr UINT NM_CUSTOMDRAW = -12;
constexpr UINT NM_HOVER = -13;
constexpr UINT NM_RELEASEDCAPTURE = -16;

constexpr UINT CDDS_PREPAINT = 1;
constexpr UINT CDDS_POSTPAINT = 2;
constexpr UINT CDDS_ITEM = 0x10000;
constexpr UINT CDDS_ITEMPREPAINT = 0x10001;
constexpr UINT CDDS_ITEMPOSTPAINT = 0x10002;
constexpr UINT CDDS_SUBITEM = 0x20000;
constexpr LRESULT CDRF_DODEFAULT = 0;
constexpr LRESULT CDRF_NEWFONT = 2;
constexpr LRESULT CDRF_SKIPDEFAULT = 4;
constexpr LRESULT CDRF_NOTIFYPOSTPAINT = 0x10;
constexpr LRESULT CDRF_NOTIFYITEMDRAW = 0x20;
// Has the same value as CDRF_NOTIFYITEMDRAW; only the draw stage being answered tells the two
// apart.
constexpr LRESULT CDRF_NOTIFYSUBITEMDRAW = 0x20;

struct NMCUSTOMDRAW {
    // Must stay first: WM_NOTIFY passes a pointer to the header, which receivers cast to the whole
    // structure.
    NMHDR hdr;
    UINT dwDrawStage = 0;
    HDC hdc = nullptr;
    RECT rc;
    DWORD_PTR dwItemSpec = 0;
    UINT uItemState = 0;
    LPARAM lItemlParam = 0;
};

struct NMKEY {
    NMHDR hdr;
    UINT nVKey = 0;
    UINT uFlags = 0;
};
