#pragma once

#include "platform/afx.h"

// The copy of a page that no file holds as it is. It lasts as long as this object, and only a crash leaves it behind.
class CUnsavedCopy {
public:
    CUnsavedCopy() = default;
    ~CUnsavedCopy() { Delete(); }
    CUnsavedCopy(const CUnsavedCopy&) = delete;
    CUnsavedCopy& operator=(const CUnsavedCopy&) = delete;

    bool Write(const CString& title, const std::string& content);
    void Delete();

private:
    CString m_path;
};

// Puts what a crash has left of this user's among his pages. Their paths there.
std::vector<CString> RecoverUnsavedCopies(const CString& userFolder);
