#pragma once

#include "platform/toolkit/notice/PopupControl.h"

#include <functional>

// What the quote service warns of.
enum WarningKind : int { WarningQuotesLate = 1, WarningNetworkSlow, WarningProcessorBusy, WarningNoProcessorWatch };

CString DescribeWarning(int kind, int value);

class CTextPopup;
class CDelayMsgPopupControl;

// The notices and warnings that stand in the corner of the screen until the user closes them.
class CTextPopups {
public:
    struct Notice {
        CString origin; // in the caption: a date, or what sends it
        CString title;
        CString text;
        std::function<void()> onMore; // none: no link
        bool isOnBoard = false; // only the last few of these stand at once
    };

    explicit CTextPopups(CWnd& owner);
    ~CTextPopups();

    void ShowNotice(const Notice& notice);
    // One for each kind; `value` is the delay in seconds, or an error code.
    void ShowDelayWarning(int kind, int value);
    void RemoveDelayWarning(int kind);
    void CloseAll();

    // The warning in one line, at the upper right of the frame.
    void ShowDelayIndicator(int kind, CWnd& frame);
    void RemoveDelayIndicator(int kind);

private:
    void MakeRoomForMessage();
    CTextPopup& AddPopup(CSize size, COLORREF panel);
    void Show(CTextPopup& popup, const CRect& textPlace, const CString& text);

    CWnd& m_owner;
    std::vector<std::unique_ptr<CTextPopup>> m_popups; // closed ones go when the next comes
    std::unique_ptr<CDelayMsgPopupControl> m_indicator;
    int m_indicatedKind = 0;
};
