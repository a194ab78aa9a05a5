/*
 * Loads a user's XML file, and puts aside one that can't be parsed or has another root.
 */
#include "libs/qoUtil/UserFile.h"

#include "platform/file/file.h"
#include "platform/file/path.h"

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
    // A newer file, say version 101, is still loaded, but copied first; TRUE keeps a copy that
    // already exists.
    if (auto version = document.GetRoot().GetAttributeInt("Version"); version > OwnVersion)
        CopyFile(path, FormatText("%s.version-%d", path, version), TRUE);
    return true;
}
