/*
 * Adds a background colour and clickable addresses to the multi-line field, by messages of its own
 * beside those of CEdit.
 */
#pragma once

#include "platform/ctl/edit.h"

constexpr UINT EM_SETBKGNDCOLOR = 0x443;
constexpr UINT EM_AUTOURLDETECT = 0x45B;
constexpr UINT EN_LINK = 0x70B;

struct ENLINK {
    // Stands first, so that a pointer to the notification's NMHDR is one to the whole struct too.
    NMHDR nmhdr;
    UINT msg = 0;
    const char* link = nullptr;
};

// A multi-line text with addresses that can be clicked (EN_LINK).
class CRichEditCtrl : public CEdit {
public:
    DECLARE_DYNCREATE(CRichEditCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    COLORREF SetBackgroundColor(BOOL useDefault, COLORREF color)
    {
        return static_cast<COLORREF>(
            SendMessage(EM_SETBKGNDCOLOR, static_cast<WPARAM>(useDefault), static_cast<LPARAM>(color)));
    }
};
