/*
 * Keeps the user's unstored list changes in an XML file and reads them back. Write puts each set
 * of lists under a node of its own, with the symbols of a list joined into one attribute, and Read
 * splits them again. A missing or unreadable file gives no edit.
 */
#include "host/cloud/CloudEdit.h"

#include "libs/files/UserFile.h"
#include "platform/file/path.h"
#include "util/TextLists.h"

namespace {

void AddLists(XmlNode root, const char* kind, const NamedLists& lists)
{
    auto node = root.AddChild(kind);
    for (auto& list : lists) {
        auto child = node.AddChild("List");
        child.SetAttribute("Name", list.name);
        child.SetAttribute("Symbols", JoinText(list.entries));
    }
}

NamedLists ReadLists(const XmlNode& node)
{
    NamedLists lists;
    for (auto& list : node.GetChildren("List"))
        lists.push_back({ list.GetAttribute("Name"), SplitText(list.GetAttribute("Symbols"), ',') });
    return lists;
}

}

std::optional<CloudEdit> CloudEdit::Read(const CString& file)
{
    XmlDocument document;
    if (!PathFileExists(file) || !LoadUserFile(document, file, "CloudEdit"))
        return {};
    auto root = document.GetRoot();
    auto sent = root.GetFirstChild("Sent");
    // A Sent node without lists still counts as sent: it gives an empty set, where a missing node
    // gives nullopt.
    return CloudEdit { ReadLists(root.GetFirstChild("Base")), ReadLists(root.GetFirstChild("Lists")),
        sent ? std::optional(ReadLists(sent)) : std::nullopt };
}

bool CloudEdit::Write(const CString& file) const
{
    XmlDocument document;
    auto root = document.CreateRoot("CloudEdit");
    AddLists(root, "Base", base);
    AddLists(root, "Lists", lists);
    if (sent)
        AddLists(root, "Sent", *sent);
    return CreateFolder(GetFolderOf(file)) && document.SaveFile(file, "utf-8");
}
