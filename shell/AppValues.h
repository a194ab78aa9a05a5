#pragma once

#include "platform/afx.h"

#include <map>

class CColorSet;

// Who the program is, from the version data of the resource library. The settings lie below company, product and id.
struct AppIdentity {
    CString company;
    CString product;
    CString name;
    CString id;
    CString version;
    CString shortVersion;
    CString fullVersion; // with the build
    CString language;
    CString legal;
    CString fileName;
    CString configFileName;
    CString edition; // not empty: the trade service carries the login
};

// qo.ini, read once at the start.
struct AppOptions {
    int editSystemPage = 0;
    int extraFrames = 0; // 0 to 4
    int systemTimeIntervalMs = 200;
    bool logPerformance = false;
};

// What windows ask about the running program: its identity and options, what the login gave the user, and the macros in
// addresses. Answers are empty where nothing is known. User-interface thread.
class CAppValues {
public:
    const AppIdentity& Identity() const { return m_identity; }
    const AppOptions& Options() const { return m_options; }
    const CString& GetLangCode() const { return m_langCode; } // "TW" or "CN"
    bool CanEditSystemPage() const { return m_options.editSystemPage != 0; }
    bool IsLogPerformance() const { return m_options.logPerformance; }

    // "APPVERSION", "DDESERVERNAME", "UserPath", "UserDataPath", "APPID", "InstallFolder", "APPLANG",
    // "DefaultUserFolder"
    CString GetAppInfo(const CString& key) const;
    CString GetXmlEncoding() const;
    CString GetXmlHeader() const; // the declaration and a line feed

    // ---- The user's entitlements
    // "USERIDFULL", "RWKEY", "EXCHAUTH", "REALTIMEEXCHAUTH", "DATASET", "NewsEmbedAPI" ...
    CString GetUserMacroValue(const CString& name) const;
    // "A;B"; decorated "@A@B@"
    CString GetFeatures(bool decorated = false) const;
    CString GetHtmlKey(bool keepCN) const;
    bool HasRealTimeExchange(int exchange) const;
    CString GetServerSetting(const CString& key) const; // "UIFUNC"
    void LoadServerSetting(const CString& key);
    // Cuts ";FUNC:<name>" off the text. True: the user has that function or feature.
    bool CheckFuncTagEx(CString& text) const;

    // ---- Addresses
    // The user's key and ids go into addresses of session hosts only; elsewhere nothing stands in their place.
    CString ReplaceUrlMacros(const CString& address, const char* symbol = nullptr) const;
    // Key and ids alone, into what the installation itself sends to a site that it names.
    CString FillUserMacros(const CString& text) const;
    // The server, the folders and the user's key back to their macros, before an address is stored.
    CString MakeUrlPortable(const CString& address) const;
    bool ReplaceDefSymbolMacros(CString& text) const;
    // The name in the store of system files; empty for other addresses.
    static CString GetRcFileName(const CString& address);
    // Headers and cookies that web pages of the firm need; false before the login, and for other sites.
    bool BuildWebRequestHeaders(const CString& address, CString& headers) const;
    // The style sheet of web pages; a null size means the user's default.
    bool ExpandFontSizeMacros(CString& out, const int* fontSize, const CColorSet* colors) const;
    bool GetStyleSheet(CString& out, const int* fontSize) const; // in the colors of the main frame

    // ---- For who starts the program
    void SetIdentity(AppIdentity identity) { m_identity = std::move(identity); }
    void SetOptions(AppOptions options) { m_options = std::move(options); }
    void SetLangCode(const CString& code) { m_langCode = code; }

private:
    bool TakeFuncTag(CString& text, const CString& allowed) const;

    AppIdentity m_identity;
    AppOptions m_options;
    CString m_langCode = "TW";
    std::map<CString, CString> m_serverSettings;
};

CAppValues& AppValues();

// The partner's web server computes the same number to know our links.
int ComputeLinkKey(const CString& text);
// As a browser takes it: the program's own schemes (http2, http-F10, ohttp, ohttps) become http and https.
CString ToBrowserAddress(const CString& address);

// A window outside the main frames that has its own colors.
class IColorSetOwner {
public:
    virtual CColorSet* GetOwnColorSet() = 0;

protected:
    ~IColorSetOwner() = default;
};

// Of the main frame around the window, or of a window with colors of its own; null without either.
CColorSet* GetColorSetOf(const CWnd* window);

// The pressed button. Plain questions and messages get the warning icon.
int ShowMessageBox(CWnd* parent, const CString& text, UINT style = MB_OK);
int ShowMessageBoxById(CWnd* parent, UINT textId, UINT style = MB_OK);
