#pragma once

#include "platform/text/string.h"

class IAttrSet;

enum LinkKind : int {
    LinkNone = 0,
    LinkPage = 1, // a page file, a system page, or with an empty path a new page
    LinkHttp = 2, // in the program's web view; https too
    LinkModule = 3, // the path is its number
    LinkOutside = 4, // http in a browser outside
    LinkOutsideSecure = 5,
    LinkProfile = 6, // company profile
    LinkHttp2 = 7,
};

// An address of anything that the program opens: scheme://path?query
class CLinkUrl {
public:
    CLinkUrl() = default;

    // False leaves the link as it was.
    bool Parse(const CString& text);
    bool Set(int kind, const CString& path, const CString& query = {});
    void Clear();
    void SetTarget(const CString& target) { m_target = target; }

    const CString& GetAddress() const { return m_address; }
    int GetKind() const { return m_kind; }
    bool IsSecure() const { return m_kind == LinkOutsideSecure || m_address.Left(6).CompareNoCase("https:") == 0; }
    const CString& GetQualifier() const { return m_qualifier; } // "help" of ohttp/help://
    const CString& GetPath() const { return m_path; }
    const CString& GetQuery() const { return m_query; }
    const CString& GetTarget() const { return m_target; } // what a view inside shows

    // Kind, path and query, without regard to case. No link equals nothing.
    bool IsEqual(const CLinkUrl& other) const;
    bool IsEqualText(const CString& text) const;

    // The element of a link file.
    bool Load(IAttrSet* root);
    bool Save(IAttrSet* root) const;

    static CString BuildUrl(int kind, const CString& path, const CString& query = {});
    static CString GetSchemeName(int kind);

private:
    CString m_address;
    int m_kind = LinkNone;
    CString m_qualifier;
    CString m_path;
    CString m_query;
    CString m_target;
};

bool HasUrlScheme(const CString& text);
CString MakeHelpAddress(const CString& page, const CString& query = {});
