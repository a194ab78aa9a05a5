#include "web/store/StrategyStore.h"

#include "libs/text/StrUtil.h"
#include "libs/web/EncryptEngine.h"
#include "libs/web/WebRequest.h"
#include "platform/file/path.h"
#include "platform/xml/dom.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/ProgramLog.h"
#include "web/PageJson.h"

StrategyStoreFile StrategyStoreFile::Read()
{
    XmlDocument document;
    document.LoadFile(FindInstalledFile("StrategyStoreURL.xml"));
    auto read = [&](const char* path) { return document.SelectNode(path).GetAttribute("val"); };
    StrategyStoreFile file { read("/Result/StrategyStore"), read("/Result/StrategyStoreURL"),
        read("/Result/StrategyStoreKey") };
    file.urlList.Replace("amp;", "");
    return file;
}

CStrategyStoreURLMgrImp::CStrategyStoreURLMgrImp(const CString& userId, const CString& key)
{
    CEncryptEngine engine;
    CString seed, sealed;
    if (!key.IsEmpty() && engine.GenSeed(key, seed) >= 0)
        engine.EncryptMessage(seed, userId, sealed);
    m_strUserKey = "__FqC__" + CUrlEncoder::Encode(sealed);
}

bool CStrategyStoreURLMgrImp::SplitUrlList()
{
    if (m_strUrlList.IsEmpty() || m_strStore.IsEmpty())
        return false;
    m_vecUrls.clear();
    for (int start = 0; start <= m_strUrlList.GetLength(); start += m_vecUrls.back().GetLength() + 1)
        m_vecUrls.push_back(m_strUrlList.Mid(start).SpanExcluding(";"));
    return true;
}

CString CStrategyStoreURLMgrImp::GetEntry(Entry entry, const char* label) const
{
    auto text = m_vecUrls.size() < EntryCount ? CString() : m_vecUrls[entry];
    text.Replace(label, "");
    return text;
}

CString CStrategyStoreURLMgrImp::GetPageWithToken(Entry entry, const char* label) const
{
    auto address = GetEntry(entry, label);
    address.Replace("{0}", "[QO.STRATEGYTOKEN]");
    address.Replace("[QO.STRATEGYTOKEN]", CUrlEncoder::Encode(m_strToken));
    return address;
}

CString CStrategyStoreURLMgrImp::GetTokenAddress() const
{
    auto address = GetEntry(TokenEntry, "Token:");
    address.Replace("[ZOLT.STRATEGYSTORE]", m_strStore);
    address.Replace("{0}", "[ZOLT.RWKEY]");
    address.Replace("{1}", m_strUserKey);
    address.Replace("{2}", "[QO.ZOLTAPPID]");
    return address;
}

void CStrategyStoreURLMgrImp::RequestToken()
{
    CString error;
    auto& values = AppValues();
    auto address = values.ReplaceUrlMacros(values.FillUserMacros(GetTokenAddress()));
    auto reply = CURLRespStrUtil::GetRespStr(address, error);
    if (!error.IsEmpty())
        WriteProgramLog(LogInformation, "雲端策略中心 GetJson Fail!!, Error: %s", error);
    TakeTokenReply(reply);
}

void CStrategyStoreURLMgrImp::TakeTokenReply(const CString& reply)
{
    auto root = ParseJson(reply).value_or(Json::Value());
    auto& result = MemberOf(root, "Result");
    if (MemberOf(root, "Success") != Json::Value(true) || MemberOf(result, "token").isNull())
        return;
    m_strToken = TextOf(MemberOf(result, "token"));
    if (MemberOf(result, "home").isNull() || MemberOf(result, "logout").isNull())
        return;
    m_strHome = TextOf(MemberOf(result, "home"));
    m_strLogout = TextOf(MemberOf(result, "logout"));
}

void CStrategyStoreFeature::OnLoginState(int)
{
    auto* alerts = GetIWVSymbolAlertDataHandle();
    auto user = GetSymbolHub() ? GetSymbolHub()->GetUserId() : CString();
    if (!alerts || user == m_user)
        return;
    auto file = StrategyStoreFile::Read();
    m_store = std::make_shared<CStrategyStoreURLMgrImp>(m_user = user, file.key);
    m_store->SetStoreAddress(file.address);
    m_store->SetUrlList(file.urlList);
    m_store->SetEnabled(m_store->SplitUrlList());
    alerts->SetStoreURLMgr(m_store);
}

REGISTER_FEATURE(CStrategyStoreFeature)
