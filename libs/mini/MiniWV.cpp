/*
 * Creates the mini window for its caller and keeps the hot keys in an XML file below the program
 * folder, one element for each kind. Reading and writing find that element by the same search, so
 * a key that is set again replaces the old one.
 */
#include "libs/mini/MiniWV.h"

#include "libs/files/UserFile.h"
#include "libs/mini/MiniWindow.h"
#include "libs/program/Common.h"
#include "platform/afx.h"
#include "platform/file/path.h"

BOOL InitMiniWV()
{
    return TRUE;
}
void FiniMiniWV() { }

IMiniWindow* mCreateMiniWV(const mInitParameter* parameter)
{
    return parameter ? MiniWindow::Create(*parameter) : nullptr;
}

namespace {

constexpr const char* KeyName = "Hotkey";

CString FileOf(const char* path)
{
    return GetProgramFolder() + path;
}

XmlNode FindKey(const XmlDocument& document, int kind)
{
    // An element without a kind counts as -1 and so matches neither 0 nor 1. The first match wins;
    // an empty node means none.
    for (auto& node : document.GetRoot().GetChildren(KeyName)) {
        if (node.GetAttributeInt("Kind", -1) == kind)
            return node;
    }
    return {};
}

}

BOOL GetHotkey(int& key, int kind, const char* path)
{
    XmlDocument document;
    if (!LoadUserFile(document, FileOf(path)))
        return FALSE;
    auto node = FindKey(document, kind);
    int stored = node ? node.GetAttributeInt("Key", 0) : 0;
    // Virtual key codes lie between 1 and 255. A missing element gives 0 and fails here too,
    // before key is touched.
    if (stored <= 0 || stored > 0xFF)
        return FALSE;
    key = stored;
    return TRUE;
}

BOOL SetHotkey(int kind, int key, const char* path)
{
    XmlDocument document;
    if (!LoadUserFile(document, FileOf(path)))
        document.CreateRoot("MiniMode");
    auto node = FindKey(document, kind);
    if (!node) {
        node = document.GetRoot().AddChild(KeyName);
        node.SetAttribute("Kind", kind);
    }
    // A key of 0 is stored as well, and GetHotkey answers FALSE for it from then on.
    node.SetAttribute("Key", key);
    return document.SaveFile(FileOf(path), GetXmlEncoding());
}
