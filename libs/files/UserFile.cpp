/*
 * Loads an XML settings file and settles what becomes of one that doesn't read well. The checks
 * run from parsing to root name to stray bytes, and each failure puts the file aside before
 * anything else touches its path.
 */
#include "libs/files/UserFile.h"

#include "platform/file/file.h"
#include "platform/file/path.h"

namespace {

// The parser lets through what no program of ours writes: control characters, and bytes of no character.
bool HasStrayBytes(std::string_view bytes, const XmlDocument& document)
{
    constexpr std::string_view Unreadable = "\xEF\xBF\xBD";
    auto holds = [bytes](std::string_view part) { return bytes.find(part) != bytes.npos; };
    auto read = document.GetXml();
    // U+FFFD stands in for bytes of no character, so it only tells of damage if the file didn't
    // hold it itself, raw or as a reference.
    if (read.Find(Unreadable.data()) >= 0 && !holds(Unreadable) && !holds("&#65533;") && !holds("&#xFFFD;"))
        return true;
    return document.ToBytes("utf-8").find(read.Std()) == std::string::npos;
}

}

bool LoadUserFile(XmlDocument& document, const CString& path, std::string_view rootName)
{
    constexpr int OwnVersion = 100;
    document = {};
    auto bytes = ReadWholeFile(path);
    if (!bytes)
        return false;
    if (!document.LoadBytes(*bytes)) {
        PutFileAside(path, document.GetError());
        return false;
    }
    if (!rootName.empty() && document.GetRoot().GetName().Std() != rootName) {
        PutFileAside(path, "it holds something else");
        document = {};
        return false;
    }
    if (HasStrayBytes(*bytes, document)) {
        PutFileAside(path, "it holds stray bytes");
        auto mended = document.ToBytes("utf-8");
        document.LoadBytes(mended);
        // If the damaged file couldn't be moved, it is still at the path and must not be
        // overwritten.
        if (!PathFileExists(path))
            WriteWholeFile(path, mended);
    }
    // Version 101 is copied to "<path>.version-101"; TRUE keeps a copy that is already there.
    if (auto version = document.GetRoot().GetAttributeInt("Version"); version > OwnVersion)
        CopyFile(path, FormatText("%s.version-%d", path, version), TRUE);
    return true;
}
