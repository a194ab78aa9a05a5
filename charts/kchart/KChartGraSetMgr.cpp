/*
 * Keeps the named chart settings as a list that is read from an XML file and written back whole.
 * Changes such as AddSet stay in memory until Save. Load and Save both go through GetSetElement,
 * which addresses a set by its index.
 */
#include "charts/kchart/KChartGraSetMgr.h"

#include "libs/files/AttrSet.h"
#include "libs/files/UserFile.h"
#include "platform/res/module.h"
#include "shell/AppValues.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

constexpr char FileName[] = "\\ChartStyle.xml";
constexpr UINT DeliveredSets = 147;

CString GetUserPath()
{
    return Services().GetConfig()->GetUserDataFolder() + FileName;
}

AttrSetPtr GetSetElement(IAttrSet& root, int index)
{
    return root.GetChildSet("Modes", "Index", attr_text::Write(index));
}

}

void CKChartGraSetMgr::Load()
{
    sets.clear();
    XmlDocument document;
    // Each source is tried only when the one before has failed: the user's file, the system
    // folder, then the built-in resource. When all fail, the list stays empty.
    if (!LoadUserFile(document, GetUserPath(), "Mode")
        && !document.LoadFile(Services().GetConfig()->GetSystemFolder() + FileName)
        && !document.LoadText(FindResourceText(ResourceKind::File, DeliveredSets)))
        return;
    auto root = CXmlAttrSet::Create(document, FALSE);
    // Bounds the loop whatever count the file claims. An index without an element is skipped, and
    // later sets move up.
    constexpr int MostRead = 10 * MostSets;
    for (int index = 0; index < std::min(document.GetRoot().GetAttributeInt("ModeNo"), MostRead); ++index) {
        auto element = GetSetElement(*root, index);
        if (!element)
            continue;
        auto node = element->GetNode();
        sets.push_back({ node.GetAttribute("StrKey"), node.GetAttributeInt("BCheck") != 0, {} });
        sets.back().settings.LoadGraSet(element.get());
    }
}

bool CKChartGraSetMgr::Save() const
{
    XmlDocument document;
    document.LoadText("<Mode/>");
    auto root = CXmlAttrSet::Create(document, TRUE);
    CAttrSetHelper(root.get()).SetAttr("ModeNo", static_cast<int>(sets.size()));
    for (int index = 0; auto& set : sets) {
        auto element = GetSetElement(*root, index++);
        CAttrSetHelper attributes(element.get());
        attributes.SetAttr("StrKey", set.name);
        attributes.SetAttr("BCheck", static_cast<int>(set.isChecked));
        if (!set.settings.SaveGraSet(element.get()))
            return false;
    }
    // The file is written only here, so a set that fails above leaves it untouched.
    return document.SaveFile(GetUserPath(), AppValues().GetXmlEncoding());
}

bool CKChartGraSetMgr::HasSet(const CString& name) const
{
    return std::ranges::count(sets, name, &Set::name) > 0;
}

void CKChartGraSetMgr::AddSet(const CString& name, const CKChartModeData& settings)
{
    // Counted before the new set joins: with 19 checked it is checked too, with 20 it isn't.
    sets.push_back({ name, std::ssize(GetChecked()) < MostChecked, settings });
}

std::vector<int> CKChartGraSetMgr::GetChecked() const
{
    std::vector<int> places;
    for (int place = 0; place < std::ssize(sets); ++place) {
        if (sets[place].isChecked)
            places.push_back(place);
    }
    return places;
}
