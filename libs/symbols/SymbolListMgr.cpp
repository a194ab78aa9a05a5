/*
 * Keeps the user's own symbol lists beside those of holdings and of the cloud, and finds them by
 * type and name. The user's lists are the ones stored in a file: Init and UpdateQOSymbolList read
 * it, the editing methods change memory and clear m_isSaved through MarkEdited, and SaveSymbolList
 * writes everything at once. While m_isSaved is false, the file isn't read over the edits unless
 * the folder changes or RevertSymbolLists is called. m_newNames remembers what became of renamed
 * and removed lists. Groups of the service are fetched when first needed and kept by kind in
 * m_groups, into which the group handles point.
 */
#include "libs/symbols/SymbolListMgr.h"

#include "libs/files/UserFile.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/program/Script.h"
#include "libs/quotes/DataService.h"
#include "libs/quotes/RwProxy.h"
#include "libs/symbols/FirstLists.h"
#include "libs/text/Texts.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/text/mbcs.h"

namespace {

// The id of a list of holdings is the kind of its account, then the account.
CString NameOf(const CQOSymbolList& list, int type)
{
    // Account "98765" of kind 1 has the id "198765" and the name "98765".
    return type == ListHolding ? list.id.Mid(1) : list.id;
}

int KindOfHoldings(const CString& id)
{
    // One digit is read, so a kind must be from 0 to 9, and the id must not be empty.
    return id[0] - '0';
}

bool IsHolderSignedIn(const CString& id)
{
    return !id.IsEmpty() && QOSHasAccount(id.Mid(1), KindOfHoldings(id));
}

constexpr const char* FirstListAlias = "WVSYSLIST1";

bool BeginsSection(const CString& entry)
{
    return entry.Find('#') == 0;
}

// Blank pieces vanish and the others are trimmed: " A,,B " gives "A" and "B".
std::vector<CString> Split(const CString& text)
{
    std::vector<CString> pieces;
    for (int start = 0; start >= 0;) {
        if (auto piece = text.Tokenize(",", start).Trim(); !piece.IsEmpty())
            pieces.push_back(piece);
    }
    return pieces;
}

// Nothing is escaped, so an entry must not hold a comma: Split would make two of it.
CString Join(const std::vector<CString>& pieces)
{
    CString text;
    for (auto& piece : pieces)
        text += (text.IsEmpty() ? "" : ",") + piece;
    return text;
}

// Tells whether Read can take the entry without losing anything. An element of another name counts
// as not whole, as Read would pass over it and the next save would leave it out.
bool IsWholeEntry(const XmlNode& node)
{
    if (node.GetName() == "Former")
        return node.HasAttribute("Name") && node.HasAttribute("Now");
    return node.GetName() == "List" && node.HasAttribute("Value")
        && (node.HasAttribute("Name") || node.HasAttribute("ID"));
}

// Those lists of a damaged file that can still be read, each by itself.
XmlDocument RescueLists(std::string_view bytes)
{
    XmlDocument rescued;
    auto root = rescued.CreateRoot("SymbolList");
    // The declaration goes before each list, so that each is read in the encoding of the whole
    // file.
    std::string declaration(bytes.starts_with("<?xml") ? bytes.substr(0, bytes.find("?>") + 2) : "");
    for (auto start = bytes.find("<List "); start != bytes.npos; start = bytes.find("<List ", start + 1)) {
        // An element reaches up to the next '<', so it can be read by itself only if it closes
        // itself, as in <List Name="A" Value="B"/>. One that is cut off fails to load and is left
        // out. The default and the former names aren't rescued.
        auto element = bytes.substr(start, bytes.find('<', start + 1) - start);
        if (XmlDocument list; list.LoadBytes(declaration + std::string(element)) && IsWholeEntry(list.GetRoot()))
            root.AddCopy(list.GetRoot());
    }
    return rescued;
}

// By its name, or by as much of it as a QOSymbolListInfo has room for, unless several lists begin like that.
template <class Lists> auto FindByName(Lists& lists, const CString& id)
{
    auto found = std::ranges::find(lists, id, &CQOSymbolList::id);
    if (found != lists.end() || id.IsEmpty())
        return found;
    auto isCutTo = [&](const CQOSymbolList& list) {
        QOSymbolListInfo info;
        CopyFixed(info.id, list.id);
        return id == info.id;
    };
    found = std::ranges::find_if(lists, isCutTo);
    return std::ranges::count_if(lists, isCutTo) == 1 ? found : lists.end();
}

// All ids of the level are compared before any name, so a group whose name equals another group's
// id doesn't hide that one.
template <class Groups> auto* FindGroup(Groups& groups, const CString& idOrName)
{
    for (auto& group : groups) {
        if (group.id == idOrName.Std())
            return &group;
    }
    for (auto& group : groups) {
        if (group.name == idOrName.Std())
            return &group;
    }
    // The cast gives null the same type as the other returns, const or not, which the deduced
    // return type needs. The expression within decltype isn't run, so empty groups do no harm.
    return static_cast<decltype(&*groups.begin())>(nullptr);
}

}

