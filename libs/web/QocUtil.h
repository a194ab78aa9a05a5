#pragma once

#include "platform/text/string.h"

#include <vector>

class CEdit;
class CWnd;

// Small services of the program. Any thread, but for those that take a window.
class CQocUtil {
public:
    // Opens the address in a browser window of the program. Headers and post data go with the first request; the flag
    // is 1 for pages that must not see earlier cookies.
    static BOOL IEBrowser(const char* address, const char* headers = "", const char* caption = "",
        const char* postData = "", int flag = 0);

    static CString GetModulePath(); // the program folder, without a separator at its end
    static CString Base64Enc(const CString& text);
    // Bytes that are not UTF-8 are read as Big5.
    static CString Base64Dec(const CString& text);
    static BOOL GetLocalIP(char* buffer, int size);
    // An installation program for this system, by its marker. Whoever runs it verifies its signature first.
    static BOOL IsInstallExe(const char* path);
    // A new last line, scrolled to.
    static void Report(CEdit* edit, const char* text);
    static void BringWnd2Top(CWnd* window);
    // Whether version a is above b, number by number. `special` is 1 when b is no version.
    static BOOL VerStrLarger(const CString& a, const CString& b, int& special);
    static BOOL EncryptMD5(const CString& text, BYTE* digest); // 16 bytes, of the Big5 text
};

// A key for caches: a text and two numbers.
class CQotCacheItem {
public:
    CQotCacheItem(const CString& text, int first, int second)
        : m_key { text, first, second }
    {
    }
    virtual ~CQotCacheItem() = default;

    struct Key {
        CString text;
        int first;
        int second;
        auto operator<=>(const Key&) const = default;
    };
    const Key& GetKey() const { return m_key; }

private:
    Key m_key;
};
