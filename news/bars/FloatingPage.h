#pragma once

#include "libs/program/CloseKey.h"
#include "libs/web/HtmlCtrl.h"

class IFeatureFrame;

// A window over a main frame that shows a web page. Closing only hides it.
class CFloatingPage : public CWnd {
protected:
    explicit CFloatingPage(IFeatureFrame& frame)
        : m_frame(frame)
    {
    }

    // Hidden; sizes are shares of the screen.
    bool Create(UINT titleId, double width, double height, int colorStyle);
    void ShowAt(CPoint corner); // one that is shown stays where the user has put it
    virtual CRect GetPageRect(CSize client) const { return { {}, client }; }
    virtual void OnClose() { ShowWindow(SW_HIDE); }
    BOOL PreTranslateMessage(MSG* message) override
    {
        return CWnd::PreTranslateMessage(message) || CloseByEscape(*this, *message);
    }
    virtual void OnSize(UINT type, int width, int height);

    IFeatureFrame& m_frame;
    CQOHtmlCtrl m_page;

private:
    void OnGetMinMaxInfo(MINMAXINFO* info);
    DECLARE_MESSAGE_MAP()
};