// Positions in the result aren't those in entries, as headings are left out. With "#X,A,#Y,B" the
// symbol B is at 1 here but at 3 in entries, and the editing methods count in entries.
std::vector<CString> CQOSymbolList::GetSymbols() const
{
    std::vector<CString> symbols;
    std::ranges::copy_if(entries, std::back_inserter(symbols), [](auto& entry) { return !BeginsSection(entry); });
    return symbols;
}

CString CQOSymbolList::GetText() const
{
    return Join(entries);
}
void CQOSymbolList::SetText(const CString& text)
{
    entries = Split(text);
}

// Tries one source after the other until one gives at least one list: the file, what can be
// rescued from it, the lists proposed by the service, and last a single list of the default
// symbols.
int CQOSymbolListMgr::Init(const CString& dataFolder, const CStringArray& defaultSymbols)
{
    // std::exchange stores the new folder and returns the former one, so this runs only when the
    // folder changes. Former names and waiting lists belong to the folder and go with it.
    if (std::exchange(m_folder, dataFolder) != dataFolder) {
        m_newNames.clear();
        m_waitingLists.clear();
        m_isSaved = true; // what isn't was another user's
    }
    m_defaultSymbols = defaultSymbols;
    m_groups.clear();
    m_table.InitAuthorizedExch();
    // Edits that couldn't be stored are still in memory, and reading the file would lose them.
    if (!m_isSaved)
        return 1;
    // Read before Load, which may put a damaged file aside; its bytes would then no longer be
    // found under this name.
    auto stored = ReadWholeFile(GetFile());
    if (Load())
        return 1;
    if (!(stored && Read(RescueLists(*stored))) && !ReadFirstLists()) {
        CString name;
        name.LoadString(texts::OwnLists);
        m_userLists
            = { { name.IsEmpty() ? CString("自選一") : name, { defaultSymbols.begin(), defaultSymbols.end() } } };
        m_defaultList = 0;
    }
    // A file that can't be read just now stays. Lists that can't be stored are shown all the same.
    if (!PathFileExists(GetFile()) && SaveSymbolList() && !stored) {
        if (auto saved = ReadWholeFile(GetFile()))
            WriteWholeFile(GetFirstListsFile(m_folder), *saved);
    }
    return 1;
}

bool CQOSymbolListMgr::Load()
{
    XmlDocument document;
    if (!LoadUserFile(document, GetFile(), "SymbolList"))
        return false;
    // SaveSymbolList writes no Version, so a file that has one is of another form. Its unknown
    // entries are no sign of damage, and Read passes over them.
    bool isOwnFormat = !document.GetRoot().HasAttribute("Version");
    if (isOwnFormat && !std::ranges::all_of(document.GetRoot().GetChildren(), IsWholeEntry)) {
        PutFileAside(GetFile(), "a list can't be read"); // the next save would drop it
        return false;
    }
    return Read(document);
}

