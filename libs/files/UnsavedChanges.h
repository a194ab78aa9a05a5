#pragma once

#include "platform/text/string.h"

#include <functional>

// What a user's file lacks of what its owner has in memory.
class UnsavedChanges {
public:
    // `saveLater` is asked for one save for all changes until then, and anew by the next change after one that failed.
    explicit UnsavedChanges(std::function<void()> saveLater = {})
        : m_saveLater(std::move(saveLater))
    {
    }

    bool Exist() const { return m_exist; }
    void Add();
    void OnSaved(bool isSaved);
    void Forget(); // the file has been read
    // Before they would be lost: lets the user try again while it fails.
    void SaveNow(const std::function<bool()>& save, UINT failureText, const CString& path);

private:
    std::function<void()> m_saveLater;
    bool m_exist = false;
    bool m_isSaveAwaited = false;
};
