/*
 * Fetches and stores the user's files at the broker through requests to one page, with the content
 * as Base64. Fetch notes the service and the user; Store then asks that same service, and
 * IsOwnerHere compares with that user, so Fetch has to come first. Ask packs the parameters and
 * starts the request, and a receiver turns the answer into a copy or an outcome. CallLater runs
 * one function after a pause, by a window timer.
 */
#include "libs/cloud/CloudFiles.h"

#include "libs/orders/DealMgr.h"
#include "platform/sec/cipher.h"
#include "platform/xml/dom.h"

namespace {

constexpr const char* PageName = "eUserFile";
constexpr UINT_PTR LaterTimer = 1;

// Null when there is no main account, which each caller checks.
const AccInfo* FindMainAccount(const CString& service)
{
    return DealMgr()->GetLogins(service).GetMainAccount();
}

// The answer's element; none when the broker has refused.
XmlNode ReadAnswer(ITSResult& result, XmlDocument& document)
{
    if (result.GetResultCode() != 0 || !document.LoadText(result.GetInfoXML().Std()))
        return {};
    return document.SelectNode("//File");
}

}

CString CloudFiles::GetOwner()
{
    auto* account = FindMainAccount({});
    std::string owner = account ? (DealMgr()->GetActServiceTSID() + account->uid).Std() : "";
    // "A1-2 b" becomes "A12b". The sign is unsigned because isalnum is undefined for negative
    // values.
    std::erase_if(owner, [](unsigned char sign) { return !std::isalnum(sign); });
    return owner;
}

bool CloudFiles::IsOwnerHere() const
{
    auto* account = FindMainAccount(m_service);
    return account && m_user == account->uid;
}

bool CloudFiles::Ask(std::vector<CString> parameters, Receiver receiver)
{
    auto service = DealMgr()->GetTSObject(m_service);
    auto* account = FindMainAccount(m_service);
    CComPtr<ITSParam> values;
    CComPtr<ITSRequest> request;
    if (!service || !account || !GxPCreateTSParam(&values))
        return false;
    values->SetCount(static_cast<int>(parameters.size()));
    for (int i = 0; i < values->GetCount(); ++i)
        values->SetParam(i, parameters[i]);
    return GxPRequest_MIXQueryData(service, &request, PageName, values)
        && Start(*service, request, account->id, account->kind, std::move(receiver));
}

bool CloudFiles::Fetch(const CString& name, OnFetched onFetched)
{
    // Set before Ask, which looks up the service and account by it.
    m_service = DealMgr()->GetActServiceTSID();
    auto* account = FindMainAccount(m_service);
    m_user = account ? account->uid : "";
    return Ask({ "Q", name }, [onFetched](ITSResult& result) {
        XmlDocument document;
        auto file = ReadAnswer(result, document);
        auto content = DecodeBase64(file.GetAttribute("Content").Std());
        // Files count as not kept just when no File element came and the code is GXP_OK or
        // GXP_NOT_SUPPORTED. After another error, or with content that can't be decoded, the copy
        // is missing but keepsFiles is true.
        auto code = result.GetResultCode();
        onFetched(
            file && content ? std::optional(CloudCopy { file.GetAttributeInt("Version"), *content }) : std::nullopt,
            file || (code != GXP_OK && code != GXP_NOT_SUPPORTED));
    });
}

bool CloudFiles::Store(const CString& name, const CloudCopy& onVersion, OnStored onStored)
{
    std::vector<CString> parameters { "U", name, FormatText("%d", onVersion.version), EncodeBase64(onVersion.content) };
    return Ask(std::move(parameters), [onStored](ITSResult& result) {
        XmlDocument document;
        auto file = ReadAnswer(result, document);
        // The presence of Conflict decides, whatever its value.
        auto outcome = !file ? Outcome::Failed : file.HasAttribute("Conflict") ? Outcome::Conflict : Outcome::Stored;
        onStored(outcome, file.GetAttributeInt("Version"));
    });
}

void CloudFiles::CallLater(UINT milliseconds, std::function<void()> function)
{
    // One function can wait at a time: a further call replaces it and restarts the timer.
    m_later = std::move(function);
    SetTimer(LaterTimer, milliseconds);
}

LRESULT CloudFiles::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_TIMER)
        return BrokerCalls::WindowProc(message, wParam, lParam);
    // A window timer repeats until it is killed.
    KillTimer(LaterTimer);
    // Emptied before the call, as the function may itself use CallLater; clearing m_later
    // afterwards would lose what it has just set.
    if (auto function = std::exchange(m_later, nullptr))
        function();
    return 0;
}