// Those that the service proposes to a user who has none yet.
bool CQOSymbolListMgr::ReadFirstLists()
{
    constexpr int ConfigurationItem = 24, TextSize = 5120;
    // One more than the size that is passed on, for the terminating zero.
    char text[TextSize + 1];
    XmlDocument document;
    // Each step needs the one before: text isn't initialised and may be read only after
    // QOSGetUserInfo has succeeded.
    return QOSIsLogin() && QOSGetUserInfo(ConfigurationItem, text, TextSize, "SymbolList")
        && document.LoadText(InUsersScript(text)) && Read(document);
}

bool CQOSymbolListMgr::Read(const XmlDocument& document)
{
    // Collected apart, so that a document without lists leaves the present ones untouched.
    Lists lists;
    for (auto& node : document.GetRoot().GetChildren("List")) {
        auto& list = lists.emplace_back();
        list.id = node.GetAttribute("Name", node.GetAttribute("ID"));
        list.SetText(node.GetAttribute("Value"));
    }
    if (lists.empty())
        return false;
    m_userLists = std::move(lists);
    m_newNames.clear();
    for (auto& node : document.GetRoot().GetChildren("Former"))
        m_newNames[node.GetAttribute("Name")] = node.GetAttribute("Now");
    // A default of 5 with three lists becomes 2. The range is valid because at least one list has
    // been read, and Find relies on the index being inside.
    m_defaultList
        = std::clamp(document.GetRoot().GetAttributeInt("Default"), 0, static_cast<int>(m_userLists.size()) - 1);
    return true;
}

// Returns 1 only if the lists have been read anew, which means that pointers to former lists are
// no longer valid.
int CQOSymbolListMgr::UpdateQOSymbolList()
{
    if (!m_isSaved)
        return 0;
    if (Load())
        return 1;
    // If the file has disappeared, it is written again from memory. One that exists but can't be
    // read isn't overwritten.
    if (!m_userLists.empty() && !PathFileExists(GetFile()))
        SaveSymbolList();
    return 0;
}

// Drops unsaved edits by reading the file again, except for the lists given to SaveWithChanges:
// those that the file lacks are appended and saved. Where the file has a list of the same name,
// the file's one stays.
int CQOSymbolListMgr::RevertSymbolLists()
{
    // Otherwise UpdateQOSymbolList would refuse to read.
    m_isSaved = true;
    int isRead = UpdateQOSymbolList();
    if (!isRead || m_waitingLists.empty())
        return isRead;
    for (auto& list : m_waitingLists) {
        if (!FindUserList(list.id))
            m_userLists.push_back(list);
    }
    return SaveSymbolList();
}

// Writes nothing yet. It keeps a copy of the list as it is now, which RevertSymbolLists puts back
// if need be; later changes to the list aren't in the copy. An unknown id is passed over, and the
// result is 1 all the same.
int CQOSymbolListMgr::SaveWithChanges(const CString& id)
{
    if (auto* list = FindUserList(id))
        m_waitingLists.push_back(*list);
    return 1;
}

// Returns 1 so that an editing method can end with it. Nothing is written before SaveSymbolList is
// called.
int CQOSymbolListMgr::MarkEdited()
{
    m_isSaved = false;
    return 1;
}

