#pragma once

#include "platform/toolkit/notice/PopupControl.h"
#include "trade/notices/ReportContent.h"

#include <span>

class CActPopupControl;

// The reports that stand in the corner of the screen.
class ActPopups {
public:
    enum Item : int { CloseAllItem = 6698, DetailsItem = 6701, CloseItem = 6702 };

    explicit ActPopups(std::function<void(const COrder&)> openDetails);
    ~ActPopups();

    // For that many seconds; 0: until it is closed.
    void Show(CWnd* owner, const COrder& report, const ReportContent& content, bool isTall, int seconds);
    void CloseAll();
    void Clear(); // without fading
    std::vector<CXTPPopupControl*> List() const;

private:
    friend class CActPopupControl;

    void OnClick(CActPopupControl& popup, int item);
    void OnClosed(CActPopupControl& popup);

    std::function<void(const COrder&)> m_openDetails;
    std::vector<std::unique_ptr<CActPopupControl>> m_popups; // oldest first
};
