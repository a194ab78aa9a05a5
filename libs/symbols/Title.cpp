#include "libs/symbols/Title.h"

#include "libs/files/UserFile.h"
#include "libs/program/Common.h"
#include "platform/file/path.h"
#include "platform/res/texts.h"
#include "platform/text/mbcs.h"
#include "platform/xml/dom.h"

#include <algorithm>
#include <map>

namespace {

// The names below stand in the resource library too, for its other editions: by field, and by the place in their table.
constexpr UINT FirstFieldText = 14000, FirstGroupText = 15000, FirstTitleText = 15100;

CString GetName(UINT firstText, std::ptrdiff_t offset, const char* standard)
{
    return DialogText { firstText + static_cast<UINT>(offset), standard };
}

struct FieldName {
    int field;
    const char* name;
};

struct FieldGroup {
    const char* name;
    std::vector<FieldName> fields;
};

const std::vector<FieldGroup>& FieldGroups()
{
    static const std::vector<FieldGroup> groups {
        { "商品",
            { { 1, "代碼" }, { 2, "商品" }, { 164, "中文簡稱" }, { 155, "中文全名" }, { 156, "英文簡稱" },
                { 157, "英文全名" }, { 81, "幣別" } } },
        { "行情",
            { { 48, "成交" }, { 49, "買進" }, { 50, "賣出" }, { 78, "漲跌" }, { 79, "漲跌幅%" }, { 51, "單量" },
                { 52, "總量" }, { 7, "開盤" }, { 8, "最高" }, { 9, "最低" }, { 6, "昨收" }, { 77, "均價" },
                { 13, "昨量" }, { 47, "時間" }, { 10, "漲停" }, { 11, "跌停" }, { 225, "振幅%" }, { 158, "成交值" },
                { 159, "成交比重%" }, { 96, "估計量" }, { 253, "K棒" }, { 126, "近期跳動" }, { 161, "漲跌幅圖" } } },
        { "委託",
            { { 101, "買量" }, { 102, "賣量" }, { 80, "內外盤比" }, { 14, "內盤量" }, { 15, "外盤量" },
                { 106, "五檔買量" }, { 107, "五檔賣量" }, { 115, "委買賣差" } } },
        { "期貨選擇權",
            { { 37, "未平倉" }, { 38, "倉差" }, { 39, "結算價" }, { 66, "基差" }, { 217, "價差" }, { 210, "履約價" },
                { 211, "最後交易日" }, { 254, "剩餘天數" }, { 114, "內含值" }, { 151, "時間價值" }, { 137, "Delta" },
                { 138, "Gamma" }, { 139, "Theta" }, { 140, "Vega" }, { 144, "Rho" }, { 141, "歷史波動率%" },
                { 142, "隱含波動率%" }, { 143, "理論價" }, { 145, "量P/C" }, { 146, "倉P/C" }, { 147, "履約率%" },
                { 148, "隱含履約率%" }, { 266, "賣價隱波%" }, { 265, "買價隱波%" }, { 267, "理論價差" } } },
        { "權證",
            { { 207, "類別" }, { 208, "標的" }, { 213, "價內外%" }, { 261, "槓桿" }, { 262, "有效槓桿" },
                { 320, "試算報酬%" }, { 321, "試算價" }, { 373, "試算損益" }, { 263, "溢價%" }, { 264, "損益兩平" },
                { 271, "剩餘價值" }, { 272, "流通在外%" }, { 273, "發行量" }, { 268, "標的價" }, { 269, "標的漲跌" },
                { 270, "標的漲跌幅%" } } },
        { "零股",
            { { 228, "零股成交" }, { 226, "零股買進" }, { 227, "零股賣出" }, { 863, "零股漲跌" },
                { 864, "零股漲跌幅%" }, { 229, "零股單量" }, { 860, "零股總量" }, { 832, "零股買量" },
                { 842, "零股賣量" }, { 851, "零股最高" }, { 852, "零股最低" }, { 857, "零股金額" }, { 861, "整零價差" },
                { 862, "零股時間" } } },
        { "基本面", { { 130, "每股盈餘" }, { 206, "本益比" }, { 132, "總市值" }, { 163, "均量" } } },
    };
    return groups;
}

struct SystemTitle {
    const char* id;
    const char* name;
    const char* fields;
    int cycleSeconds = 0; // between the levels
};

constexpr SystemTitle SystemTitles[] = {
    { "SYS01", "一般報價", "1,2,49,50,48,78,79,51,52,7,8,9,6,47" },
    { "SYS02", "精簡報價", "2,48,78,79,52" },
    { "SYS03", "買賣力道", "1,2,48,78,79,49,101,50,102,80,14,15,52" },
    { "SYS04", "期貨報價", "2,49,50,48,78,79,51,52,37,38,39,66,7,8,9" },
    { "SYS05", "選擇權報價", "2,49,50,48,78,79,52,37,114,151,142,137,138,139,140,143" },
    { "SYS06", "權證報價", "1,2,49,50,48,78,79,52,207,210,254,213,141,142,261,262,263" },
    { "SYS07", "雙層報價", "1:2,48:78,49:50,51:52,8:9", 5 },
    { "SYS08", "基本資料", "1,2,48,79,130,206,132,163,158" },
    // Of the delivered pages, which keep only sets whose id begins like this.
    { "_Index", "指數報價", "2,48,78,79,161" },
    { "_Market", "大盤報價", "2,48,78,79,161,253,7,8,9,6,158" },
    { "_Futures", "期貨行情", "2,49,50,48,78,79,161,253,51,52,37,38,39,66,7,8,9,6,225,47" },
    { "_Option", "選擇權行情", "2,49,50,48,78,79,52,37,114,151,142,137,138,139,140" },
    { "_Rank", "排行報價", "1,2,48,78,79,161,253,49,50,51,52,158,7,8,9,225,47" },
    { "_Warrant", "權證試算", "1,2,48,79,320,321,373,143,141,142,262,213,210,254,52" },
};

std::unique_ptr<CQOTitle> MakeSystemTitle(const SystemTitle& title)
{
    auto name = GetName(FirstTitleText, &title - SystemTitles, title.name);
    return std::make_unique<CQOTitle>(title.id, name, title.fields, title.cycleSeconds, true);
}
}

