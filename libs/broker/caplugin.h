#pragma once

#include "platform/com/unknown.h"

// What the signing plug-in and its users share.

constexpr IID IID_ICAPlugin { 0x67B1FF9F, 0x6F0A, 0x4B01, { 0xA7, 0x08, 0x59, 0xA6, 0x62, 0xF6, 0x38, 0xF3 } };

enum CAPluginCommandType {
    CACommandLocation = 0,
    CACommandExpiry = 4,
    CACommandValidity = 5,
    CACommandSerial = 6,
};

struct CAPluginCommand {
    int Type = 0;
    char Text1[2049] = {};
    char Text2[2049] = {};
    int Value = 0;
};

// Gives the text to sign; non-zero on success. The text stays the source's.
class ICASignSource {
public:
    virtual int GetStdSignString(const char** data) = 0;

protected:
    ~ICASignSource() = default;
};

// The order of the operations is the contract. Results are 1 for success. Texts that come back are made with new[].
class ICAPlugin : public IUnknown {
public:
    static constexpr const IID& InterfaceId = IID_ICAPlugin;

    virtual int Initialize() = 0; // once, before any signing
    virtual int SignWithUser(const char* signerId, const char* signerKey, const char* ignored, ICASignSource* source,
        const char** data, char** signature, char** serial)
        = 0;
    virtual int Reserved(int, int) = 0;
    virtual int Sign(const char* signerId, const char* signerKey, const char* data, char** signature, char** serial)
        = 0;
    virtual int GetLastError(CString& text, int* code) = 0; // 0 when there is none
    virtual void ClearStrings() = 0;
    virtual int Command(CAPluginCommand* command) = 0;
    virtual int Verify(const char* text, const char* signature, int, int) = 0;

protected:
    ~ICAPlugin() = default;
};

using GetCAPluginFunction = int(ICAPlugin** plugin);
