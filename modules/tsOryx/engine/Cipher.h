#pragma once

#include "platform/text/string.h"

#include <memory>
#include <optional>
#include <vector>

namespace oryx {

// Texts from which both sides derive their ciphers. They belong to the broker: a file, never the program, holds them.
struct CipherTexts {
    std::vector<CString> phrases; // 32
    CString fieldKey;
    CString checkText;

    // Lines "phrase=...", "field=..." and "check=..."; null when one is missing.
    static std::optional<CipherTexts> Load(const CString& path);
};

// The ciphers of the broker's protocol. Null results are failures: a text that is empty where one is needed.
class CEncryptEngine {
public:
    explicit CEncryptEngine(CipherTexts texts);

    // M1: the closing zero byte is enciphered too.
    static std::optional<std::string> Rc4Encrypt(std::string_view keyText, std::string_view text);
    static std::optional<std::string> Rc4Decrypt(
        std::string_view keyText, std::string_view bytes); // up to the first zero
    static std::string FoldKeyText(std::string_view text); // 16 characters
    std::string MakeKeyText(int number, int index) const;

    // M2, with the key of a user.
    static std::string DeriveAesKey(std::string_view seed);
    static std::string AesEncrypt(std::string key, std::string_view text);
    static std::string AesEncryptText(std::string key, std::string_view text); // Base64
    static std::optional<std::string> AesDecrypt(std::string key, std::string bytes);

    // What proves a form.
    CString MakeCheckValue(std::string_view accountId, std::string_view stamp) const;
    static CString DigestText(std::string_view text);
    CString EncipherWithFixedKey(std::string_view text, std::string_view prefix = {}) const;

private:
    CipherTexts m_texts;
    std::string m_fieldKey; // folded, without a prefix
};

// The engine of this module; null until its texts have been loaded. Any thread.
std::shared_ptr<const CEncryptEngine> GetCipherEngine();
bool StartCipherEngine(const CString& path);

// The broker's clock: ours less the offset that the proxy measured.
std::int64_t ServiceNow();
void SetClockOffset(int seconds);
CString MakeTimeStamp(); // "yyyymmddhhmm-ss"
CString MakeLongStamp(); // "yyyymmddhhmmss"

}
