/*
 * Checks, reads and writes the pane's settings. Save leaves out Type, Overlap and LineWidth where
 * they equal the class defaults, and Load fills them in from the same defaults, so a changed
 * default also changes what settings already saved mean. Load checks no ranges itself; that is
 * left to Normalize.
 */
#include "panes/adv/AdvModeData.h"

#include "libs/files/AttrSet.h"
#include "panes/adv/LeadingIndicator.h"

IMPLEMENT_DYNCREATE(CAdvModeData, CModeData)

void CAdvModeData::Normalize()
{
    constexpr int WidestLine = 5, UsualLine = 2;
    CModeData::Normalize();
    if (AdvID < 1 || AdvID > LeadingIndicator::Count) {
        AdvID = 1;
        Type = SinceOpen;
    }
    if (Type != LatestMinute)
        Type = SinceOpen;
    // Out of range means the usual width, not the nearest one: 7 becomes 2, not 5.
    if (LineWidth < 1 || LineWidth > WidestLine)
        LineWidth = UsualLine;
}

int CAdvModeData::Load(IAttrSet* set, int)
try {
    const CAdvModeData defaults;
    CAttrSetHelper attributes(set);
    LoadFont(attributes);
    attributes.GetAttr("ShowTitle", ShowTitle);
    // Falls back to 0 and not to the default of 1. Normalize finds 0 out of range and then resets
    // Type as well.
    attributes.GetOptionalAttr("AdvID", AdvID, 0);
    attributes.GetOptionalAttr("Type", Type, defaults.Type);
    attributes.GetOptionalAttr("Overlap", Overlap, defaults.Overlap);
    attributes.GetOptionalAttr("LineWidth", LineWidth, defaults.LineWidth);
    LoadUserOptions(attributes);
    return 1;
} catch (const CAttrSetException&) {
    // What was read before the failure stays in the fields.
    return 0;
}

int CAdvModeData::Save(IAttrSet* set, int)
{
    if (!set)
        return 0;
    const CAdvModeData defaults;
    CAttrSetHelper attributes(set);
    SaveFont(attributes);
    attributes.SetAttr("ShowTitle", ShowTitle);
    attributes.SetAttr("AdvID", AdvID);
    for (auto [name, field] : { std::pair { "Type", &CAdvModeData::Type }, { "Overlap", &CAdvModeData::Overlap },
             { "LineWidth", &CAdvModeData::LineWidth } }) {
        if (this->*field != defaults.*field)
            attributes.SetAttr(name, this->*field);
    }
    SaveUserOptions(attributes);
    return 1;
}
