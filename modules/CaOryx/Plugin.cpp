/*
 * Offers the shared signing helper to a host through the ICAPlugin interface. GetCAPlugin makes an
 * object, Initialize creates the helper's component, and then both ways of signing meet in
 * SignText, which turns the results into character arrays that the caller owns. Failures are
 * mostly returned as 0 with the reason left in the helper, where GetLastError picks it up. Command
 * uses one structure for the request and the answer.
 */
#include "libs/broker/caplugin.h"
#include "modules/CaOryx/CAHelper.h"
#include "platform/res/module.h"
#include "platform/sync/lock.h"
#include "platform/text/mbcs.h"

#include <algorithm>
#include <memory>
#include <new>

extern "C" const ResourceTable* CaOryxResources();

namespace {

constexpr UINT NoSignDataText = 1;
constexpr UINT OutOfMemoryText = 2;

// One value for the process, made on first use and shared by all plug-in objects.
CString& Location()
{
    static CString location;
    return location;
}

// The size counts the closing zero, which copy_n copies along. A failed allocation throws
// bad_alloc, which SignText handles. The array has to be freed with delete[].
std::unique_ptr<char[]> CopyOf(const CString& text)
{
    auto size = static_cast<std::size_t>(text.GetLength()) + 1;
    std::unique_ptr<char[]> copy(new char[size]);
    std::copy_n(text.GetString(), size, copy.get());
    return copy;
}

class CPlugin final : public CountedObject<ICAPlugin> {
public:
    int Initialize() override
    {
        AFX_MANAGE_STATE(CaOryxResources());
        return GetCAHelper().CreateCapi();
    }

    int SignWithUser(const char* signerId, const char* signerKey, const char*, ICASignSource* source, const char** data,
        char** signature, char** serial) override
    {
        AFX_MANAGE_STATE(CaOryxResources());
        CSingleLock lock(&m_lock, TRUE);
        // Without a source the call ends here, before data, signature or serial is touched, and no
        // error text is set.
        if (!source)
            return 0;
        try {
            if (!source->GetStdSignString(data)) {
                GetCAHelper().SetErrorText(CCAHelperOryx::MissingComponent, NoSignDataText);
                return 0;
            }
        } catch (const std::exception&) {
            GetCAHelper().SetError(CCAHelperOryx::Failed, "GetStdSignString error!!");
            return 0;
        }
        // GetStdSignString has put the text into *data, so with a source given, data must not be
        // null.
        return SignText(signerId, signerKey, *data, signature, serial);
    }

    int Reserved(int, int) override { return 1; }

    int Sign(const char* signerId, const char* signerKey, const char* data, char** signature, char** serial) override
    {
        AFX_MANAGE_STATE(CaOryxResources());
        CSingleLock lock(&m_lock, TRUE);
        return SignText(signerId, signerKey, data, signature, serial);
    }

    int GetLastError(CString& text, int* code) override
    {
        // GetError writes nothing when there is no error, so both results are cleared first. code
        // must not be null.
        text.Empty();
        *code = 0;
        return GetCAHelper().GetError(*code, text);
    }

    void ClearStrings() override { }

    int Command(CAPluginCommand* command) override
    {
        AFX_MANAGE_STATE(CaOryxResources());
        auto& helper = GetCAHelper();
        switch (command->Type) {
        // Value 1 stores Text2 as the location. Value 0 reads it back, but only into an empty
        // Text2, so a text the caller has already put there is kept.
        case CACommandLocation:
            if (command->Value == 1)
                Location() = command->Text2;
            else if (command->Value == 0 && !command->Text2[0])
                CopyFixed(command->Text2, Location());
            return 1;
        case CACommandExpiry:
            // Value carries the number of days in and the result code out, so a caller has to set
            // it again before asking twice.
            command->Value = helper.CheckCertExpiry(command->Text1, command->Value);
            return 1;
        case CACommandValidity: {
            // Text1 and Text2 are the subject and key going in and the start and end dates coming
            // out. They are overwritten only after the search has used them, and stay as they were
            // if nothing was found.
            auto isFound = helper.SelectCert(command->Text1, command->Text2, true);
            command->Value = isFound;
            if (isFound) {
                CopyFixed(command->Text1, helper.GetNotBefore());
                CopyFixed(command->Text2, helper.GetNotAfter());
            }
            return 1;
        }
        case CACommandSerial:
            helper.SelectCert(command->Text1, command->Text2, true);
            CopyFixed(command->Text1, helper.GetSerial());
            command->Value = 1;
            return 1;
        default:
            return 0;
        }
    }

    int Verify(const char* text, const char* signature, int a, int b) override
    {
        AFX_MANAGE_STATE(CaOryxResources());
        CSingleLock lock(&m_lock, TRUE);
        return GetCAHelper().VerifyData(text, signature, a, b);
    }

private:
    int SignText(const char* signerId, const char* signerKey, const char* data, char** signature, char** serial)
    {
        auto& helper = GetCAHelper();
        CString signedData, signerSerial;
        try {
            if (!helper.SignDataKenCapi(signerId, signerKey, data, &signedData, &signerSerial))
                return 0;
        } catch (const std::exception&) {
            helper.SetError(CCAHelperOryx::Failed, "SignData error!!");
            return 0;
        }
        // Both copies are made before either is handed out. If the second allocation fails, the
        // first is freed by its owner and the caller's pointers are unchanged.
        try {
            auto signatureCopy = CopyOf(signedData);
            auto serialCopy = CopyOf(signerSerial);
            *signature = signatureCopy.release();
            *serial = serialCopy.release();
            return 1;
        } catch (const std::bad_alloc&) {
            helper.SetErrorText(CCAHelperOryx::MissingComponent, OutOfMemoryText);
            return 0;
        }
    }

    CCriticalSection m_lock;
};

}

extern "C" [[gnu::visibility("default")]] int GetCAPlugin(ICAPlugin** plugin)
{
    if (!plugin)
        return 0;
    // A failed allocation gives null here instead of an exception, which must not leave a C
    // function. The caller ends its use with Release.
    auto* made = new (std::nothrow) CPlugin;
    if (!made)
        return 0;
    *plugin = made;
    return 1;
}