int CQOSymbolListMgr::SaveSymbolList()
{
    XmlDocument document;
    auto root = document.CreateRoot("SymbolList");
    root.SetAttribute("Default", m_defaultList);
    for (auto& list : m_userLists) {
        auto node = root.AddChild("List");
        // The same text under both names; Read takes Name first and ID if there is no Name.
        node.SetAttribute("ID", list.id);
        node.SetAttribute("Name", list.id);
        node.SetAttribute("Value", list.GetText());
    }
    for (auto& [former, present] : m_newNames) {
        auto node = root.AddChild("Former");
        node.SetAttribute("Name", former);
        node.SetAttribute("Now", present);
    }
    CreateFolder(m_folder);
    // A failed save makes this false even if nothing had been edited, which keeps the lists in
    // memory from being replaced by the file.
    m_isSaved = document.SaveFile(GetFile(), GetXmlEncoding());
    if (m_isSaved)
        m_waitingLists.clear();
    return m_isSaved;
}

const CQOSymbolListMgr::Lists& CQOSymbolListMgr::ListsOf(int type) const
{
    static const Lists none;
    switch (type) {
    case ListDefault:
    case ListUser:
        return m_userLists;
    case ListHolding:
        return m_holdings;
    case ListCloud:
        return m_cloudLists;
    default:
        return none;
    }
}

// The pointer leads into the vector of lists, so it must not be kept over anything that adds,
// removes, moves or reads lists.
const CQOSymbolList* CQOSymbolListMgr::Find(const CString& id, int type) const
{
    auto& lists = ListsOf(type);
    if (lists.empty())
        return nullptr;
    // ListDefault ignores the id, and a user's list without an id means the default one too. For
    // other types an empty id is looked up like a name.
    if (type == ListDefault || (type == ListUser && id.IsEmpty()))
        return &lists[m_defaultList];
    // Compared before the names, so this text means the first list of the type even if another
    // list has it as its id.
    if (id == FirstListAlias)
        return &lists.front();
    auto found = FindByName(lists, id);
    return found == lists.end() ? nullptr : &*found;
}

int CQOSymbolListMgr::GetQOSymbolListCount(int type) const
{
    return static_cast<int>(ListsOf(type).size());
}

int CQOSymbolListMgr::GetQOSymbolListInfo(int index, QOSymbolListInfo* info, int type) const
{
    *info = {};
    auto& lists = ListsOf(type);
    if (index < 0 || index >= std::ssize(lists))
        return 0;
    auto& list = lists[index];
    // A long id is cut to the room in the field. FindByName accepts the cut form again as long as
    // it fits a single list.
    CopyFixed(info->id, list.id);
    CopyFixed(info->name, NameOf(list, type));
    info->flags = static_cast<std::int16_t>(list.flags);
    return 1;
}

int CQOSymbolListMgr::GetQOSymbolListName(const CString& id, CString& name, int type) const
{
    auto* list = Find(id, type);
    if (!list)
        return 0;
    name = NameOf(*list, type);
    return 1;
}

void CQOSymbolListMgr::GetDefaultListIdx(int& index) const
{
    index = m_userLists.empty() ? -1 : m_defaultList;
}

// The caller may change the list through this pointer, but that doesn't clear m_isSaved by itself,
// so the file could be read over the change.
int CQOSymbolListMgr::GetSymbolList(const CString& id, CQOSymbolList*& list, int type)
{
    list = const_cast<CQOSymbolList*>(Find(id, type));
    return list != nullptr;
}

int CQOSymbolListMgr::GetSymbolListIDs(int type, const CString& id, CString* text, CStringArray* ids) const
{
    std::vector<CString> symbols;
    // Here the id is no name but the symbols themselves, as in "A,B". Headings in it aren't left
    // out, unlike those of a stored list.
    if (type == ListExplicit)
        symbols = Split(id);
    else if (auto* list = Find(id, type))
        symbols = list->GetSymbols();
    else
        return 0;
    if (text)
        *text = Join(symbols);
    if (ids) {
        ids->RemoveAll();
        for (auto& symbol : symbols)
            ids->Add(symbol);
    }
    return 1;
}

int CQOSymbolListMgr::GetSymoblIDList(const CString& id, CString& symbols, int type) const
{
    return GetSymbolListIDs(type, id, &symbols, nullptr);
}

