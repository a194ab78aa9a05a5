/*
 * Keeps the column sets of quote lists: a table of built-in sets, a table of field names, the
 * parsing of a set's text into columns, and a manager that merges the built-in sets with the
 * user's XML file. Init fixes the folder and calls Update, so it has to come before loading or
 * saving. Update builds the sets from the table and lays the saved ones over them; SaveTitleList
 * and SaveSysTitleList change m_titles and end in Save. The file holds only sets that differ from
 * the table, plus the ids and names of sets that are gone.
 */
#include "libs/symbols/Title.h"

#include "libs/files/UserFile.h"
#include "libs/market/Fields.h"
#include "libs/program/Common.h"
#include "libs/program/Script.h"
#include "platform/file/path.h"
#include "platform/text/mbcs.h"
#include "platform/xml/dom.h"

#include <algorithm>
#include <map>

using enum market::Field;

namespace {

struct NamedField {
    int field;
    const char* name;
};

struct FieldGroup {
    const char* name;
    std::vector<NamedField> fields;
};

// Built at the first call and shared afterwards. The position of a group is the id that
// GetFieldGroupNames hands out and GetFieldGroupContent takes. Names pass through InUsersWords
// only when they are looked up.
const std::vector<FieldGroup>& FieldGroups()
{
    static const std::vector<FieldGroup> groups {
        { "商品",
            { { FieldId, "代碼" }, { FieldName, "商品" }, { FieldShortName, "中文簡稱" }, { FieldFullName, "中文全名" },
                { FieldShortEnglishName, "英文簡稱" }, { FieldFullEnglishName, "英文全名" },
                { FieldCurrency, "幣別" } } },
        { "行情",
            { { FieldPrice, "成交" }, { FieldBid, "買進" }, { FieldAsk, "賣出" }, { FieldChange, "漲跌" },
                { FieldChangeRatio, "漲跌幅%" }, { FieldLastVolume, "單量" }, { FieldVolume, "總量" },
                { FieldOpen, "開盤" }, { FieldHigh, "最高" }, { FieldLow, "最低" }, { FieldReference, "昨收" },
                { FieldAverage, "均價" }, { FieldPreviousVolume, "昨量" }, { FieldTime, "時間" },
                { FieldUpLimit, "漲停" }, { FieldDownLimit, "跌停" }, { FieldAmplitude, "振幅%" },
                { FieldValue, "成交值" }, { FieldTurnoverShare, "成交比重%" }, { FieldEstimatedVolume, "估計量" },
                { FieldKBar, "K棒" }, { FieldTrend, "近期跳動" }, { FieldChangeBar, "漲跌幅圖" },
                { FieldFirstExtraRatio, "一週%" }, { FieldFirstExtraRatio + 1, "一月%" },
                { FieldFirstExtraRatio + 2, "一季%" } } },
        { "委託",
            { { FieldBestBidVolume, "買量" }, { FieldBestAskVolume, "賣量" }, { FieldInnerOuterRatio, "內外盤比" },
                { FieldInnerVolume, "內盤量" }, { FieldOuterVolume, "外盤量" }, { FieldBidVolumeSum, "五檔買量" },
                { FieldAskVolumeSum, "五檔賣量" }, { FieldBidAskDifference, "委買賣差" } } },
        { "期貨選擇權",
            { { FieldOpenInterest, "未平倉" }, { FieldOpenInterestChange, "未平倉增減" }, { FieldSettlement, "結算價" },
                { FieldBasis, "基差" }, { FieldSpread, "價差" }, { FieldStrike, "履約價" },
                { FieldLastTradingDate, "最後交易日" }, { FieldDaysToExpiry, "剩餘天數" },
                { FieldIntrinsicValue, "內含值" }, { FieldTimeValue, "時間價值" }, { FieldDelta, "Delta" },
                { FieldGamma, "Gamma" }, { FieldTheta, "Theta" }, { FieldVega, "Vega" }, { FieldRho, "Rho" },
                { FieldVolatility, "歷史波動率%" }, { FieldImpliedVolatility, "隱含波動率%" },
                { FieldTheoryPrice, "理論價" }, { FieldPutCallVolume, "量P/C" }, { FieldPutCallOpenInterest, "倉P/C" },
                { FieldExerciseProbability, "履約率%" }, { FieldImpliedExerciseProbability, "隱含履約率%" },
                { FieldAskVolatility, "賣價隱波%" }, { FieldBidVolatility, "買價隱波%" },
                { FieldTheoryDifference, "理論價差" } } },
        { "權證",
            { { FieldWarrantKind, "類別" }, { FieldUnderlying, "標的" }, { FieldMoneyness, "價內外%" },
                { FieldLeverage, "槓桿" }, { FieldEffectiveLeverage, "有效槓桿" }, { FieldAssumedReturn, "試算報酬%" },
                { FieldAssumedPrice, "試算價" }, { FieldAssumedGain, "試算損益" }, { FieldPremium, "溢價%" },
                { FieldBreakEven, "損益兩平" }, { FieldRemainingValue, "時間價值%" },
                { FieldOutstandingShare, "流通在外%" }, { FieldIssuedVolume, "發行量" },
                { FieldUnderlyingPrice, "標的價" }, { FieldUnderlyingChange, "標的漲跌" },
                { FieldUnderlyingChangeRatio, "標的漲跌幅%" } } },
        { "零股",
            { { FieldOddLotPrice, "零股成交" }, { FieldOddLotBid, "零股買進" }, { FieldOddLotAsk, "零股賣出" },
                { FieldOddLotChange, "零股漲跌" }, { FieldOddLotChangeRatio, "零股漲跌幅%" },
                { FieldOddLotLastVolume, "零股單量" }, { FieldOddLotVolume, "零股總量" },
                { FieldOddLotBidVolumes, "零股買量" }, { FieldOddLotAskVolumes, "零股賣量" },
                { FieldOddLotHigh, "零股最高" }, { FieldOddLotLow, "零股最低" }, { FieldOddLotValue, "零股金額" },
                { FieldOddLotDifference, "整零價差" }, { FieldOddLotTime, "零股時間" } } },
        { "基本面",
            { { FieldEarningsPerShare, "每股盈餘" }, { FieldPriceEarnings, "本益比" }, { FieldMarketValue, "總市值" },
                { FieldAverageDailyVolume, "均量" } } },
    };
    return groups;
}

// The initializer lists only point to their elements. These live on because SystemTitles is a
// constant at namespace scope; an entry built from temporaries elsewhere would dangle.
struct SystemTitle {
    const char* id;
    const char* name;
    std::initializer_list<int> fields;
    int cycleSeconds = 0;
    std::initializer_list<int> others = {}; // that take turns with the fields
};

// The id is the key under which a user's changes are saved. If one were altered here, the saved
// version would no longer match and would load as a set of the user's own. The first entry is what
// GetDefault returns after loading.
constexpr SystemTitle SystemTitles[] = {
    { "SYS01", "一般報價",
        { FieldId, FieldName, FieldBid, FieldAsk, FieldPrice, FieldChange, FieldChangeRatio, FieldLastVolume,
            FieldVolume, FieldOpen, FieldHigh, FieldLow, FieldReference, FieldTime } },
    { "SYS02", "精簡報價", { FieldName, FieldPrice, FieldChange, FieldChangeRatio, FieldVolume } },
    { "SYS03", "買賣力道",
        { FieldId, FieldName, FieldPrice, FieldChange, FieldChangeRatio, FieldBid, FieldBestBidVolume, FieldAsk,
            FieldBestAskVolume, FieldInnerOuterRatio, FieldInnerVolume, FieldOuterVolume, FieldVolume } },
    { "SYS04", "期貨報價",
        { FieldName, FieldBid, FieldAsk, FieldPrice, FieldChange, FieldChangeRatio, FieldLastVolume, FieldVolume,
            FieldOpenInterest, FieldOpenInterestChange, FieldSettlement, FieldBasis, FieldOpen, FieldHigh, FieldLow } },
    { "SYS05", "選擇權報價",
        { FieldName, FieldBid, FieldAsk, FieldPrice, FieldChange, FieldChangeRatio, FieldVolume, FieldOpenInterest,
            FieldIntrinsicValue, FieldTimeValue, FieldImpliedVolatility, FieldDelta, FieldGamma, FieldTheta, FieldVega,
            FieldTheoryPrice } },
    { "SYS06", "權證報價",
        { FieldId, FieldName, FieldBid, FieldAsk, FieldPrice, FieldChange, FieldChangeRatio, FieldVolume,
            FieldWarrantKind, FieldStrike, FieldDaysToExpiry, FieldMoneyness, FieldVolatility, FieldImpliedVolatility,
            FieldLeverage, FieldEffectiveLeverage, FieldPremium } },
    { "SYS07", "雙層報價", { FieldId, FieldPrice, FieldBid, FieldLastVolume, FieldHigh }, 5,
        { FieldName, FieldChange, FieldAsk, FieldVolume, FieldLow } },
    { "SYS08", "基本資料",
        { FieldId, FieldName, FieldPrice, FieldChangeRatio, FieldEarningsPerShare, FieldPriceEarnings, FieldMarketValue,
            FieldAverageDailyVolume, FieldValue } },
    // Of the delivered pages, which keep only sets whose id begins like this.
    { "_Index", "指數報價", { FieldName, FieldPrice, FieldChange, FieldChangeRatio, FieldChangeBar } },
    { "_Market", "大盤報價",
        { FieldName, FieldPrice, FieldChange, FieldChangeRatio, FieldChangeBar, FieldKBar, FieldOpen, FieldHigh,
            FieldLow, FieldReference, FieldValue } },
    { "_Futures", "期貨行情",
        { FieldName, FieldBid, FieldAsk, FieldPrice, FieldChange, FieldChangeRatio, FieldChangeBar, FieldKBar,
            FieldLastVolume, FieldVolume, FieldOpenInterest, FieldOpenInterestChange, FieldSettlement, FieldBasis,
            FieldOpen, FieldHigh, FieldLow, FieldReference, FieldAmplitude, FieldTime } },
    { "_Option", "選擇權行情",
        { FieldName, FieldBid, FieldAsk, FieldPrice, FieldChange, FieldChangeRatio, FieldVolume, FieldOpenInterest,
            FieldIntrinsicValue, FieldTimeValue, FieldImpliedVolatility, FieldDelta, FieldGamma, FieldTheta,
            FieldVega } },
    { "_Rank", "排行報價",
        { FieldId, FieldName, FieldPrice, FieldChange, FieldChangeRatio, FieldChangeBar, FieldKBar, FieldBid, FieldAsk,
            FieldLastVolume, FieldVolume, FieldValue, FieldOpen, FieldHigh, FieldLow, FieldAmplitude, FieldTime } },
    { "_WarrantQuotes", "權證行情",
        { FieldId, FieldName, FieldBid, FieldAsk, FieldPrice, FieldChange, FieldChangeRatio, FieldVolume,
            FieldWarrantKind, FieldStrike, FieldDaysToExpiry, FieldMoneyness, FieldVolatility, FieldImpliedVolatility,
            FieldLeverage, FieldEffectiveLeverage, FieldPremium } },
    { "_Warrant", "權證試算",
        { FieldId, FieldName, FieldPrice, FieldChangeRatio, FieldAssumedReturn, FieldAssumedPrice, FieldAssumedGain,
            FieldTheoryPrice, FieldVolatility, FieldImpliedVolatility, FieldEffectiveLeverage, FieldMoneyness,
            FieldStrike, FieldDaysToExpiry, FieldVolume } },
};

// Turns a table entry into the text that CQOTitle parses, so built-in and saved sets go through
// the same code. The two lists are paired by position: the five and five of SYS07 give five
// columns of two levels, the first being FieldId over FieldName.
std::unique_ptr<CQOTitle> MakeSystemTitle(const SystemTitle& title)
{
    CString fields;
    auto* other = title.others.begin();
    for (int field : title.fields) {
        fields.AppendFormat(fields.IsEmpty() ? "%d" : ",%d", field);
        // A shorter `others` leaves the remaining columns with one level; a longer one loses its
        // surplus.
        if (other != title.others.end())
            fields.AppendFormat(":%d", *other++);
    }
    return std::make_unique<CQOTitle>(title.id, InUsersWords(title.name), fields, title.cycleSeconds, true);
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

// Clears *field before the range check, so a caller can count columns upwards until 0 comes back,
// as the constructor of CTitleEditDlg does.
int CQOTitle::GetTitleField(int column, QOTitleField* field) const
{
    *field = {};
    if (column < 0 || column >= GetCount())
        return 0;
    *field = m_columns[column];
    return 1;
}

// The inverse of ChangeTitleField: the columns {1} and {48, 78} become "1,48:78". A column ends at
// its first 0, so a level below an empty one would be lost; ChangeTitleField leaves no such gaps.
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

// Replaces all columns. Tokenize passes over empty pieces and sets `start` to -1 when nothing is
// left; that last, empty piece gives no level and so no column. "1,,48:78" gives two columns, {1,
// 0, 0} and {48, 78, 0}.
void CQOTitle::ChangeTitleField(const CString& fields)
{
    m_columns.clear();
    for (int start = 0; start >= 0;) {
        auto column = fields.Tokenize(",", start);
        QOTitleField field;
        int level = 0;
        // Stops at three levels and ignores a fourth. Pieces that aren't positive numbers take no
        // place, so "0:78" puts 78 on top.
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

// `name` must have room for FieldNameSize characters. It is emptied first, so an unknown field
// leaves an empty text along with the 0.
int CQOTitleMgr::GetFieldName(int field, char* name)
{
    name[0] = '\0';
    for (auto& group : FieldGroups()) {
        auto found = std::ranges::find(group.fields, field, &NamedField::field);
        if (found == group.fields.end())
            continue;
        CopyFixed(name, FieldNameSize, InUsersWords(found->name));
        return 1;
    }
    return 0;
}

int CQOTitleMgr::GetFieldGroupNames(CUIntArray& ids, CStringArray& names) const
{
    ids.RemoveAll();
    names.RemoveAll();
    for (auto& group : FieldGroups()) {
        // The size is taken before the element is added, so the ids count 0, 1, 2 in step with
        // FieldGroups.
        ids.Add(static_cast<UINT>(ids.GetSize()));
        names.Add(InUsersWords(group.name));
    }
    return ids.GetSize();
}

int CQOTitleMgr::GetFieldGroupContent(int group, CUIntArray& fields) const
{
    // Emptied before the range check, so an unknown group leaves no fields of an earlier call
    // behind.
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
    // Update gives up on an unreadable file only while it has sets to keep. With the list emptied
    // here, it goes on and fills it from the table.
    m_titles.clear();
    return Update();
}

// The new list is built aside and replaces m_titles only at the end, so the early return doesn't
// lose the present sets. Success destroys the old ones, and with them what GetTitle has handed
// out.
int CQOTitleMgr::Update()
{
    std::vector<std::unique_ptr<CQOTitle>> titles;
    // Points at the sets themselves, not into the vector. They stay where they are when `titles`
    // grows or is moved, because only the unique_ptrs move.
    std::map<CString, CQOTitle*> known;
    auto add = [&](std::unique_ptr<CQOTitle> title) {
        // Has to come before the move, after which `title` is null.
        known.emplace(title->GetID(), title.get());
        titles.push_back(std::move(title));
    };
    for (auto& title : SystemTitles)
        add(MakeSystemTitle(title));
    XmlDocument document;
    // A missing file is no failure: the table alone then makes the list. The second look at the
    // path tells whether loading has taken the file away.
    if (PathFileExists(GetFile()) && !LoadUserFile(document, GetFile(), "TitleList") && !m_titles.empty()) {
        if (!PathFileExists(GetFile()))
            SaveTitleList(GetTitleList()); // what is there already takes the damaged file's place
        return 0;
    }
    for (auto& node : document.GetRoot().GetChildren("Title")) {
        // A temporary without the system flag. For a built-in id only its fields and cycle time
        // are taken over below, so name and flag still come from the table.
        CQOTitle title(node.GetAttribute("ID"), node.GetAttribute("Name"), node.GetAttribute("Value"),
            node.GetAttributeInt("CycleTime"));
        auto present = known.find(title.GetID());
        // An entry without a usable field is passed over: a built-in set keeps the columns of the
        // table, and a set of the user isn't loaded.
        if (title.GetCount() == 0)
            continue;
        if (present == known.end()) {
            add(std::make_unique<CQOTitle>(title));
            continue;
        }
        // Also reached when an id comes twice in the file: the later entry replaces the columns
        // and cycle time of the earlier one, not its name.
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

// The -1 for an unknown id may go straight to GetTitle, which answers with null.
int CQOTitleMgr::IndexOf(const CString& id) const
{
    auto found = std::ranges::find(m_titles, id, [](auto& title) { return title->GetID(); });
    return found == m_titles.end() ? -1 : static_cast<int>(found - m_titles.begin());
}

CQOTitle* CQOTitleMgr::GetTitle(int index) const
{
    return index >= 0 && index < GetCount() ? m_titles[index].get() : nullptr;
}

std::vector<CQOTitle> CQOTitleMgr::GetTitleList() const
{
    std::vector<CQOTitle> titles;
    for (auto& title : m_titles)
        titles.push_back(*title);
    return titles;
}

// Makes `titles` the new list, in the given order, and returns the result of Save. The sets are
// copied, so pointers from GetTitle end here. A set of the user that is missing from `titles`
// counts as deleted.
int CQOTitleMgr::SaveTitleList(const std::vector<CQOTitle>& titles)
{
    std::vector<std::unique_ptr<CQOTitle>> kept;
    for (auto& title : titles)
        kept.push_back(std::make_unique<CQOTitle>(title));
    for (auto& title : SystemTitles) { // a system set never disappears
        // Compared by id alone; a missing one returns at the end of the list with the columns of
        // the table.
        if (std::ranges::find(kept, CString(title.id), [](auto& entry) { return entry->GetID(); }) == kept.end())
            kept.push_back(MakeSystemTitle(title));
    }
    // Collected now, because `kept` is moved into m_titles below.
    std::set<std::pair<CString, CString>> present;
    for (auto& title : kept)
        present.emplace(title->GetID(), title->GetName());
    // The old list lives until the loop ends. Comparing id and name together catches a rename too:
    // USR0001 going from "A" to "B" leaves (USR0001, "A") in m_former.
    for (auto& title : std::exchange(m_titles, std::move(kept))) {
        if (std::pair name(title->GetID(), title->GetName()); !present.contains(name))
            m_former.insert(name);
    }
    return Save();
}

// Changes the set in place, so pointers to it stay valid, and leaves its name alone. An unknown id
// gives 0 and nothing is saved.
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
        // A built-in set equal to its table entry isn't written, so it follows the table when that
        // changes. An edited SYS02 is written, and drops out of the file again once its columns
        // and cycle time match. CQOTitle defines only !=, hence the double negation.
        if (system != std::end(SystemTitles) && !(*title != *MakeSystemTitle(*system)))
            continue;
        auto node = root.AddChild("Title");
        node.SetAttribute("ID", title->GetID());
        node.SetAttribute("Name", title->GetName());
        node.SetAttribute("CycleTime", title->GetCycleTime());
        node.SetAttribute("Value", title->GetFieldList());
    }
    // Written at each save, as Update clears m_former and refills it from these nodes.
    for (auto& [id, name] : m_former) {
        auto node = root.AddChild("Deleted");
        node.SetAttribute("ID", id);
        node.SetAttribute("Name", name);
    }
    CreateFolder(m_folder);
    // After a failed write the sets in memory keep the change, and HasUnsavedTitles reports it.
    return m_isSaved = document.SaveFile(GetFile(), GetXmlEncoding());
}

CString CQOTitleMgr::NewUserID() const
{
    CString id;
    // Takes the lowest free number: with USR0001 and USR0003 present it gives USR0002. A deleted
    // id can thus come back, which is why m_former pairs ids with names. Only m_titles is
    // searched, so two calls without saving the new set in between give the same id.
    for (int number = 1;; ++number) {
        id.Format("USR%04d", number);
        if (IndexOf(id) < 0)
            return id;
    }
}
