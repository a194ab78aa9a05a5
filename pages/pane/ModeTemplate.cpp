/*
 * Keeps the user's default pane settings in one XML file. LoadUserDefaults hands a record to the
 * services, fills it from the file and falls back to fresh settings when reading fails. After that
 * GetModeTemplate returns this record, and WriteDefaultPageXml saves it.
 */
#include "pages/pane/ModeTemplate.h"

#include "libs/files/AttrSet.h"
#include "libs/files/UserFile.h"
#include "libs/program/Common.h"
#include "pages/PageData.h"
#include "pages/pane/PaneData.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "shell/PaneKinds.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

constexpr int FirstNumberedVersion = 116; // files without a number are in that form, too

CString GetTemplateFile()
{
    auto* folders = Services().GetConfig();
    return folders ? folders->GetUserDataFolder() + "\\def.xml" : CString();
}

}

CPaneData* GetModeTemplate()
{
    return Services().GetPaneData();
}

bool LoadUserDefaults()
{
    static CPaneData defaults;
    // The services are given the address of the record and hand it out after this function has
    // returned, so it has to be static.
    Services().Set(&defaults);
    defaults.Reset();
    auto file = GetTemplateFile();
    if (file.IsEmpty() || !PathFileExists(file))
        return true;
    XmlDocument document;
    if (LoadUserFile(document, file)
        && defaults.LoadAllModes(CXmlAttrSet::Create(document, FALSE).get(),
            document.GetRoot().GetAttributeInt("Version", FirstNumberedVersion)))
        return true;
    // A failed load may have changed some kinds already, so all of them go back to fresh settings.
    defaults.Reset();
    return false;
}

bool WriteDefaultPageXml()
{
    auto file = GetTemplateFile();
    if (!GetModeTemplate() || file.IsEmpty())
        return false;
    XmlDocument document;
    auto root = CXmlAttrSet::Create(document.CreateRoot("Page"), TRUE);
    root->GetNode().SetAttribute("Version", CMultiPageData::Version);
    CreateFolder(Services().GetConfig()->GetUserDataFolder());
    return GetModeTemplate()->SaveAllModes(root.get(), CMultiPageData::Version)
        && document.SaveFile(file, GetXmlEncoding());
}