int CQOSymbolListMgr::GetSymbolListInfo(int index, CString& id, CString& name, CString& symbols, int type) const
{
    auto& lists = ListsOf(type);
    if (index < 0 || index >= std::ssize(lists))
        return 0;
    auto& list = lists[index];
    id = list.id;
    name = NameOf(list, type);
    symbols = Join(list.GetSymbols());
    return 1;
}

int CQOSymbolListMgr::CheckValidSymbolList(const CString& id, int type) const
{
    return Find(id, type) != nullptr;
}

// Adds a list or replaces the content and flags of the one with that name. The name serves as the
// id, and the id argument counts only if the name is empty. Lists of holdings can't be made here.
int CQOSymbolListMgr::AddSymbolList(const CString& id, int type, const CString& name, const CString& symbols, int flags)
{
    auto& shownName = name.IsEmpty() ? id : name;
    if (shownName.IsEmpty() || (type != ListUser && type != ListCloud))
        return 0;
    auto& lists = ListsOf(type);
    // Compares whole names, not cut ones as FindByName does, since a cut name would overwrite a
    // longer one's list.
    auto found = std::ranges::find(lists, shownName, &CQOSymbolList::id);
    auto& list = found == lists.end() ? lists.emplace_back() : *found;
    list.id = shownName;
    list.flags = flags;
    list.SetText(symbols);
    // Cloud lists aren't in the file, so they leave m_isSaved alone.
    if (type != ListUser)
        return 1;
    // The name is in use again and must no longer lead to another list.
    m_newNames.erase(list.id);
    return MarkEdited();
}

// Keeps each former name pointing straight at the present one. After A became B and B became C,
// both A and B lead to C. If C then becomes A, B and C lead to A, and the entry for A itself is
// erased, as that name is in use again. For a removed list the present name is empty.
void CQOSymbolListMgr::GiveUpName(const CString& former, const CString& present)
{
    for (auto& [earlier, name] : m_newNames) {
        if (name == former)
            name = present;
    }
    m_newNames[former] = present;
    m_newNames.erase(present);
}

int CQOSymbolListMgr::RemoveSymbolList(const CString& id)
{
    auto found = FindByName(m_userLists, id);
    if (found == m_userLists.end() || m_userLists.size() == 1)
        return 0; // one list always stays
    auto index = static_cast<int>(found - m_userLists.begin());
    // Must come before the erase, as it reads the id inside the list.
    GiveUpName(found->id, {});
    m_userLists.erase(found);
    // Keeps the default on the same list: with default 2, removing list 0 makes it 1. If the
    // default itself is removed, the next list takes its place, or the one before if it was the
    // last: of four lists with default 3, three are left and it becomes 2.
    if (index < m_defaultList || m_defaultList >= std::ssize(m_userLists))
        --m_defaultList;
    return MarkEdited();
}

int CQOSymbolListMgr::RenameSymbolList(const CString& id, const CString& name)
{
    auto* list = FindUserList(id);
    // A name that already finds another list is refused, while the list's own name is let through
    // and changes nothing.
    if (!list || name.IsEmpty() || (name != list->id && Find(name, ListUser)))
        return 0;
    GiveUpName(std::exchange(list->id, name), name);
    return MarkEdited();
}

CString CQOSymbolListMgr::GetNewName(const CString& formerName) const
{
    auto found = m_newNames.find(formerName);
    // A removed list has an empty present name, so the result is empty, as it is for a name that
    // was never given up.
    return found != m_newNames.end() && Find(found->second, ListUser) ? found->second : CString();
}

