#pragma once

#include "platform/base/types.h"

#include <string>
#include <vector>

// AES for trade messages. The order of the operations is the contract; failures leave empty results. Any thread.
class ITradeEncAes {
public:
    virtual void EncryptText(int mode, const std::string& plain, const BYTE* key, int keyLength, const BYTE* vector,
        int vectorLength, std::string& cipherText)
        = 0;
    virtual void DecryptText(int mode, const std::string& cipherText, const BYTE* key, int keyLength,
        const BYTE* vector, int vectorLength, std::string& plain)
        = 0;
    virtual void BytesToText(const BYTE* bytes, int length, std::string& text) = 0; // as sent in headers
    virtual int DeriveKey(const std::string& seed, BYTE* key, int& length) = 0; // 32 bytes
    virtual void ReplyBytesToText(const BYTE* bytes, int length, std::string& text) = 0; // as DecryptText takes it
    virtual void TextToBytes(const std::string& text, std::vector<BYTE>*& bytes) = 0; // the caller releases the list
    virtual void CopyBytes(const std::vector<BYTE>* bytes, BYTE*& copy, int& length)
        = 0; // new[], released by the caller

protected:
    ~ITradeEncAes() = default;
};

extern "C" ITradeEncAes* GetTradeEncAes();
