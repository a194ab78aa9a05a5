/*
 * Carries values between the registry and an XML file in the user's data folder. Both directions
 * go by the same lists of places, which pair a registry value with an attribute: the notice
 * settings belong to the root, the rest to one Frame element for each numbered frame. Writing
 * first has the open frames save themselves to the registry. Reading fills the registry and then
 * has the login settings and the open frames load from it.
 */
#include "app/frame/transfer/FrameValues.h"

#include "app/frame/bars/FrameBars.h"
#include "app/frame/MainFrame.h"
#include "libs/files/RegConfig.h"
#include "platform/file/registry.h"
#include "platform/xml/dom.h"
#include "services/LoginSetting.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

// Frames are numbered from 1, and neither direction goes beyond this number, however many elements
// the file has.
constexpr int MostFrames = 8;

struct Place {
    CString key;
    const char* name;
    CString attribute; // of the file
    bool isText = false;
};

CString GetFrameKey(int number)
{
    return CString(FormatText("%s\\%d", GetApplicationKeyPath(), number));
}

std::vector<Place> ListNoticePlaces()
{
    std::vector<Place> places;
    for (auto* name : { "ActReportAuto", "ActReportWarn", "ActReportLight", "ActReportSound", "ActReportStyle",
             "ActReportAutoCloseV2", "ActReportAutoCloseTime", "ActReportViewScroll" })
        places.push_back({ GetApplicationKeyPath() + "\\Settings", name, name });
    return places;
}

// Needs at least one open frame. Its section and the places of its bars serve for every number,
// whether or not a frame with that number is open.
std::vector<Place> ListFramePlaces(int number)
{
    auto& frame = *GetFeatureFrames().front();
    std::vector<Place> places;
    for (auto* name : { "ColorSet", "MatchColorSet" })
        places.push_back({ GetFrameKey(number) + "\\" + frame.GetSection(), name, name });
    for (CString bar : { "CustomBar0", "CustomBar1" }) {
        // Each bar fills two attributes: "CustomBar0" holds its data as text, "CustomBar0Text" its
        // option as a number.
        auto key = GetFrameKey(number) + "\\" + frame.GetFeatures().Find<CFrameBars>()->GetPlaceOfUser(bar);
        places.push_back({ key, "Data", bar, true });
        places.push_back({ key, "TextOpt", bar + "Text" });
    }
    return places;
}

// A key or value that is missing leaves no attribute behind, and Read then leaves that place
// alone.
void Write(XmlNode node, const std::vector<Place>& places)
{
    for (auto& place : places) {
        CRegKey key;
        if (auto value = key.Open(HKEY_CURRENT_USER, place.key) ? key.Query(place.name) : std::nullopt)
            node.SetAttribute(place.attribute,
                place.isText ? value->text : CString(FormatText("%d", static_cast<int>(value->number))));
    }
}

// What the file says is kept within bounds: "250" becomes 99, "-3" and text that is no number
// become 0, and text of more than 1000 characters is skipped. A missing attribute changes nothing,
// while a missing key is created.
void Read(const XmlNode& node, const std::vector<Place>& places)
{
    constexpr int LargestNumber = 99, LongestText = 1000;
    for (auto& place : places) {
        CRegKey key;
        auto text = node.GetAttribute(place.attribute);
        if (!node.HasAttribute(place.attribute) || text.GetLength() > LongestText
            || !key.Create(HKEY_CURRENT_USER, place.key))
            continue;
        if (place.isText)
            key.SetString(place.name, text);
        else
            key.SetDword(place.name, static_cast<DWORD>(std::clamp(std::atoi(text), 0, LargestNumber)));
    }
}

bool IsKnown(int number)
{
    CRegKey key;
    return key.Open(HKEY_CURRENT_USER, GetFrameKey(number));
}

CString GetFile()
{
    return Services().GetConfig()->GetUserDataFolder() + "\\FrameValues.xml";
}

}

void WriteFrameValues()
{
    // Open frames may hold values that the registry doesn't have yet, so they save before it is
    // read.
    for (auto* frame : GetFeatureFrames())
        static_cast<CMainFrame*>(frame)->SaveFrameSettings();
    XmlDocument document;
    auto root = document.CreateRoot("FrameValues");
    Write(root, ListNoticePlaces());
    // Counting stops at the first number without a key: with 1, 2 and 4 present, only 1 and 2 are
    // written.
    for (int number = 1; number <= MostFrames && IsKnown(number); ++number)
        Write(root.AddChild("Frame"), ListFramePlaces(number));
    document.SaveFile(GetFile(), AppValues().GetXmlEncoding());
}

void ReadFrameValues()
{
    XmlDocument document;
    if (!document.LoadFile(GetFile()))
        return;
    {
        // The block ends the batch before the settings are loaded from the registry below.
        CRegBatch batch;
        Read(document.GetRoot(), ListNoticePlaces());
        auto frames = document.GetRoot().GetChildren("Frame");
        int count = static_cast<int>(frames.size());
        // If the file has one frame and the registry knows three, 2 and 3 take the values of the
        // first. If the file has three and the registry one, all three are written. Without a
        // Frame element nothing is read for frames.
        for (int number = 1; count > 0 && number <= MostFrames && (number <= count || IsKnown(number)); ++number)
            Read(frames[number <= count ? number - 1 : 0], ListFramePlaces(number)); // it came from fewer monitors
    }
    GetLoginSetting()->LoadReportSettings();
    for (auto* frame : GetFeatureFrames())
        static_cast<CMainFrame*>(frame)->LoadFrameSettings();
}
