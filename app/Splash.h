#pragma once

#include "platform/afx.h"
#include "platform/win/thread.h"

// What a splash shows; fixed before its thread runs.
struct SplashLook {
    UINT pictureId = 0;
    CString text;
    CRect textRect;
    bool isBusy = false; // a moving bar, and an end of its own after a minute
    int minimiseAfterSeconds = 0; // 0: never, and no task-bar button
};

SplashLook GetStartSplash(const CString& version);
SplashLook GetSavingSplash();

class CSplashWnd : public CWnd {
public:
    explicit CSplashWnd(SplashLook look)
        : m_look(std::move(look))
    {
    }

    BOOL CreateSplash();
    // Only the owner can close it.
    void PermitClose() { m_mayClose = true; }

protected:
    int OnCreate(const CREATESTRUCT* create);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);
    void OnClose();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT, CPoint) { }
    void OnSysCommand(UINT id, LPARAM param);

private:
    void DrawBusyBar(CDC& dc, CSize size) const;

    SplashLook m_look;
    CBitmap m_picture;
    CFont m_font { "微軟正黑體", -14, 500 };
    bool m_mayClose = false;
    int m_busyStep = 0;

    DECLARE_MESSAGE_MAP()
};

// Keeps painting while the program's thread is busy with long steps.
class CSplashThread : public CWinThread {
public:
    explicit CSplashThread(SplashLook look)
        : m_window(std::move(look))
    {
        m_bAutoDelete = FALSE;
    }

    // Waits for the thread's end. False: it still runs, and with it this object must.
    bool Close();

    BOOL InitInstance() override;

private:
    static constexpr DWORD LongestEndMs = 10'000;

    CSplashWnd m_window;
    CEvent m_isShown { FALSE, TRUE };
};
