/*
 * Derives keys from the broker's texts and enciphers, deciphers and signs with them, and keeps the
 * module's clock in step with the broker's. StartCipherEngine loads the texts and puts a new
 * engine in place; GetCipherEngine hands it out. An engine doesn't change once built, so threads
 * can share it, and the lock guards only the pointer. The clock offset is an atomic of its own and
 * needs no lock.
 */
#include "modules/tsOryx/engine/Cipher.h"

#include "libs/broker/TradeCipher.h"
#include "platform/file/path.h"
#include "platform/sec/cipher.h"
#include "platform/text/time.h"

#include <algorithm>
#include <atomic>
#include <fstream>
#include <memory>
#include <mutex>

namespace oryx {

namespace {

constexpr std::size_t PhraseCount = 32;
constexpr std::size_t KeyTextLength = 16;
constexpr int BlockSize = 16;
constexpr int AesKeySize = 32;

std::mutex theEngineLock; // each line starts the engine anew
std::shared_ptr<const CEncryptEngine> theEngine;
std::atomic<int> theClockOffset = 0;

// The added zero marks the end for Rc4Decrypt: "abc" becomes four bytes.
std::string Encipher(std::string_view keyText, std::string_view text)
{
    return Rc4(DeriveRc4Key(keyText), std::string(text) + '\0');
}

BYTE* Bytes(std::string& text)
{
    return reinterpret_cast<BYTE*>(text.data());
}

std::string Reversed(std::string text)
{
    std::reverse(text.begin(), text.end());
    return text;
}

}

// Splits at the first equals sign, so values may contain more of them. Unknown names are passed
// over, and a repeated "field" or "check" replaces the earlier one. The order of the phrases
// counts, as MakeKeyText picks them by position. A file that can't be opened yields no lines and
// so null.
std::optional<CipherTexts> CipherTexts::Load(const CString& path)
{
    CipherTexts texts;
    std::ifstream file(ToNativePath(path));
    for (std::string line; std::getline(file, line);) {
        // Files with Windows line ends would otherwise carry the carriage return into the keys.
        if (line.ends_with('\r'))
            line.pop_back();
        auto equals = line.find('=');
        auto name = line.substr(0, equals);
        auto value = equals == line.npos ? "" : line.substr(equals + 1);
        if (name == "phrase")
            texts.phrases.emplace_back(value);
        else if (name == "field")
            texts.fieldKey = value;
        else if (name == "check")
            texts.checkText = value;
    }
    if (texts.phrases.size() != PhraseCount || texts.fieldKey.IsEmpty() || texts.checkText.IsEmpty())
        return {};
    return texts;
}

// The folded key is made from m_texts, not from the moved argument, so m_texts must stay declared
// before m_fieldKey.
CEncryptEngine::CEncryptEngine(CipherTexts texts)
    : m_texts(std::move(texts))
    , m_fieldKey(FoldKeyText(m_texts.fieldKey))
{
}

std::optional<std::string> CEncryptEngine::Rc4Encrypt(std::string_view keyText, std::string_view text)
{
    if (keyText.empty() || text.empty())
        return {};
    return Encipher(keyText, text);
}

std::optional<std::string> CEncryptEngine::Rc4Decrypt(std::string_view keyText, std::string_view bytes)
{
    if (keyText.empty())
        return {};
    auto text = Rc4(DeriveRc4Key(keyText), bytes);
    // Without a zero byte, find gives npos and the minimum keeps the whole text.
    text.resize(std::min(text.size(), text.find('\0')));
    return text;
}

// Enciphers twice and takes the middle. A text of 36 characters gives 37 bytes, 52 characters of
// Base64, then 53 bytes and 72 characters, of which 16 are taken from position 28. Texts of one to
// five characters give only 8 or 12, which are returned whole.
std::string CEncryptEngine::FoldKeyText(std::string_view text)
{
    auto once = Reversed(EncodeBase64(Encipher(text, text)));
    auto twice = Reversed(EncodeBase64(Encipher(text, once)));
    return twice.size() <= KeyTextLength ? twice : twice.substr((twice.size() - KeyTextLength) / 2, KeyTextLength);
}

// The phrases repeat after 32, but the full index stays in the text: number 42 with index 33 folds
// "00000042-33-" followed by the phrase at position 1.
std::string CEncryptEngine::MakeKeyText(int number, int index) const
{
    auto& phrase = m_texts.phrases.at(index % PhraseCount);
    return FoldKeyText(FormatText("%08d-%d-%s", number, index, phrase));
}

// An empty string means that no key could be derived.
std::string CEncryptEngine::DeriveAesKey(std::string_view seed)
{
    std::string key(AesKeySize, '\0');
    int length = static_cast<int>(key.size());
    return GetTradeEncAes()->DeriveKey(std::string(seed), Bytes(key), length) ? key : std::string();
}

std::string CEncryptEngine::AesEncryptText(std::string key, std::string_view text)
{
    std::string cipherText;
    BYTE vector[BlockSize] = {};
    GetTradeEncAes()->EncryptText(0, std::string(text), Bytes(key), AesKeySize, vector, BlockSize, cipherText);
    return cipherText;
}

std::string CEncryptEngine::AesEncrypt(std::string key, std::string_view text)
{
    return DecodeBase64(AesEncryptText(std::move(key), text)).value_or("");
}

std::optional<std::string> CEncryptEngine::AesDecrypt(std::string key, std::string bytes)
{
    // Not through the cipher library, which takes Base64: a list can have many megabytes.
    auto text = DecipherAesCbc(key.substr(0, AesKeySize), std::string(BlockSize, '\0'), std::move(bytes));
    // The first block carries no text, so 40 deciphered bytes yield 24. A result with nothing
    // after that block counts as a failure.
    if (!text || text->size() <= BlockSize)
        return {};
    text->erase(0, BlockSize); // filling
    return text;
}

// The digest has 20 bytes, thus 28 characters of Base64, of which the first 16 are used.
CString CEncryptEngine::MakeCheckValue(std::string_view accountId, std::string_view stamp) const
{
    return DigestText(std::string(accountId).append(stamp).append(m_texts.checkText)).Left(KeyTextLength);
}

CString CEncryptEngine::DigestText(std::string_view text)
{
    return text.empty() ? CString() : CString(EncodeBase64(Sha1(text)));
}

// Without a prefix the key folded in the constructor serves; with one, a key is folded for each
// call, and the receiver needs the same prefix to decipher.
CString CEncryptEngine::EncipherWithFixedKey(std::string_view text, std::string_view prefix) const
{
    if (text.empty())
        return {};
    return EncodeBase64(
        Encipher(prefix.empty() ? m_fieldKey : FoldKeyText(std::string(prefix).append(m_texts.fieldKey)), text));
}

// The returned pointer keeps its engine alive, even when another one takes its place meanwhile.
std::shared_ptr<const CEncryptEngine> GetCipherEngine()
{
    std::lock_guard guard(theEngineLock);
    return theEngine;
}

// The file is read before the lock is taken, so other threads don't wait for it. If loading fails,
// an earlier engine stays in use and the result is still true.
bool StartCipherEngine(const CString& path)
{
    auto texts = CipherTexts::Load(path);
    std::lock_guard guard(theEngineLock);
    if (texts)
        theEngine = std::make_shared<const CEncryptEngine>(std::move(*texts));
    return theEngine != nullptr;
}

void SetClockOffset(int seconds)
{
    theClockOffset = seconds;
}
// A positive offset means that our clock is ahead: with 5, our 100 becomes 95.
std::int64_t ServiceNow()
{
    return CTime::GetCurrentTime().GetTime() - theClockOffset;
}
CString MakeTimeStamp()
{
    return CTime(ServiceNow()).Format("%Y%m%d%H%M-%S");
}
CString MakeLongStamp()
{
    return CTime(ServiceNow()).Format("%Y%m%d%H%M%S");
}

}