int CQOSymbolListMgr::MoveSymbolList(int from, int to)
{
    auto count = static_cast<int>(m_userLists.size());
    if (from < 0 || to < 0 || from >= count || to >= count)
        return 0;
    // Remembered by id, because the move shifts the indexes of the lists in between.
    auto defaultId = m_userLists[m_defaultList].id;
    auto list = std::move(m_userLists[from]);
    m_userLists.erase(m_userLists.begin() + from);
    // The target counts after the removal, so the list ends up exactly at to: moving 0 to 2 in
    // A,B,C,D gives B,C,A,D.
    m_userLists.insert(m_userLists.begin() + to, std::move(list));
    m_defaultList
        = static_cast<int>(std::ranges::find(m_userLists, defaultId, &CQOSymbolList::id) - m_userLists.begin());
    return MarkEdited();
}

int CQOSymbolListMgr::InsertSymbolList(const CString& id, int position, const CString& symbol, int before)
{
    auto* list = FindUserList(id);
    if (!list || symbol.IsEmpty())
        return 0;
    // The place is counted in entries, headings included, and kept inside the list. With three
    // entries, inserting after position 9 gives 10, cut to 3, which appends; inserting after -1
    // gives 0, the front.
    auto place = std::clamp(before ? position : position + 1, 0, static_cast<int>(list->entries.size()));
    list->entries.insert(list->entries.begin() + place, symbol);
    return MarkEdited();
}

int CQOSymbolListMgr::ReplaceSymbolList(const CString& id, int position, const CString& symbol)
{
    auto* list = FindUserList(id);
    if (!list || symbol.IsEmpty() || position < 0 || position >= std::ssize(list->entries))
        return 0;
    list->entries[position] = symbol;
    return MarkEdited();
}

int CQOSymbolListMgr::DeleteSymbolList(const CString& id, int position)
{
    auto* list = FindUserList(id);
    if (!list || position < 0 || position >= std::ssize(list->entries))
        return 0;
    list->entries.erase(list->entries.begin() + position);
    return MarkEdited();
}

int CQOSymbolListMgr::SwapSymbolList(const CString& id, int a, int b)
{
    auto* list = FindUserList(id);
    // Reads list only when called, and the null test below comes before the calls.
    auto isInside = [&](int position) { return position >= 0 && position < std::ssize(list->entries); };
    if (!list || !isInside(a) || !isInside(b))
        return 0;
    std::swap(list->entries[a], list->entries[b]);
    return MarkEdited();
}

int CQOSymbolListMgr::SetDefaultList(int index)
{
    if (index < 0 || index >= std::ssize(m_userLists))
        return 0;
    m_defaultList = index;
    return MarkEdited();
}

// Works on a text of entries and not on a stored list. Entries with another suffix stay, but the
// text is joined anew, so blank pieces are lost.
void CQOSymbolListMgr::ReplaceSymbolListExchID(CString& id, const char* from, const char* to)
{
    auto entries = Split(id);
    for (auto& entry : entries) {
        auto [code, suffix] = CSymbolTableMgr::GetSymbolAndExchID(entry);
        if (suffix == from)
            entry = code + "." + to;
    }
    id = Join(entries);
}

const std::vector<market::Group>& CQOSymbolListMgr::Groups(int kind) const
{
    constexpr int BookmarkKind = 2, SystemKind = 1;
    // Both kinds show the same groups, so they share one entry in the cache.
    if (kind == BookmarkKind)
        kind = SystemKind;
    // A fetch that gave nothing leaves the entry empty, so the next call asks again. Handles point
    // into these groups and must be fetched anew after Init or UpdateGroupType.
    auto& groups = m_groups[kind];
    if (!groups)
        groups = DataService::Get().Market().Groups(kind);
    static const std::vector<market::Group> none;
    return groups ? *groups : none;
}

int CQOSymbolListMgr::UpdateGroupType(int kind)
{
    m_groups.erase(kind);
    return 1;
}

int CQOSymbolListMgr::GetGroupCount(int kind, void* handle) const
{
    // Without a handle the top groups of the kind are meant, with one the groups below it.
    auto& groups = handle ? static_cast<const market::Group*>(handle)->groups : Groups(kind);
    return static_cast<int>(groups.size());
}

