#pragma once

#include "platform/text/string.h"

class CListID;
class CQOSymbolListMgr;
struct MSG;

// Takes a hot key that the user chose; kind 0 opens the mini mode, 1 hides the program.
class CHotkeySetting {
public:
    virtual ~CHotkeySetting() = default;
    virtual bool SetHotkey(int kind, int virtualKey) = 0;
};

struct mInitParameter {
    HWND owner = nullptr;
    HWND mainWindow = nullptr;
    char applicationId[260] = {};
    char title[260] = {};
    CString settingsFile; // minimode.xml with its folder
    void* symbolHub = nullptr;
    void* fontManager = nullptr;
    CQOSymbolListMgr* symbolLists = nullptr;
    CHotkeySetting* hotkeys = nullptr;
    int mode = 0;
    BOOL flag = FALSE;
};

// What the mini window asks of its main window: WM_USER + 0xc with these as wParam.
constexpr UINT WM_FRAME_REQUEST = 0x40C;
enum MiniRequest {
    MiniHideAll = 1,
    MiniOpenSymbol = 4, // lParam: CString*
    MiniToNormal = 5,
};

// A few quotes in a small window while the program is out of the way.
class IMiniWindow {
public:
    virtual ~IMiniWindow() = default;
    virtual HWND GetWindow() = 0;
    virtual void Show(BOOL show) = 0;
    virtual void Release() = 0; // ends it
    virtual BOOL PreTranslate(MSG* message) = 0;
    virtual HWND GetMainWindow() = 0;
    virtual void Attach(const mInitParameter* parameter) = 0; // to another main window
    virtual HWND GetChartAnchor() = 0;
    virtual void SetState(int state) = 0;
    virtual void SetTransparency(int value, int) = 0; // 0 to 255, opaque
    virtual void SetStay(int value) = 0;

    // For the chart beside it.
    virtual bool IsMouseOver() = 0;
    virtual int GetOpacity() = 0;
    virtual int GetFadeLevel() = 0;
    virtual const CListID& GetListID() = 0;
};

BOOL InitMiniWV(void*);
void FiniMiniWV();
// Paths below the program folder. A failed read leaves `key` alone.
BOOL GetHotkey(int& key, int kind, const char* path, BOOL = TRUE);
BOOL SetHotkey(int kind, int key, const char* path, BOOL = TRUE);
IMiniWindow* mCreateMiniWV(const mInitParameter* parameter); // null: none
