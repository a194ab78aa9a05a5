#include "libs/broker/TradeCipher.h"

#include "platform/sec/cipher.h"

#include <algorithm>

namespace {

constexpr std::size_t BlockBytes = 16;

std::string_view Bytes(const BYTE* bytes, int length)
{
    return { reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(std::max(length, 0)) };
}

class TradeCipher final : public ITradeEncAes {
public:
    // Callers pass a fixed vector, so a random first block keeps equal requests from giving equal bytes.
    void EncryptText(int, const std::string& plain, const BYTE* key, int keyLength, const BYTE* vector,
        int vectorLength, std::string& cipherText) override
    {
        cipherText = EncodeBase64(
            EncipherAesCbc(Bytes(key, keyLength), Bytes(vector, vectorLength), RandomBytes(BlockBytes) + plain));
    }

    void DecryptText(int, const std::string& cipherText, const BYTE* key, int keyLength, const BYTE* vector,
        int vectorLength, std::string& plain) override
    {
        plain.clear();
        auto bytes = DecodeBase64(cipherText);
        auto opened = bytes ? DecipherAesCbc(Bytes(key, keyLength), Bytes(vector, vectorLength), *bytes) : std::nullopt;
        if (opened && opened->size() >= BlockBytes)
            plain = opened->substr(BlockBytes);
    }

    void BytesToText(const BYTE* bytes, int length, std::string& text) override
    {
        text = EncodeBase64(Bytes(bytes, length));
    }

    int DeriveKey(const std::string& seed, BYTE* key, int& length) override
    {
        auto digest = Sha256(seed);
        std::ranges::copy(digest, key);
        length = static_cast<int>(digest.size());
        return 1;
    }

    void ReplyBytesToText(const BYTE* bytes, int length, std::string& text) override
    {
        BytesToText(bytes, length, text);
    }

    void TextToBytes(const std::string& text, std::vector<BYTE>*& bytes) override
    {
        auto decoded = DecodeBase64(text).value_or(std::string());
        bytes = new std::vector<BYTE>(decoded.begin(), decoded.end());
    }

    void CopyBytes(const std::vector<BYTE>* bytes, BYTE*& copy, int& length) override
    {
        length = bytes ? static_cast<int>(bytes->size()) : 0;
        copy = length > 0 ? new BYTE[bytes->size()] : nullptr;
        if (copy)
            std::ranges::copy(*bytes, copy);
    }
};

}

ITradeEncAes* GetTradeEncAes()
{
    static TradeCipher cipher;
    return &cipher;
}
