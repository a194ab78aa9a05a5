#include "app/InstallerCommands.h"

#include "app/App.h"
#include "app/frame/manager/UserFiles.h"
#include "libs/files/RcFile.h"
#include "libs/files/RegConfig.h"
#include "pages/PageFiles.h"
#include "platform/file/file.h"
#include "platform/file/registry.h"
#include "platform/sec/cipher.h"
#include "platform/xml/dom.h"
#include "util/Config.h"
#include "util/ProgramLog.h"

#include <cstdio>

namespace {

constexpr const char* ServerSection = "\\Qos";

CString GetProductPath()
{
    return "Software\\" + GetProductNames().company + "\\" + GetProductNames().product;
}
CString GetServerPath()
{
    return GetApplicationKeyPath() + ServerSection;
}

std::vector<CString> SplitList(const CString& text)
{
    std::vector<CString> items;
    int at = 0;
    for (auto item = text.Tokenize(",", at); at != -1; item = text.Tokenize(",", at))
        items.push_back(item);
    return items;
}

void Say(const CString& text)
{
    std::fprintf(stderr, "%s\n", text.GetString());
}

bool Fail(const CString& text)
{
    Say(text);
    return false;
}

bool WriteServer(const CString& name, const CString& value)
{
    CRegKey key;
    if (!key.Create(HKEY_LOCAL_MACHINE, GetServerPath()) || !key.SetString(name, value))
        return Fail("Could not write the setting " + name + ".");
    WriteProgramLog(LogInformation, "Set %s: %s", name, value);
    return true;
}

bool WriteServerOnce(const CString& name, const CString& value)
{
    CRegKey key;
    return (key.Open(HKEY_LOCAL_MACHINE, GetServerPath()) && !key.GetString(name).IsEmpty())
        || WriteServer(name, value);
}

// Attribute1, Attribute2 ... may be taken; the others are replaced.
bool IsAttribute(const CString& name)
{
    return std::string_view(name).starts_with("Attribute");
}

bool MoveKey(const CString& path)
{
    CRegKey key;
    if (key.Open(HKEY_CURRENT_USER, path) || !key.Open(HKEY_LOCAL_MACHINE, path))
        return true;
    key.Close();
    return RegCopyTree(HKEY_LOCAL_MACHINE, path, HKEY_CURRENT_USER, path) && RegDeleteTree(HKEY_LOCAL_MACHINE, path);
}

// Settings of earlier versions, which lay below another name.
void MoveLegacyTree()
{
    CRegKey old;
    auto path = GetProductPath() + "\\QOC";
    if (!old.Open(HKEY_LOCAL_MACHINE, path) || old.ListKeys().empty())
        return;
    CRegBatch batch(HKEY_LOCAL_MACHINE);
    for (auto& name : old.ListKeys()) {
        CRegKey from, to;
        if (!from.Open(old, name) || !to.Create(HKEY_LOCAL_MACHINE, GetApplicationKeyPath() + "\\" + name))
            continue;
        for (auto& value : from.ListValues()) {
            if (auto content = from.Query(value))
                to.Set(value, *content);
        }
    }
    RegDeleteTree(HKEY_LOCAL_MACHINE, path);
    WriteProgramLog(LogInformation, "QOC registry copy/delete finish\n");
}

// ---- The commands -------------------------------------------------------------------------------------------------

bool Install(const CString& modules)
{
    for (auto& module : SplitList(modules))
        WriteProgramLog(LogInformation, "Make application registry information %s", module);
    GetApp().RegisterAppList();
    return true;
}

bool SetServer(const CString& server)
{
    if (server.IsEmpty())
        return Fail("* Error *\nUsage: qo /SetQos <QosIP> or /SetUser <UserID>");
    return WriteServer("Primary", server) && WriteServer("Backup", "");
}

bool SetUser(const CString& user)
{
    for (auto root : { HKEY_LOCAL_MACHINE, HKEY_CURRENT_USER }) {
        CRegKey key;
        if (!key.Create(root, GetServerPath()) || !key.SetString("UserAuto", user))
            return Fail("Could not write the user.");
    }
    return true;
}

bool GetUser(const CString&)
{
    CString user;
    for (auto root : { HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE }) {
        CRegKey key;
        if (user.IsEmpty() && key.Open(root, GetServerPath()))
            user = key.GetString("UserAuto");
    }
    std::printf("UserID:\t\t%s\n", user.IsEmpty() ? "UnDefined" : user.GetString());
    return true;
}

bool GetServer(const CString&)
{
    CRegKey key;
    key.Open(HKEY_LOCAL_MACHINE, GetServerPath());
    auto show = [&](const char* name) {
        auto server = key.IsOpen() ? key.GetString(name) : CString();
        std::printf("%s\t- %s\n", name, server.IsEmpty() ? "UnDefined" : server.GetString());
    };
    show("Primary");
    show("Backup");
    return true;
}

bool Commit(const CString& servers)
{
    MoveLegacyTree();
    int number = 0;
    for (auto& server : SplitList(servers)) {
        auto name = number == 0 ? CString("Primary")
            : number == 1       ? CString("Backup")
                                : CString(FormatText("Attribute%d", number - 1));
        if (!WriteServerOnce(name, server))
            return false;
        ++number;
    }
    return true;
}

bool SetSelectable(const CString& value)
{
    CRegKey key;
    return value.IsEmpty()
        || (key.Create(HKEY_LOCAL_MACHINE, GetServerPath())
            && key.SetDword("EnableSelectHost", static_cast<DWORD>(atoi(value))));
}

bool SetServers(const CString& value)
{
    MoveLegacyTree();
    for (auto& [name, text] : ParseServerList(value)) {
        if (!(IsAttribute(name) ? WriteServerOnce(name, text) : WriteServer(name, text)))
            return false;
    }
    return true;
}

bool AddPreviousVersion(const CString&)
{
    auto path = GetProductPath() + "\\AppList\\" + GetProductNames().applicationId;
    CRegKey entry, own, history;
    if (!entry.Open(HKEY_LOCAL_MACHINE, path) || own.Open(HKEY_CURRENT_USER, path))
        return true;
    auto date = entry.GetString("InstallDate"), version = entry.GetString("Version"),
         language = entry.GetString("Lang");
    if (date.IsEmpty() || version.IsEmpty() || language.IsEmpty())
        return true;
    return history.Create(HKEY_LOCAL_MACHINE, path + "\\History")
        && history.SetString(FormatText("Hist%d", history.ListValues().size()), date + "," + version + "," + language);
}

bool SetProgramPath(const CString&)
{
    CRegKey key;
    return key.Create(HKEY_CURRENT_USER, GetApplicationKeyPath() + "\\Setting")
        && key.SetString("ApPath", GetProgramFolder() + "\\" + AppValues().Identity().fileName);
}

// Delivered pages that the user's copies are not newer than take their place.
bool UpdateSystemPages(const CString&)
{
    CUIntArray ids;
    qoRcGetRWFileArr(ids);
    for (int i = 0; i < ids.GetSize(); ++i) {
        auto name = qoRcMapIDToFileName(static_cast<int>(ids.GetAt(i)));
        if (auto dates = ReadSystemPageDates(name); dates.own > 0 && dates.delivered >= dates.own)
            qoRcDoResetSysFileByName(name);
    }
    return true;
}

bool BackUpLogin(const CString&)
{
    CRegKey key;
    if (!key.Open(HKEY_LOCAL_MACHINE, GetServerPath()))
        return true;
    XmlDocument document;
    auto root = document.CreateRoot("QosInfo");
    for (auto& name : key.ListValues()) {
        auto value = key.Query(name);
        if (!value || name.IsEmpty())
            continue;
        if (value->type == REG_DWORD)
            root.SetAttribute(name, static_cast<int>(value->number));
        if (value->type != REG_SZ)
            continue;
        auto text = value->text;
        if (name.Find("Attribute") >= 0) {
            text.Replace('=', ':');
            text.Replace('&', '_');
        }
        root.SetAttribute(name, text);
    }
    if (root.GetAttributes().empty())
        return true;
    return document.SaveFile(GetProgramFolder() + "\\Login.xml", AppValues().GetXmlEncoding())
        || Fail("Could not write Login.xml.");
}

bool CopyDefaultsToUser(const CString&)
{
    auto defaults = GetProgramFolder() + "\\User";
    if (PathFileExists(defaults + "\\Data\\SysParam.xml"))
        return true;
    CRegKey settings;
    auto stored = settings.Open(HKEY_CURRENT_USER, GetApplicationKeyPath() + "\\Settings")
        ? settings.Query("UserIDFull")
        : std::nullopt;
    if (!stored)
        return true;
    if (stored->text.IsEmpty())
        return Fail("User full ID is not exist !");
    CConfig folders;
    CString user(DecodeBase64(stored->text).value_or(std::string()));
    if (user.IsEmpty())
        return Fail("The stored user id can't be read.");
    folders.SetUserFolderName(user);
    return CUserFiles::CopyUserFolder(defaults, defaults + folders.GetUserSubFolder(TRUE))
        || Fail("Could not copy the user's folders.");
}

bool Done(const CString&)
{
    return true;
}

// ---- The table ----------------------------------------------------------------------------------------------------

struct Command {
    const char* name;
    const char* log;
    bool (*run)(const CString& value); // null: not on this system
};

constexpr Command Commands[] = {
    { "Install", "--Qoc Cmd: Install-- %s", Install },
    { "Uninstall", "--Qoc Cmd: Uninstall--", Done },
    { "SetQos", nullptr, SetServer },
    { "SetUser", nullptr, SetUser },
    { "GetUser", nullptr, GetUser },
    { "GetQos", nullptr, GetServer },
    { "Rollback", "--Qoc Cmd: Rollback--", Done },
    { "Commit", "--Qoc Cmd: Commit--", Commit },
    { "SetConnLimit", "--Qoc Cmd: SetConnLimit--", nullptr },
    { "SetEnableSelHost", "--Qoc Cmd: SetEnableSelHost--", SetSelectable },
    { "SetMultiQos", "--Qoc Cmd: SetMultiQos--", SetServers },
    { "CopyReg", "--Qoc Cmd: CopyReg--",
        [](const CString&) { return MoveKey(GetApplicationKeyPath() + "\\Settings"); } },
    { "CopyVerHist", "--Qoc Cmd: CopyVerHist--",
        [](const CString&) {
            return MoveKey(GetProductPath() + "\\AppList\\" + GetProductNames().applicationId + "\\History");
        } },
    { "AddPrevVerToHist", "--Qoc Cmd: AddPrevVerToHist --", AddPreviousVersion },
    { "SetTimeOut", "--Qoc Cmd: SetKeepAliveTimeout--", nullptr },
    { "SetApPath", "--Qoc Cmd: SetApPath--", SetProgramPath },
    { "UpdateSysPage", "--Qoc Cmd: UpdateSysPage--", UpdateSystemPages },
    { "TransUserList", "--Qoc Cmd: TransUserList--", nullptr },
    { "CheckComponent", "--Qoc Cmd: CheckComponent--", Done },
    { "BackUpLogin", "--Qoc Cmd: BackUpLogin--", BackUpLogin },
    { "MoveRWDLLs", "Qoc Cmd: MoveRWDLLsToUserFolder", nullptr },
    { "CopyDefToUser", "Qoc Cmd: CopyDefToUserFolder", CopyDefaultsToUser },
    { "CopyDefFilesToUser", nullptr, Done },
};

}

