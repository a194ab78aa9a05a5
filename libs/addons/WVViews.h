#pragma once

#include "platform/afx.h"

// How a plug-in's windows come to look like the terminal's. User-interface thread.

// Of a plug-in; told when the user has chosen another style.
class IWVListener {
public:
    virtual void OnChanged() = 0;

protected:
    ~IWVListener() = default;
};

// The colors of a main frame. Style -1 is the one in use, 0 to 5 are the built-in ones.
class IWVColorSet {
public:
    virtual int GetStyle() = 0;
    virtual COLORREF GetColor(int id) = 0;
    virtual int GetAlpha(int id) = 0;
    virtual COLORREF GetSymbolColor(const CString& symbol) = 0;
    virtual COLORREF GetStyleColor(int id, int style) = 0;
    virtual int GetStyleAlpha(int id, int style) = 0;
    virtual COLORREF GetStyleSymbolColor(const CString& symbol, int style) = 0;
    virtual bool AddListener(IWVListener* listener) = 0; // false for one that is there
    virtual bool RemoveListener(IWVListener* listener) = 0;
    virtual ~IWVColorSet() = default;
};

// Kinds are FontKind; a size of 0 is the default one. Fonts of the Get operations stay the host's.
class IWVFontMgr {
public:
    virtual int GetDefaultFontSize() = 0;
    virtual CString GetDigitFontFace() = 0;
    virtual CString GetTextFontFace() = 0;
    virtual BOOL GetFont(const char* face, int size, BOOL bold, CFont** font) = 0;
    virtual BOOL GetFontByKind(int kind, const char* face, int size, CFont** font) = 0;
    virtual BOOL GetKindFont(int kind, int size, CFont** font) = 0;
    virtual BOOL GetSizeFont(int size, CFont** font) = 0;
    // The caller's own.
    virtual BOOL NewFont(const char* face, int size, BOOL bold, CFont** font) = 0;
    virtual BOOL NewFontByKind(int kind, const char* face, int size, CFont** font) = 0;
    virtual int OffsetSize(int size, int steps) = 0; // of the sizes that users choose from
    virtual bool CanStepSize(int size, BOOL up) = 0;
    virtual int StepSize(int size, BOOL up) = 0;
    virtual bool AddListener(IWVListener* listener) = 0;
    virtual bool RemoveListener(IWVListener* listener) = 0;

protected:
    ~IWVFontMgr() = default;
};

// The property "m_bShowAlertHistDlg" says whether a hit opens the list of alerts.
class IWVUitl {
public:
    virtual CString GetAppInfo(CString& out, const CString& key) = 0;
    virtual CString GetProperty(CString& out, const CString& name) = 0;
    virtual BOOL SetProperty(const CString& name, int value) = 0;
    virtual ~IWVUitl() = default;
};