CQOTitle::CQOTitle(const CString& id, const CString& name, const CString& fields, int cycleSeconds, bool isSystem)
    : m_id(id)
    , m_name(name)
    , m_cycleSeconds(cycleSeconds)
    , m_isSystem(isSystem)
{
    ChangeTitleField(fields);
}

int CQOTitle::GetTitleField(int column, QOTitleField* field) const
{
    *field = {};
    if (column < 0 || column >= GetCount())
        return 0;
    *field = m_columns[column];
    return 1;
}

CString CQOTitle::GetFieldList() const
{
    CString text;
    for (auto& column : m_columns) {
        text += text.IsEmpty() ? "" : ",";
        for (std::size_t i = 0; i < std::size(column.level) && column.level[i] > 0; ++i)
            text.AppendFormat(i == 0 ? "%d" : ":%d", column.level[i]);
    }
    return text;
}

void CQOTitle::ChangeTitleField(const CString& fields)
{
    m_columns.clear();
    for (int start = 0; start >= 0;) {
        auto column = fields.Tokenize(",", start);
        QOTitleField field;
        int level = 0;
        for (int place = 0; place >= 0 && level < std::ssize(field.level);) {
            if (auto id = std::atoi(column.Tokenize(":", place)); id > 0)
                field.level[level++] = id;
        }
        if (level > 0)
            m_columns.push_back(field);
    }
}

int CQOTitle::GetFieldName(int field, char* name) const
{
    return CQOTitleMgr::GetFieldName(field, name);
}

int CQOTitleMgr::GetFieldName(int field, char* name)
{
    name[0] = '\0';
    for (auto& group : FieldGroups()) {
        auto found = std::ranges::find(group.fields, field, &FieldName::field);
        if (found == group.fields.end())
            continue;
        CopyFixed(name, FieldNameSize, GetName(FirstFieldText, field, found->name));
        return 1;
    }
    return 0;
}

int CQOTitleMgr::GetFieldGroupNames(CUIntArray& ids, CStringArray& names) const
{
    ids.RemoveAll();
    names.RemoveAll();
    for (auto& group : FieldGroups()) {
        ids.Add(static_cast<UINT>(ids.GetSize()));
        names.Add(GetName(FirstGroupText, names.GetSize(), group.name));
    }
    return ids.GetSize();
}

int CQOTitleMgr::GetFieldGroupContent(int group, CUIntArray& fields) const
{
    fields.RemoveAll();
    if (group < 0 || group >= std::ssize(FieldGroups()))
        return 0;
    for (auto& field : FieldGroups()[group].fields)
        fields.Add(static_cast<UINT>(field.field));
    return fields.GetSize();
}

int CQOTitleMgr::Init(const CString& dataFolder)
{
    m_folder = dataFolder;
    m_titles.clear();
    return Update();
}

