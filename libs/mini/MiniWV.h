#pragma once

#include "platform/base/rect.h"
#include "platform/text/string.h"

class CListID;
class CQOSymbolListMgr;

// The two keys that reach the program whatever window has the focus; kind 0 opens the mini mode, 1 hides the program.
class CHotkeySetting {
public:
    virtual ~CHotkeySetting() = default;
    virtual bool SetHotkey(int kind, int virtualKey) = 0; // false: the key can't be had
    virtual int GetHotkey(int kind) const = 0; // 0: none
};

struct mInitParameter {
    HWND owner = nullptr;
    HWND mainWindow = nullptr;
    CString title;
    CString settingsFile; // minimode.xml with its folder
    CQOSymbolListMgr* symbolLists = nullptr;
    CHotkeySetting* hotkeys = nullptr;
};

// What the mini window asks of its main window: WM_USER + 0xc with these as wParam.
constexpr UINT WM_FRAME_REQUEST = 0x40C;
enum MiniRequest {
    MiniHideAll = 1,
    MiniOpenSymbol = 4, // lParam: const char*, the symbol's id
    MiniToNormal = 5,
    MiniChart = 6, // lParam: const MiniChartRequest*
    MiniChartReload = 9,
    MiniOpenFromOutside = 10, // lParam: const char*, "symbol|list"
};

// To the floating chart beside the mini window.
struct MiniChartRequest {
    enum class Kind { Update = 0, Show = 2, Hide = 3 };
    Kind kind = Kind::Update;
    CString symbol; // to show
    CPoint anchor; // on the screen, to show it there
    int side = 0; // of the mini window: 0 where there is room, 1 right, 2 left
    int fadeLimit = 0; // 0 to 10: how far both fade while the mouse is elsewhere
};

// A few quotes in a small window while the program is out of the way.
class IMiniWindow {
public:
    virtual ~IMiniWindow() = default;
    virtual HWND GetWindow() = 0;
    virtual void Show(BOOL show) = 0;
    virtual void Release() = 0; // ends it
    virtual HWND GetMainWindow() = 0;
    virtual void Attach(const mInitParameter* parameter) = 0; // to another main window
    virtual const CListID& GetListID() = 0;
    virtual void SetFading(int alpha) = 0; // along with the chart: 0 to 255, opaque
    virtual void OnChartHidden() = 0;
};

BOOL InitMiniWV();
void FiniMiniWV();
// Paths below the program folder. A failed read leaves `key` alone.
BOOL GetHotkey(int& key, int kind, const char* path);
BOOL SetHotkey(int kind, int key, const char* path);
IMiniWindow* mCreateMiniWV(const mInitParameter* parameter); // null: none
