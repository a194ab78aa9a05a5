/*
 * Defines a family of exceptions that each carry a text, which what() returns. A handler for
 * CException takes them all, so handlers for the derived types have to stand before it.
 */
#pragma once

#include "platform/base/object.h"

#include <exception>
#include <string>

// Thrown by value, caught by reference.
class CException : public std::exception {
public:
    explicit CException(std::string text)
        : m_text(std::move(text))
    {
    }
    const char* what() const noexcept override { return m_text.c_str(); }

private:
    // Owned here, so the pointer from what() is good only as long as the exception object lives.
    std::string m_text;
};

class CInvalidArgException : public CException {
public:
    CInvalidArgException()
        : CException("invalid argument")
    {
    }
};

// Ends an operation after the user has been told why; nobody reports it again.
class CUserException : public CException {
public:
    CUserException()
        : CException("ended by the user")
    {
    }
};

class CFileException : public CException {
public:
    enum Cause {
        none,
        genericException,
        fileNotFound,
        badPath,
        tooManyOpenFiles,
        accessDenied,
        invalidFile,
        removeCurrentDir,
        directoryFull,
        badSeek,
        hardIO,
        sharingViolation,
        lockViolation,
        diskFull,
        endOfFile
    };

    explicit CFileException(Cause cause = none, int osError = 0, const std::string& fileName = {});

    // Nothing derives the cause from m_lOsError or checks that they agree; whoever throws sets
    // both.
    Cause m_cause;
    // An errno value; 0 stands for no system error.
    int m_lOsError;
    std::string m_strFileName;
};

class CArchiveException : public CException {
public:
    explicit CArchiveException(const std::string& text)
        : CException(text)
    {
    }
};
