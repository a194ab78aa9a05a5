/*
 * Keeps the choices made for the mini window as attributes of one element in an XML file. Load
 * gives the defaults when the file or the element is missing. Save reads the file first and
 * changes its own element alone, so what others keep there survives.
 */
#include "libs/mini/MiniSettings.h"

#include "libs/files/UserFile.h"
#include "libs/program/Common.h"
#include "platform/file/path.h"

namespace {

constexpr int LeastOpacity = 20; // never out of sight
constexpr const char* WindowName = "Window";

}

MiniSettings MiniSettings::Load(const CString& file)
{
    MiniSettings settings;
    XmlDocument document;
    auto node = LoadUserFile(document, file) ? document.GetRoot().GetFirstChild(WindowName) : XmlNode();
    if (!node)
        return settings;
    settings.list = node.GetAttribute("List");
    // A missing value means 100; a stored 5 becomes 20 and a stored 250 becomes 100.
    settings.opacity = std::clamp(node.GetAttributeInt("Opacity", 100), LeastOpacity, 100);
    settings.fadesChart = node.GetAttributeInt("Fade") != 0;
    // Half a position is no position: place stays empty unless both are there.
    if (node.HasAttribute("X") && node.HasAttribute("Y"))
        settings.place = CPoint(node.GetAttributeInt("X"), node.GetAttributeInt("Y"));
    return settings;
}

bool MiniSettings::Save(const CString& file) const
{
    XmlDocument document;
    if (!LoadUserFile(document, file))
        document.CreateRoot("MiniMode");
    auto node = document.GetRoot().GetFirstChild(WindowName);
    if (!node)
        node = document.GetRoot().AddChild(WindowName);
    node.SetAttribute("List", list);
    node.SetAttribute("Opacity", opacity);
    node.SetAttribute("Fade", fadesChart);
    // Without a place, an X and Y already in the file stay as they are.
    if (place) {
        node.SetAttribute("X", static_cast<int>(place->x));
        node.SetAttribute("Y", static_cast<int>(place->y));
    }
    return document.SaveFile(file, GetXmlEncoding());
}