std::vector<std::pair<CString, CString>> ParseServerList(const CString& value)
{
    if (value.IsEmpty())
        return {};
    int colon = value.Find(':');
    if (colon < 0)
        return { { "PrimaryServerCnt", value } };
    std::vector<std::pair<CString, CString>> settings { { "PrimaryServerCnt", value.Mid(colon + 1) } };
    auto list = value.Left(colon);
    int question = list.Find('?');
    auto servers = SplitList(question < 0 ? list : list.Left(question));
    int count = static_cast<int>(servers.size());
    if (int told = atoi(value.Mid(colon + 1)); told > 0)
        count = std::min(count, told);
    for (int i = 0; i < static_cast<int>(servers.size()); ++i) {
        auto name = i == 0 ? CString("Primary")
                           : CString(i < count ? FormatText("Primary%d", i) : FormatText("Attribute%d", i - 1));
        settings.emplace_back(name, servers[i]);
    }
    if (question >= 0)
        settings.emplace_back("Backup", list.Mid(question + 1));
    return settings;
}

std::optional<int> RunInstallerCommands(CCmdParser& parameters)
{
    std::optional<int> result;
    for (auto parameter = parameters.GetFirstParam(); parameter; parameter = parameters.GetNextParam()) {
        for (auto& command : Commands) {
            if (parameter->name.CompareNoCase(command.name) != 0)
                continue;
            if (command.log)
                WriteProgramLog(LogInformation, command.log, parameter->value);
            bool isDone = command.run
                ? command.run(parameter->value)
                : Fail(CString("/") + command.name + ": there is nothing to change on this system.");
            result = result.value_or(0) | (isDone ? 0 : 1);
        }
    }
    return result;
}
