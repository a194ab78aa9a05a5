#pragma once

#include "platform/base/exception.h"
#include "platform/file/path.h"
#include "platform/text/time.h"

#include <vector>

// ---- Whole files --------------------------------------------------------------------------------------------------

std::optional<std::string> ReadWholeFile(std::string_view path);
// Written beside the old file and put in its place when all of it is on the disk. False: the old file is untouched.
bool WriteWholeFile(std::string_view path, std::string_view content);
// A damaged file gets a new name, so that the program goes on with its defaults and nothing is lost; logged in one
// line.
void PutFileAside(std::string_view path, std::string_view reason);

// Keeps other processes, and threads, from changing the same file meanwhile.
class FileLock {
public:
    explicit FileLock(std::string_view path);
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;
    ~FileLock();

private:
    int m_file;
};

// ---- Open files ---------------------------------------------------------------------------------------------------

struct CFileStatus {
    CTime m_ctime;
    CTime m_mtime;
    CTime m_atime;
    ULONGLONG m_size = 0;
    bool m_isFolder = false;
    CString m_szFullName;
};

// Failures throw CFileException. A file that replaces an old one (modeCreate without modeNoTruncate) takes its place
// when it is closed; until then, and when writing fails, the old one stays as it was.
class CFile {
public:
    enum OpenFlags : UINT {
        modeRead = 0,
        modeWrite = 1,
        modeReadWrite = 2,
        shareCompat = 0,
        shareExclusive = 0x10,
        shareDenyWrite = 0x20,
        shareDenyRead = 0x30,
        shareDenyNone = 0x40,
        modeNoInherit = 0x80,
        modeCreate = 0x1000,
        modeNoTruncate = 0x2000,
        typeText = 0x4000,
        typeBinary = 0x8000,
    };
    enum SeekPosition { begin, current, end };

    CFile() = default;
    CFile(std::string_view path, UINT flags);
    CFile(const CFile&) = delete;
    CFile& operator=(const CFile&) = delete;
    virtual ~CFile();

    virtual BOOL Open(std::string_view path, UINT flags, CFileException* error = nullptr);
    virtual void Close();
    // Closes without an exception; a replacement is dropped.
    virtual void Abort();

    virtual UINT Read(void* buffer, UINT count); // less than asked only at the end
    virtual void Write(const void* buffer, UINT count);
    virtual ULONGLONG Seek(LONGLONG offset, UINT from);
    virtual ULONGLONG GetPosition() const;
    virtual ULONGLONG GetLength() const;
    virtual void SetLength(ULONGLONG length);
    virtual void Flush(); // to the disk
    void SeekToBegin() { Seek(0, begin); }

    CString GetFilePath() const { return m_path; }
    CString GetFileName() const { return ::GetFileName(m_path); }
    CString GetFileTitle() const { return ::GetFileTitle(m_path); }
    BOOL GetStatus(CFileStatus& status) const { return GetStatus(m_path, status); }
    static BOOL GetStatus(std::string_view path, CFileStatus& status);
    static void Rename(std::string_view from, std::string_view to);
    static void Remove(std::string_view path);

protected:
    bool IsOpen() const { return m_file >= 0; }

private:
    void OpenOrThrow(std::string_view path, UINT flags);
    void PutInPlace();

    int m_file = -1;
    CString m_path;
    std::string m_replacement; // written under this name until it is closed
    bool m_hasFailed = false;
    int m_exceptions = 0; // in flight when it was opened
};

// A file in memory that grows.
class CMemFile : public CFile {
public:
    explicit CMemFile(UINT growBy = 1024) { }
    CMemFile(const void* bytes, UINT count);

    BOOL Open(std::string_view, UINT, CFileException* = nullptr) override { return FALSE; }
    void Close() override { }
    void Abort() override { }
    UINT Read(void* buffer, UINT count) override;
    void Write(const void* buffer, UINT count) override;
    ULONGLONG Seek(LONGLONG offset, UINT from) override;
    ULONGLONG GetPosition() const override { return m_position; }
    ULONGLONG GetLength() const override { return m_bytes.size(); }
    void SetLength(ULONGLONG length) override;
    void Flush() override { }

    const std::vector<BYTE>& GetBytes() const { return m_bytes; }
    std::vector<BYTE> Detach();

private:
    std::vector<BYTE> m_bytes;
    std::size_t m_position = 0;
};

// The entries of a folder by a pattern ("\User\*.xml"), in order of their names:
//     for (BOOL more = find.FindFile(pattern); more;) { more = find.FindNextFile(); ... }
class CFileFind {
public:
    BOOL FindFile(std::string_view pattern);
    // Goes to the next entry; TRUE when another one follows it.
    BOOL FindNextFile();
    void Close() { m_names.clear(); }

    CString GetFileName() const { return Current(); }
    CString GetFileTitle() const { return ::GetFileTitle(Current()); }
    CString GetFilePath() const { return m_folder + "/" + Current(); }
    BOOL IsDirectory() const { return m_status.m_isFolder; }
    ULONGLONG GetLength() const { return m_status.m_size; }

private:
    const CString& Current() const;

    CString m_folder;
    std::vector<CString> m_names;
    std::size_t m_next = 0;
    CFileStatus m_status;
};
