/*
 * Moves the settings of a news pane into the controls of two pages and back. Show fills the
 * controls, OnControl keeps them consistent while the user works, and Write stores what they say.
 * The pages depend on each other: the content group puts the chosen kind of news into the page's
 * settings at once, and the filter group reads it there in FollowContent. Filters belong to the
 * quote service only, so they are set aside while the user's own sources are chosen, and dropped
 * if that choice is written.
 */
#include "news/pane/settings/NewsGroups.h"

#include "libs/text/Texts.h"
#include "modules/qoRSS/RSSNewsDataMgr.h"
#include "news/model/ChosenSources.h"
#include "news/model/NewsCriteria.h"
#include "news/model/RSSNewsCage.h"
#include "news/pane/NewsModeData.h"
#include "platform/ctl/button.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"

namespace {

// The number 1199 stands for two controls, which works because they are on different pages and
// each group asks only its own page.
enum Control {
    ChooseSources = 1101,
    ChooseList = 1102,
    ListName = 1122,
    TickerType = 1178,
    TitlesType = 1179,
    TitlesAndTextType = 1180,
    FilterByProvider = 1198,
    FilterByCategory = 1199,
    ShowTitle = 1199,
    FilterByList = 1200,
    Providers = 1225,
    Categories = 1226,
    Speed = 1277,
    Content = 1278,
};

constexpr UINT QuoteNewsText = 64855, ChosenNewsSettingText = 64856;
constexpr UINT NoProviderText = 43513, NoCategoryText = 43514, NothingChosenText = 43534;

CNewsModeData& AsNews(CModeData& settings)
{
    // Settings of another kind of pane would throw std::bad_cast here.
    return dynamic_cast<CNewsModeData&>(settings);
}

// The quote service's sources and categories aren't those that the user has subscribed to.
void DropFiltersOfOwnChoice(CNewsModeData::Values& values)
{
    // Both groups call this at the end of their writing to ContentType or the filters, so a tick
    // that is still in the trees can't bring a filter back.
    if (values.ContentType != CNewsModeData::ChosenNews)
        return;
    values.FilterProvider = values.FilterCat = 0;
    values.arProvider.clear();
    values.arCat.clear();
}

bool MayChooseSources()
{
    return CRSSNewsDataMgr::Instance().GetAuthorizedExch();
}

}

// ---- Content ------------------------------------------------------------------------------------------------------

void CNewsContentGroup::Exchange(CDataExchange* exchange)
{
    DDX_Control(exchange, Content, m_content);
    DDX_Control(exchange, Speed, m_speed);
}

void CNewsContentGroup::Show(CModeData& settings)
{
    auto& values = AsNews(settings).values;
    m_content.ResetContent();
    m_content.AddString(GetString(QuoteNewsText));
    if (MayChooseSources())
        m_content.AddString(GetString(ChosenNewsSettingText));
    // The second entry is there only if sources may be chosen. Without that right, settings with
    // ChosenNews show the first entry, and Write then stores the quote service.
    m_content.SetCurSel(values.ContentType == CNewsModeData::ChosenNews && MayChooseSources());
    m_speed.ResetContent();
    for (UINT speed = 0; speed < CNewsModeData::Slow; ++speed)
        m_speed.AddString(GetString(texts::FirstSpeed + speed));
    // Entry 0 is Fast and entry 2 is Slow, while other values show the middle one. Write goes the
    // opposite way by adding Fast to the index.
    m_speed.SetCurSel(values.Speed == CNewsModeData::Fast ? 0 : values.Speed == CNewsModeData::Slow ? 2 : 1);
    Check(TitlesType, values.Type == CNewsModeData::Titles);
    Check(TitlesAndTextType, values.Type == CNewsModeData::TitlesAndText);
    Check(TickerType, values.Type == CNewsModeData::Ticker);
    Check(ShowTitle, values.ShowTitle);
    UpdateControls();
}

int CNewsContentGroup::GetType() const
{
    return IsChecked(TitlesType)       ? CNewsModeData::Titles
        : IsChecked(TitlesAndTextType) ? CNewsModeData::TitlesAndText
        : IsChecked(TickerType)        ? CNewsModeData::Ticker
                                       : 0;
}

