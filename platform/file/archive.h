#pragma once

#include "platform/file/file.h"

// Texts one after the other, as stored files and the clipboard hold them: a length (one byte below 255, else FF and two
// bytes, else FF FFFF and four), then the text in Big5. What Big5 lacks is written in the wide form (FF FFFE, the
// length, UTF-16), which readers know as well. Damaged bytes throw CArchiveException.
class CArchive {
public:
    enum Mode : UINT { store = 0, load = 1 };

    CArchive(CFile* file, UINT mode, int bufferSize = 4096);
    CArchive(const CArchive&) = delete;
    CArchive& operator=(const CArchive&) = delete;
    ~CArchive();

    BOOL IsStoring() const { return m_isStoring; }
    BOOL IsLoading() const { return !m_isStoring; }
    // Writes what waits, or leaves the file behind the last text read.
    void Close();
    void Abort() { m_file = nullptr; }
    void Flush();

    CArchive& operator<<(const CString& text);
    CArchive& operator>>(CString& text);

private:
    struct Length {
        std::size_t count;
        bool isWide;
    };

    void WriteNumber(DWORD value, int bytes);
    void WriteLength(std::size_t length);
    DWORD ReadNumber(int bytes);
    Length ReadLength();
    std::string ReadBytes(std::size_t count);

    CFile* m_file;
    bool m_isStoring;
    std::size_t m_bufferSize;
    std::string m_buffer;
    std::size_t m_readAt = 0;
};

// Reads a whole file of texts. A damaged one is put aside; FALSE then, and for a missing one: the defaults hold.
template <class Reader> BOOL ReadArchiveFile(std::string_view path, Reader read)
{
    try {
        CFile file;
        if (!file.Open(path, CFile::modeRead))
            return FALSE;
        CArchive archive(&file, CArchive::load);
        read(archive);
        return TRUE;
    } catch (const CArchiveException& error) {
        PutFileAside(path, error.what());
    } catch (const CFileException&) {
    }
    return FALSE;
}