int CQOTitleMgr::Update()
{
    std::vector<std::unique_ptr<CQOTitle>> titles;
    std::map<CString, CQOTitle*> known;
    auto add = [&](std::unique_ptr<CQOTitle> title) {
        known.emplace(title->GetID(), title.get());
        titles.push_back(std::move(title));
    };
    for (auto& title : SystemTitles)
        add(MakeSystemTitle(title));
    XmlDocument document;
    if (PathFileExists(GetFile()) && !LoadUserFile(document, GetFile(), "TitleList") && !m_titles.empty()) {
        if (!PathFileExists(GetFile()))
            SaveTitleList(GetTitleList()); // what is there already takes the damaged file's place
        return 0;
    }
    for (auto& node : document.GetRoot().GetChildren("Title")) {
        CQOTitle title(node.GetAttribute("ID"), node.GetAttribute("Name"), node.GetAttribute("Value"),
            node.GetAttributeInt("CycleTime"));
        auto present = known.find(title.GetID());
        if (title.GetCount() == 0)
            continue;
        if (present == known.end()) {
            add(std::make_unique<CQOTitle>(title));
            continue;
        }
        present->second->ChangeTitleField(title.GetFieldList());
        present->second->SetCycleTime(title.GetCycleTime());
    }
    m_titles = std::move(titles);
    m_isSaved = true;
    m_former.clear();
    for (auto& node : document.GetRoot().GetChildren("Deleted"))
        m_former.emplace(node.GetAttribute("ID"), node.GetAttribute("Name"));
    return 1;
}

int CQOTitleMgr::IndexOf(const CString& id) const
{
    auto found = std::ranges::find(m_titles, id, [](auto& title) { return title->GetID(); });
    return found == m_titles.end() ? -1 : static_cast<int>(found - m_titles.begin());
}

CQOTitle* CQOTitleMgr::GetTitle(int index) const
{
    return index >= 0 && index < GetCount() ? m_titles[index].get() : nullptr;
}

int CQOTitleMgr::GetTitle(int index, CQOTitle*& copy) const
{
    auto* title = GetTitle(index);
    copy = title ? new CQOTitle(*title) : nullptr;
    return copy != nullptr;
}

int CQOTitleMgr::GetTitle(const CString& id, CQOTitle*& copy) const
{
    return GetTitle(IndexOf(id), copy);
}

std::vector<CQOTitle> CQOTitleMgr::GetTitleList() const
{
    std::vector<CQOTitle> titles;
    for (auto& title : m_titles)
        titles.push_back(*title);
    return titles;
}

int CQOTitleMgr::SaveTitleList(const std::vector<CQOTitle>& titles)
{
    std::vector<std::unique_ptr<CQOTitle>> kept;
    for (auto& title : titles)
        kept.push_back(std::make_unique<CQOTitle>(title));
    for (auto& title : SystemTitles) { // a system set never disappears
        if (std::ranges::find(kept, CString(title.id), [](auto& entry) { return entry->GetID(); }) == kept.end())
            kept.push_back(MakeSystemTitle(title));
    }
    std::set<std::pair<CString, CString>> present;
    for (auto& title : kept)
        present.emplace(title->GetID(), title->GetName());
    for (auto& title : std::exchange(m_titles, std::move(kept))) {
        if (std::pair name(title->GetID(), title->GetName()); !present.contains(name))
            m_former.insert(name);
    }
    return Save();
}

int CQOTitleMgr::SaveSysTitleList(const CQOTitle& title)
{
    auto index = IndexOf(title.GetID());
    if (index < 0)
        return 0;
    m_titles[index]->ChangeTitleField(title.GetFieldList());
    m_titles[index]->SetCycleTime(title.GetCycleTime());
    return Save();
}

bool CQOTitleMgr::Save()
{
    XmlDocument document;
    auto root = document.CreateRoot("TitleList");
    for (auto& title : m_titles) {
        auto* system = std::ranges::find(SystemTitles, title->GetID(), [](auto& known) { return CString(known.id); });
        if (system != std::end(SystemTitles)
            && !(*title != CQOTitle(system->id, system->name, system->fields, system->cycleSeconds)))
            continue;
        auto node = root.AddChild("Title");
        node.SetAttribute("ID", title->GetID());
        node.SetAttribute("Name", title->GetName());
        node.SetAttribute("CycleTime", title->GetCycleTime());
        node.SetAttribute("Value", title->GetFieldList());
    }
    for (auto& [id, name] : m_former) {
        auto node = root.AddChild("Deleted");
        node.SetAttribute("ID", id);
        node.SetAttribute("Name", name);
    }
    CreateFolder(m_folder);
    return m_isSaved = document.SaveFile(GetFile(), GetXmlEncoding());
}

CString CQOTitleMgr::NewUserID() const
{
    CString id;
    for (int number = 1;; ++number) {
        id.Format("USR%04d", number);
        if (IndexOf(id) < 0)
            return id;
    }
}