// ContentType goes first, because dropping the filters depends on it. std::exchange returns the
// old type, so ShowDetailWnd is set only if the type changes: going from Titles to TitlesAndText
// opens the text, while confirming TitlesAndText again leaves a closed one closed. If no type is
// checked, the old one stays.
void CNewsContentGroup::Write(CModeData& settings)
{
    auto& values = AsNews(settings).values;
    values.ContentType = IsOwnChoice() ? CNewsModeData::ChosenNews : CNewsModeData::QuoteServiceNews;
    DropFiltersOfOwnChoice(values);
    // A text that was closed in its pane stays closed.
    if (int type = GetType(); type && std::exchange(values.Type, type) != type)
        values.ShowDetailWnd = type == CNewsModeData::TitlesAndText;
    values.Speed = m_speed.GetCurSel() + CNewsModeData::Fast;
    values.ShowTitle = IsChecked(ShowTitle);
}

// The ticker is offered for the quote service only, and its speed only while the ticker is chosen.
void CNewsContentGroup::UpdateControls()
{
    m_page.GetDlgItem(ChooseSources)->ShowWindow(IsOwnChoice() ? SW_SHOW : SW_HIDE);
    Enable(TickerType, !IsOwnChoice());
    Enable(Speed, !IsOwnChoice() && IsChecked(TickerType));
}

void CNewsContentGroup::OnContentChosen()
{
    // The other page asks the settings.
    if (auto* settings = m_page.GetSettings())
        AsNews(*settings).values.ContentType = IsOwnChoice();
    // The ticker is about to be disabled, and a disabled button that stays checked would still be
    // written as the type.
    if (IsOwnChoice() && IsChecked(TickerType)) {
        Check(TickerType, false);
        Check(TitlesType, true);
    }
    UpdateControls();
    // Without a manager the user counts as having no sources. He is told so, and the choice of
    // sources opens if the page has been initialized.
    auto* news = GetRssNewsMgr();
    if (!IsOwnChoice() || (news && !news->GetProviderIDs().IsEmpty()))
        return;
    ShowMessageBoxById(&m_page, NothingChosenText);
    if (m_page.IsInitialized())
        ChooseNewsSources(&m_page);
}

void CNewsContentGroup::OnControl(int id, int notification)
{
    if (id == Content && notification == CBN_SELENDOK)
        OnContentChosen();
    else if (id == ChooseSources && notification == BN_CLICKED)
        ChooseNewsSources(&m_page);
    else if (notification == BN_CLICKED && (id == TitlesType || id == TitlesAndTextType || id == TickerType))
        UpdateControls();
}

// ---- Filters ------------------------------------------------------------------------------------------------------

LRESULT CNewsFilterGroup::CFilterTree::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The tree handles the input first, so that onTicked finds the new ticks. Those that Fill or
    // Clear set don't come this way, which is why ShowFilters sets the boxes itself.
    auto result = CNewsTree::WindowProc(message, wParam, lParam);
    if (onTicked && (message == WM_LBUTTONDOWN || (message == WM_KEYDOWN && wParam == VK_SPACE)))
        onTicked();
    return result;
}

CListID CNewsFilterGroup::CWatchListGroup::GetList()
{
    // The controls are written into settings made for this call, just to learn which list they
    // stand for. The settings of the page stay as they are.
    CNewsModeData chosen;
    Write(chosen);
    return chosen.values.WatchListID;
}

void CNewsFilterGroup::CWatchListGroup::OnControl(int id, int notification)
{
    // Compares the list before and after, so that opening the choice and leaving it unchanged
    // doesn't switch the filter on. Changes during the setup of the page don't count either.
    auto before = GetList();
    CSymbolListGroup::OnControl(id, notification);
    if (m_page.IsInitialized() && GetList() != before)
        Check(FilterByList, true);
}

CNewsFilterGroup::CNewsFilterGroup(CModePropertyPage& page)
    : CControlGroup(page)
    , m_list(page, { .name = ListName, .choose = ChooseList, .edit = 0 })
{
    // The first tick in a tree switches its filter on, and taking away the last one switches it
    // off.
    m_providers.onTicked = [this] { Check(FilterByProvider, m_providers.HasTicks()); };
    m_categories.onTicked = [this] { Check(FilterByCategory, m_categories.HasTicks()); };
}

