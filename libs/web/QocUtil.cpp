/*
 * Gathers unrelated helpers for text encodings, version numbers, the local address, installer
 * files and windows. They keep no state between calls. Those that take a pointer test it first and
 * do nothing, or return FALSE, when it is null.
 */
#include "libs/web/QocUtil.h"

#include "libs/web/BrowserWnd.h"
#include "platform/ctl/edit.h"
#include "platform/file/path.h"
#include "platform/sec/cipher.h"
#include "platform/sys/process.h"
#include "platform/sys/shell.h"
#include "platform/text/mbcs.h"

#include <charconv>
#include <fstream>

BOOL CQocUtil::IEBrowser(const char* address, const char* headers, const char* caption, const char* postData, int flag)
{
    return CBrowserWnd::Open(address, headers, caption, postData, flag != 0) != nullptr;
}

CString CQocUtil::GetModulePath()
{
    return GetProgramFolder();
}

CString CQocUtil::Base64Enc(const CString& text)
{
    return EncodeBase64(text);
}

CString CQocUtil::Base64Dec(const CString& text)
{
    // Text that is no Base64 ends as an empty string, the same as an empty input.
    auto bytes = DecodeBase64(text).value_or("");
    return IsValidUtf8(bytes) ? CString(bytes) : FromBig5(bytes);
}

BOOL CQocUtil::GetLocalIP(char* buffer, int size)
{
    if (!buffer || size <= 0)
        return FALSE;
    // Emptied first, so that the caller has a valid empty string even when no adapter has an
    // address.
    buffer[0] = '\0';
    for (auto& adapter : GetNetworkAdapters()) {
        if (adapter.ipAddress.IsEmpty())
            continue;
        CopyFixed(buffer, static_cast<std::size_t>(size), adapter.ipAddress);
        return TRUE;
    }
    return FALSE;
}

BOOL CQocUtil::IsInstallExe(const char* path)
{
    // Packages of this system are installed by its own installer, never run.
    constexpr std::string_view Marker = "#!qo-installer";
    std::ifstream file(ToNativePath(path), std::ios::binary);
    std::string start(Marker.size(), '\0');
    // A file shorter than the marker fails in read, so it is no installer.
    return file.read(start.data(), static_cast<std::streamsize>(start.size())) && start == Marker;
}

void CQocUtil::Report(CEdit* edit, const char* text)
{
    if (!edit || !edit->GetSafeHwnd())
        return;
    CString before;
    edit->GetWindowText(before);
    int end = before.GetLength();
    edit->SetSel(end, end);
    edit->ReplaceSel(before.IsEmpty() ? CString(text) : CString("\n") + text);
    edit->SendMessage(EM_SCROLLCARET);
}

void CQocUtil::BringWnd2Top(CWnd* window)
{
    if (!window || !window->GetSafeHwnd())
        return;
    // Asked first because a minimized window still counts as visible.
    if (window->IsIconic())
        window->ShowWindow(SW_RESTORE);
    else if (!window->IsWindowVisible())
        window->ShowWindow(SW_SHOW);
    window->SetForegroundWindow();
}

namespace {

std::optional<std::vector<int>> ParseVersion(std::string_view text)
{
    std::vector<int> numbers;
    while (true) {
        int number = 0;
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        // Empty parts, as in "1." or "1..2", and numbers too big for an int fail here too, and the
        // whole text is then no version.
        if (error != std::errc() || number < 0)
            return {};
        numbers.push_back(number);
        text.remove_prefix(static_cast<std::size_t>(end - text.data()));
        if (text.empty())
            break;
        if (text.front() != '.')
            return {};
        text.remove_prefix(1);
    }
    // Zeros at the end don't count: "1.20.0" becomes 1, 20 and equals "1.20", which would
    // otherwise be the smaller one. "0.0" becomes an empty list, below every other version.
    while (!numbers.empty() && numbers.back() == 0)
        numbers.pop_back();
    return numbers;
}

}

BOOL CQocUtil::VerStrLarger(const CString& a, const CString& b, int& special)
{
    auto left = ParseVersion(a), right = ParseVersion(b);
    special = right ? 0 : 1;
    // Vectors compare number by number, so 1.10 is above 1.9. If either text is no version the
    // answer is FALSE.
    return left && right && *left > *right;
}

BOOL CQocUtil::EncryptMD5(const CString& text, BYTE* digest)
{
    if (!digest)
        return FALSE;
    auto bytes = Md5(ToBig5(text));
    std::ranges::copy(bytes, digest);
    return TRUE;
}
