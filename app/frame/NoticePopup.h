#pragma once

#include "platform/ctl/edit.h"
#include "platform/toolkit/notice/PopupControl.h"

#include <functional>

// A notice of the program in the corner of the screen, which stays until the user closes it.
class CNoticePopup : public CXTPPopupControl {
public:
    struct Notice {
        CString caption;
        CString text;
        CString link; // empty: none
        UINT linkIcon = 0;
        std::function<void()> onLink;
    };

    // In the place of what it showed before; above the other one when that is shown.
    void ShowNotice(Notice notice, CWnd* owner, const CNoticePopup* other);

protected:
    void OnClick(CXTPPopupItem* item) override;
    void Notify(int, LPARAM) override { }

private:
    void AddItems();

    Notice m_notice;
    CEdit m_text;
};
