/*
 * Stores and loads a run of texts, each behind its length, through a byte buffer on top of a
 * CFile. Storing gathers bytes in m_buffer and writes them when it is full, at Flush or at Close;
 * loading refills the same buffer and uses it up with m_readAt. Loading gets its bytes through
 * ReadBytes, where a file that ends too soon is noticed. Close has to come while the CFile is
 * still open.
 */
#include "platform/file/archive.h"

#include "platform/base/assert.h"
#include "platform/base/log.h"
#include "platform/text/mbcs.h"

namespace {

std::string ToUtf16(std::string_view utf8)
{
    std::string result;
    auto append = [&](char32_t unit) {
        result += static_cast<char>(unit & 0xFF);
        result += static_cast<char>(unit >> 8);
    };
    for (std::size_t at = 0; at < utf8.size();) {
        auto character = NextCharacter(utf8, at);
        if (character >= 0x10000) {
            // Characters above FFFF become two units: 1F600 less 10000 is F600, which gives D83D
            // and DE00.
            append(0xD800 + ((character - 0x10000) >> 10));
            append(0xDC00 + ((character - 0x10000) & 0x3FF));
        } else
            append(character);
    }
    return result;
}

CString FromUtf16(std::string_view bytes)
{
    std::string result;
    auto unit = [&](std::size_t at) {
        // Past the end a unit reads as 0, so a first half at the very end finds no partner and is
        // passed on alone.
        return at + 1 < bytes.size()
            ? static_cast<char32_t>(static_cast<BYTE>(bytes[at]) | static_cast<BYTE>(bytes[at + 1]) << 8)
            : 0;
    };
    for (std::size_t at = 0; at < bytes.size(); at += 2) {
        auto first = unit(at);
        auto second = unit(at + 2);
        if (first >= 0xD800 && first < 0xDC00 && second >= 0xDC00 && second < 0xE000) {
            first = 0x10000 + ((first - 0xD800) << 10) + (second - 0xDC00);
            at += 2;
        }
        AppendCharacter(result, first);
    }
    return result;
}

}

// The file is borrowed and must outlive the archive. Sizes below 128, negative ones included,
// become 128.
CArchive::CArchive(CFile* file, UINT mode, int bufferSize)
    : m_file(file)
    , m_isStoring(mode == store)
    , m_bufferSize(static_cast<std::size_t>(std::max(bufferSize, 128)))
{
}

CArchive::~CArchive()
{
    // Nothing may be thrown out of a destructor, so a failed write is only logged. Whoever has to
    // know calls Close first.
    try {
        Close();
    } catch (const CFileException& error) {
        LogProblem(std::string("Not written: ") + error.what());
    }
}

void CArchive::Close()
{
    if (!m_file)
        return;
    if (m_isStoring)
        Flush();
    else if (m_readAt < m_buffer.size())
        m_file->Seek(-static_cast<LONGLONG>(m_buffer.size() - m_readAt), CFile::current);
    m_file = nullptr;
}

void CArchive::Flush()
{
    // Emptied before the write: if that throws, the Close in the destructor doesn't write the same
    // bytes again.
    auto bytes = std::exchange(m_buffer, {});
    if (!bytes.empty())
        m_file->Write(bytes.data(), static_cast<UINT>(bytes.size()));
}

void CArchive::WriteNumber(DWORD value, int bytes)
{
    // Lowest byte first: 1234 hex in two bytes is 34 12.
    for (int i = 0; i < bytes; ++i)
        m_buffer += static_cast<char>(value >> (8 * i));
}

void CArchive::WriteLength(std::size_t length)
{
    if (length < 0xFF)
        return WriteNumber(static_cast<DWORD>(length), 1);
    WriteNumber(0xFF, 1);
    // FFFE is the mark of the wide form, so a length of 65534 already takes the four-byte form. A
    // length of 300 is FF 2C 01.
    if (length < 0xFFFE)
        return WriteNumber(static_cast<DWORD>(length), 2);
    WriteNumber(0xFFFF, 2);
    WriteNumber(static_cast<DWORD>(length), 4);
}

CArchive& CArchive::operator<<(const CString& text)
{
    ASSERT(m_isStoring);
    if (auto big5 = ToBig5Exact(text)) {
        WriteLength(big5->size());
        m_buffer += *big5;
    } else {
        auto wide = ToUtf16(text);
        WriteNumber(0xFF, 1);
        WriteNumber(0xFFFE, 2);
        // Counts units of two bytes, not characters; a surrogate pair counts as two.
        WriteLength(wide.size() / 2);
        m_buffer += wide;
    }
    if (m_buffer.size() >= m_bufferSize)
        Flush();
    return *this;
}

std::string CArchive::ReadBytes(std::size_t count)
{
    // Piece by piece: a damaged length takes no more memory than the file has bytes.
    std::string result;
    while (result.size() < count) {
        // Reached only when bytes are still wanted, so a text of length zero at the end of the
        // file doesn't throw.
        if (m_readAt == m_buffer.size()) {
            m_buffer.resize(m_bufferSize);
            m_buffer.resize(m_file->Read(m_buffer.data(), static_cast<UINT>(m_bufferSize)));
            m_readAt = 0;
            if (m_buffer.empty())
                throw CArchiveException("it ends within a text");
        }
        auto piece = std::min(count - result.size(), m_buffer.size() - m_readAt);
        result.append(m_buffer, m_readAt, piece);
        m_readAt += piece;
    }
    return result;
}

DWORD CArchive::ReadNumber(int bytes)
{
    auto read = ReadBytes(static_cast<std::size_t>(bytes));
    DWORD value = 0;
    for (int i = bytes - 1; i >= 0; --i)
        value = value << 8 | static_cast<BYTE>(read[i]);
    return value;
}

CArchive::Length CArchive::ReadLength()
{
    // The first round may meet the wide mark, and the second reads the length behind it: FF FE FF
    // 03 is three wide units. A second mark is damage.
    for (bool isWide : { false, true }) {
        auto length = ReadNumber(1);
        if (length < 0xFF)
            return { length, isWide };
        length = ReadNumber(2);
        if (length != 0xFFFE)
            return { length < 0xFFFF ? length : ReadNumber(4), isWide };
    }
    throw CArchiveException("a text has no length");
}

CArchive& CArchive::operator>>(CString& text)
{
    ASSERT(!m_isStoring);
    auto length = ReadLength();
    text = length.isWide ? FromUtf16(ReadBytes(length.count * 2)) : FromBig5(ReadBytes(length.count));
    return *this;
}
