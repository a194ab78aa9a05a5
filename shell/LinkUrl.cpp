#include "shell/LinkUrl.h"

#include "libs/files/AttrSet.h"
#include "shell/AppValues.h"

namespace {

constexpr const char* Schemes[] = { "", "page", "http", "module", "ohttp", "ohttps", "http-F10", "http2" };
constexpr std::string_view Mark = "://";
constexpr int LinkFileVersion = 100;

int FindScheme(const CString& scheme)
{
    for (int kind = LinkPage; kind <= LinkHttp2; ++kind) {
        if (scheme.CompareNoCase(Schemes[kind]) == 0)
            return kind;
    }
    return scheme.CompareNoCase("https") == 0 ? LinkHttp : LinkNone;
}

}

CString CLinkUrl::GetSchemeName(int kind)
{
    return kind >= LinkNone && kind <= LinkHttp2 ? Schemes[kind] : "";
}

bool CLinkUrl::Parse(const CString& text)
{
    int mark = text.Find(Mark);
    if (mark < 0)
        return false;
    auto scheme = text.Left(mark);
    int slash = scheme.Find('/');
    int kind = FindScheme(slash < 0 ? scheme : scheme.Left(slash));
    if (kind == LinkNone)
        return false;
    if (slash >= 0)
        m_qualifier = scheme.Mid(slash + 1);
    auto rest = text.Mid(mark + static_cast<int>(Mark.size()));
    int question = rest.Find('?');
    m_address = text;
    m_kind = kind;
    m_path = question < 0 ? rest : rest.Left(question);
    m_query = question < 0 ? CString() : rest.Mid(question + 1);
    return true;
}

bool CLinkUrl::Set(int kind, const CString& path, const CString& query)
{
    if (kind != LinkPage && kind != LinkHttp && kind != LinkModule && kind != LinkHttp2)
        return false;
    m_kind = kind;
    m_path = path;
    m_query = query;
    m_address = BuildUrl(kind, path, query);
    return true;
}

CString CLinkUrl::BuildUrl(int kind, const CString& path, const CString& query)
{
    if (kind <= LinkNone || kind > LinkHttp2 || kind == LinkProfile)
        return {};
    CString scheme = kind == LinkOutside ? "http" : kind == LinkOutsideSecure ? "https" : Schemes[kind];
    auto address = scheme + Mark + path;
    return query.IsEmpty() ? address : address + "?" + query;
}

void CLinkUrl::Clear()
{
    m_kind = LinkNone;
    m_address.Empty();
    m_path.Empty();
    m_query.Empty();
    m_target.Empty();
}

bool CLinkUrl::IsEqual(const CLinkUrl& other) const
{
    return m_kind != LinkNone && m_kind == other.m_kind && m_path.CompareNoCase(other.m_path) == 0
        && m_query.CompareNoCase(other.m_query) == 0;
}

bool CLinkUrl::IsEqualText(const CString& text) const
{
    CLinkUrl other;
    return other.Parse(text) && IsEqual(other);
}

bool CLinkUrl::Load(IAttrSet* root)
{
    try {
        int version = 0;
        CAttrSetHelper(root).GetAttr("Version", version);
        if (version != LinkFileVersion)
            return false;
        Clear();
        auto param = root->GetChildSet("Param");
        if (!param)
            return false;
        CString address;
        CAttrSetHelper(param.get()).GetAttr("Url", address);
        return Parse(address);
    } catch (const CAttrSetException&) {
        return false;
    }
}

bool CLinkUrl::Save(IAttrSet* root) const
{
    CAttrSetHelper(root).SetAttr("Version", LinkFileVersion);
    auto param = root->GetChildSet("Param");
    if (!param)
        return false;
    CAttrSetHelper(param.get()).SetAttr("Url", AppValues().MakeUrlPortable(m_address));
    return true;
}

bool HasUrlScheme(const CString& text)
{
    return text.Find(Mark) > 0;
}

CString MakeHelpAddress(const CString& page, const CString& query)
{
    auto address = "ohttp/help" + CString(Mark) + page;
    return query.IsEmpty() ? address : address + "?" + query;
}