int CQOSymbolListMgr::GetGroupInfo(int kind, void* handle, int index, GroupInfo* info) const
{
    *info = {};
    auto& groups = handle ? static_cast<const market::Group*>(handle)->groups : Groups(kind);
    if (index < 0 || index >= std::ssize(groups))
        return 0;
    auto& group = groups[index];
    info->kind = static_cast<std::int16_t>(kind);
    info->hasSub = !group.groups.empty();
    CopyFixed(info->id, group.id);
    CopyFixed(info->name, group.name);
    return 1;
}

int CQOSymbolListMgr::GetGroupHandle(int kind, const CString& id, void** handle) const
{
    *handle = nullptr;
    // "A,B" means group B below group A, and each part may be an id or a name. Only the first
    // comma separates: in "A,B,C" the lower group is "B,C".
    auto separator = id.Find(',');
    auto* group = FindGroup(Groups(kind), separator < 0 ? id : id.Left(separator));
    if (group && separator >= 0)
        group = FindGroup(group->groups, id.Mid(separator + 1));
    *handle = const_cast<market::Group*>(group);
    return group != nullptr;
}

int CQOSymbolListMgr::GetGroupName(int kind, const CString& id, CString& name) const
{
    void* handle = nullptr;
    return GetGroupHandle(kind, id, &handle) && GetGroupName(kind, handle, name);
}

int CQOSymbolListMgr::GetGroupName(int, void* handle, CString& name) const
{
    if (!handle)
        return 0;
    name = static_cast<const market::Group*>(handle)->name;
    return 1;
}

int CQOSymbolListMgr::GetGroupSymbolCount(void* handle) const
{
    return handle ? static_cast<int>(static_cast<const market::Group*>(handle)->symbols.size()) : 0;
}

int CQOSymbolListMgr::GetGroupSymbolInfo(void* handle, int index, RwSymbolInfo* info) const
{
    *info = {};
    // A null handle has a count of 0, so no index passes and the handle isn't used.
    return index >= 0 && index < GetGroupSymbolCount(handle)
        && RwGetSymbolInfo(static_cast<const market::Group*>(handle)->symbols[index].c_str(), info);
}

int CQOSymbolListMgr::GetGroupListIDs(void* handle, CString& ids) const
{
    ids.Empty();
    if (!handle)
        return 0;
    for (auto& symbol : static_cast<const market::Group*>(handle)->symbols)
        ids += (ids.IsEmpty() ? "" : ",") + CString(symbol);
    return 1;
}

int CQOSymbolListMgr::ReadGroupSymbols(int kind, const CString& id, std::vector<CString>& symbols) const
{
    symbols.clear();
    // Asks the market data directly instead of the cache, so handles given out aren't touched. The
    // symbols are copied for the caller.
    auto groups = DataService::Get().Market().Groups(kind);
    if (!groups)
        return 0;
    auto separator = id.Find(',');
    auto* group = FindGroup(*groups, separator < 0 ? id : id.Left(separator));
    if (group && separator >= 0)
        group = FindGroup(group->groups, id.Mid(separator + 1));
    if (group)
        symbols.assign(group->symbols.begin(), group->symbols.end());
    return group != nullptr;
}

std::vector<RwBaseAttr> CQOSymbolListMgr::GetBaseAttrs(int market, int kind) const
{
    CString ids;
    auto* suffix = market == market::ExchangeHongKong ? ".HK" : market == market::ExchangeShanghai ? ".SH" : ".TW";
    for (auto& group : Groups(kind)) {
        for (auto& strategy : group.groups) {
            for (auto& symbol : strategy.symbols) {
                // The suffix must stand at the very end: with ".TW", "1234.TW" is taken and
                // "1234.TWO" isn't. All ids are gathered first so that one request serves them
                // all.
                if (symbol.ends_with(suffix))
                    ids += (ids.IsEmpty() ? "" : ",") + CString(symbol);
            }
        }
    }
    return RwGetBaseAttrs(ids);
}

