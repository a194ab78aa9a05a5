/*
 * Carries one cell over the Windows clipboard as XML, packed by an archive under a registered
 * format. Copying saves, then packs; pasting unpacks, checks and loads, with the same version
 * number on both sides.
 */
#include "pages/PageClipboard.h"

#include "libs/files/AttrSet.h"
#include "libs/files/ImportJudge.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "pages/PageData.h"
#include "pages/pane/MultiPaneDataSet.h"
#include "platform/file/archive.h"
#include "platform/win/clipboard.h"

namespace {

constexpr UINT NoClipboardError = 20001;

UINT GetFormat()
{
    // Windows gives the same number for the same name to every process, which is how another run
    // finds the data.
    static const UINT format = RegisterClipboardFormat("Zolt 1.0 Clip board Data");
    return format;
}

bool FailWith(UINT error)
{
    _qoSetErrCode(error);
    return false;
}

std::string Pack(const CString& text)
{
    CMemFile file;
    CArchive archive(&file, CArchive::store);
    archive << text;
    // Closing flushes the archive's buffer; before that the file's length would be too short.
    archive.Close();
    std::string bytes(static_cast<std::size_t>(file.GetLength()), '\0');
    file.SeekToBegin();
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}

CString Unpack(const std::string& bytes)
{
    CMemFile file;
    file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
    file.SeekToBegin();
    try {
        CString text;
        CArchive(&file, CArchive::load) >> text;
        return text;
    } catch (const CArchiveException&) {
        return {};
    }
}

}

bool CPageClipboard::IsAvailable()
{
    return IsClipboardFormatAvailable(GetFormat());
}

bool CPageClipboard::CopyCell(const CMultiPaneDataSet& cell)
{
    XmlDocument document;
    auto root = CXmlAttrSet::Create(document.CreateRoot("Page"), TRUE);
    if (!cell.Save(root.get(), CMultiPageData::Version))
        return FailWith(texts::FileNotRead);
    // The clipboard is emptied only after the cell has been saved, so a failed save leaves its old
    // content alone.
    return (EmptyClipboard() && SetClipboardData(GetFormat(), Pack(root->GetXml()))) || FailWith(NoClipboardError);
}

bool CPageClipboard::PasteCell(CMultiPaneDataSet& cell)
{
    auto bytes = GetClipboardData(GetFormat());
    if (!bytes)
        return FailWith(NoClipboardError);
    XmlDocument document;
    // The order matters: the bounds are checked before the cell is built from the document.
    if (document.LoadText(Unpack(*bytes)) && IsBounded(document)
        && cell.Load(CXmlAttrSet::Create(document, FALSE).get(), CMultiPageData::Version, false))
        return true;
    // After this IsAvailable no longer reports the unreadable data.
    EmptyClipboard();
    return FailWith(texts::FileNotRead);
}