void CNewsFilterGroup::Exchange(CDataExchange* exchange)
{
    DDX_Control(exchange, Providers, m_providers);
    DDX_Control(exchange, Categories, m_categories);
}

void CNewsFilterGroup::Show(CModeData& settings)
{
    auto& values = AsNews(settings).values;
    // Filters set aside under earlier settings must not come back with these. FollowContent,
    // called last, sets the new ones aside again if they are for the user's own sources.
    m_setAside.reset();
    ShowFilters({ values.FilterProvider != 0, values.FilterCat != 0, values.arProvider, values.arCat });
    Check(FilterByList, values.FilterSymbol);
    FollowContent();
}

void CNewsFilterGroup::ShowFilters(const Filters& filters)
{
    CNewsCriteria known;
    // Without a hub both lists stay empty, and the trees then keep the ticked codes until entries
    // are known.
    if (GetSymbolHub())
        GetSymbolHub()->FillNewsCriteria(&known);
    std::vector<CNewsTree::Entry> providers, categories;
    for (auto& provider : known.providers)
        providers.push_back({ provider.code, {}, provider.name });
    for (auto& category : known.categories)
        categories.push_back({ category.code, category.parent, category.name });
    m_providers.Fill(providers, filters.providers);
    m_categories.Fill(categories, filters.categories);
    // A stored filter is shown as on only if something is ticked for it. If none of its codes is
    // among the entries, its box comes up unchecked.
    Check(FilterByProvider, filters.byProvider && m_providers.HasTicks());
    Check(FilterByCategory, filters.byCategory && m_categories.HasTicks());
}

CNewsFilterGroup::Filters CNewsFilterGroup::ReadFilters() const
{
    return { IsChecked(FilterByProvider), IsChecked(FilterByCategory), m_providers.GetTicked(),
        m_categories.GetTicked() };
}

// The filters come back with the news that they are for.
void CNewsFilterGroup::FollowContent()
{
    auto* settings = m_page.GetSettings();
    bool isOwnChoice = settings && AsNews(*settings).values.ContentType == CNewsModeData::ChosenNews;
    for (int id : { FilterByProvider, FilterByCategory, Providers, Categories })
        Enable(id, !isOwnChoice);
    // m_setAside has a value just while the user's own sources are shown, so if the two agree
    // there is nothing to change. This lets Show, CheckChoices and each opening of the page call
    // here freely.
    if (isOwnChoice == m_setAside.has_value())
        return;
    // The copy is taken before m_setAside is overwritten, and the trees are read before they are
    // filled anew. With one source ticked, changing to the user's own choice stores that tick and
    // clears the trees; changing back shows it again.
    auto shown = isOwnChoice ? Filters() : *m_setAside;
    m_setAside = isOwnChoice ? std::optional(ReadFilters()) : std::nullopt;
    ShowFilters(shown);
}

void CNewsFilterGroup::Write(CModeData& settings)
{
    auto& values = AsNews(settings).values;
    auto filters = ReadFilters();
    values.FilterSymbol = IsChecked(FilterByList);
    values.FilterProvider = filters.byProvider;
    values.FilterCat = filters.byCategory;
    values.arProvider = std::move(filters.providers);
    values.arCat = std::move(filters.categories);
    DropFiltersOfOwnChoice(values);
}

bool CNewsFilterGroup::CheckChoices()
{
    FollowContent(); // the other page may have been the last
    // A filter that is on needs at least one tick. Only the first gap is told, sources before
    // categories.
    UINT missing = IsChecked(FilterByProvider) && !m_providers.HasTicks() ? NoProviderText
        : IsChecked(FilterByCategory) && !m_categories.HasTicks()         ? NoCategoryText
                                                                          : 0;
    return !missing || Refuse(missing);
}

void CNewsFilterGroup::OnControl(int id, int notification)
{
    // Only unchecking a filter's box does something: it clears the tree, so that box and ticks
    // agree. A box that is checked waits for its ticks, and CheckChoices looks for them.
    if (notification != BN_CLICKED || IsChecked(id))
        return;
    if (id == FilterByProvider)
        m_providers.Clear();
    else if (id == FilterByCategory)
        m_categories.Clear();
}