int CQOSymbolListMgr::GetSymbolInfo(const CString& id, RwSymbolInfo* info) const
{
    CString normalised;
    *info = {};
    // The id is first brought into the form the table knows, and that form is used for the
    // request. If either step fails the result is 0.
    return m_table.LookUpSymbolGetString(market::FieldId, id, normalised) && RwGetSymbolInfo(normalised, info);
}

void CQOSymbolListMgr::ReLoadDefaultExch()
{
    if (!m_usesOwnExchanges)
        m_table.SetDefaultExchanges(
            { market::ExchangeTaiwan, market::ExchangeEmerging, market::ExchangeTaiwanFutures });
}

void CQOSymbolListMgr::UpdateDefaultExch(const CString& ids)
{
    std::vector<int> exchanges;
    for (auto& id : Split(ids))
        exchanges.push_back(std::atoi(id));
    if (!exchanges.empty())
        m_table.SetDefaultExchanges(exchanges);
}

int CQOSymbolListMgr::GetTradeLotSize(const CString& id) const
{
    int size = 0;
    // An unknown unit, or one of 0 or less, becomes 1000, so the result is positive.
    return m_table.LookUpSymbolGetInt(market::FieldTradingUnit, id, size) && size > 0 ? size : 1000;
}

int CQOSymbolListMgr::UpdateTSLogin(const char* service)
{
    std::erase_if(m_holdings, [service](auto& list) {
        // The service is asked only about accounts that aren't signed in, and without a buffer, as
        // just the answer counts. A list goes if the service answers for its account with
        // something other than 0.
        return !IsHolderSignedIn(list.id)
            && QOSGetAccountHolding(service, NameOf(list, ListHolding), KindOfHoldings(list.id), nullptr, 0) != 0;
    });
    return 1;
}

CListID CQOSymbolListMgr::GetShownList(const CListID& list) const
{
    auto& id = list.GetID();
    auto* found = Find(id, list.GetType());
    // Gives the full id, also where the one asked for was empty, cut or the alias of the first
    // list.
    if (found && list.GetType() == ListUser)
        return { ListUser, found->id };
    // Holdings of a signed-in account are kept even if their list isn't there yet. Those of an
    // account that is signed out and has no list give way to the first list of holdings.
    if (found || list.GetType() != ListHolding || m_holdings.empty() || IsHolderSignedIn(id))
        return list;
    return { ListHolding, m_holdings.front().id };
}

int CQOSymbolListMgr::UpDataTSAccHodling(const char* service, const char* account, int kind)
{
    constexpr int ListSize = 16384;
    std::vector<char> symbols(ListSize + 1);
    // If this fails, a list fetched earlier for the account stays.
    if (!QOSGetAccountHolding(service, account, kind, symbols.data(), ListSize))
        return 0;
    CString name;
    // The form that NameOf and KindOfHoldings take apart again: kind 1 and account "98765" give
    // "198765".
    name.Format("%d%s", kind, account);
    auto found = std::ranges::find(m_holdings, name, &CQOSymbolList::id);
    auto& list = found == m_holdings.end() ? m_holdings.emplace_back() : *found;
    list.id = name;
    list.SetText(symbols.data());
    return 1;
}

int CQOSymbolListMgr::GetTSSymbolLists(const char*, int kind, const char* account, CString& symbols) const
{
    auto* list = Find(CString(FormatText("%d%s", kind, account)), ListHolding);
    if (list)
        symbols = list->GetText();
    return list != nullptr;
}

int CQOSymbolListMgr::SetCloudeList(const CString& id, const CString& name, const CString& symbols)
{
    return AddSymbolList(id, ListCloud, name, symbols);
}
