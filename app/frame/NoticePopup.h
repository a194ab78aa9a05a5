#pragma once

#include "platform/toolkit/notice/PopupControl.h"
#include "ui/PopupEdit.h"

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

    // In the place of what it showed before, where it covers no other.
    void ShowNotice(Notice notice, CWnd* owner);

protected:
    void OnClick(CXTPPopupItem* item) override;
    void Notify(int, LPARAM) override { }

private:
    void AddItems();

    Notice m_notice;
    CPopupEdit m_text;
};

void OpenHomePage(); // of the product; the title of every notice leads there
