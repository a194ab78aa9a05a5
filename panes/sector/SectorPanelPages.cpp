/*
 * Holds the fixed column lists of the panel pages, finds one by its page number and decides which
 * columns give way in a narrow panel. A page is a span over a static array, so it stays valid for
 * as long as the program runs and can be recognized by its address.
 */
#include "panes/sector/SectorPanelPages.h"

#include "libs/market/Fields.h"
#include "libs/text/Texts.h"
#include "ui/grid/ColumnRoom.h"

using enum market::Field;

namespace {

// The titles count up from the first: AskVolumeTitle is 62693. One inserted in between would shift
// all after it, up to ShareTitle, which sets its own number.
enum Titles : UINT {
    NameTitle = 62679,
    ChangeTitle,
    RatioTitle,
    AmplitudeTitle,
    WeekTitle,
    MonthTitle,
    QuarterTitle,
    BidTitle,
    AskTitle,
    PriceTitle,
    LastVolumeTitle,
    VolumeTitle,
    YesterdayTitle,
    BidVolumeTitle,
    AskVolumeTitle,
    ShareTitle = 40308,
    DifferenceTitle = 40310,
};

constexpr int WeekChange = FieldFirstExtraRatio, MonthChange = WeekChange + 1, QuarterChange = WeekChange + 2;

// The order in these lists is also a ranking: columns at the end are given up first, the first two
// stay.
constexpr SectorPanelColumn Periods[] = { { FieldName, NameTitle }, { FieldChangeRatio, RatioTitle },
    { WeekChange, WeekTitle }, { MonthChange, MonthTitle } };
constexpr SectorPanelColumn Prices[] = { { FieldName, NameTitle }, { FieldBid, BidTitle }, { FieldAsk, AskTitle },
    { FieldPrice, PriceTitle }, { FieldChange, ChangeTitle }, { FieldChangeRatio, RatioTitle },
    { FieldVolume, VolumeTitle }, { FieldPreviousVolume, YesterdayTitle } };
constexpr SectorPanelColumn Orders[] = { { FieldName, NameTitle }, { FieldBid, BidTitle }, { FieldAsk, AskTitle },
    { FieldPrice, PriceTitle }, { FieldBestBidVolume, BidVolumeTitle }, { FieldBestAskVolume, AskVolumeTitle },
    { FieldLastVolume, LastVolumeTitle }, { FieldVolume, VolumeTitle } };
constexpr SectorPanelColumn Changes[]
    = { { FieldName, NameTitle }, { FieldChangeRatio, RatioTitle }, { FieldAmplitude, AmplitudeTitle },
          { WeekChange, WeekTitle }, { MonthChange, MonthTitle }, { QuarterChange, QuarterTitle } };
constexpr SectorPanelColumn MoneyFlow[] = { { FieldName, NameTitle }, { FieldValue, texts::Turnover },
    { FieldTurnoverShare, ShareTitle }, { ShareDifferenceColumn, DifferenceTitle } };

// The index is the page number.
constexpr SectorPanelPage ConstituentPages[] = { Periods, Prices, Orders, Changes };
constexpr SectorPanelPage FundFlowPages[] = { Periods, MoneyFlow };

SectorPanelPage GetPage(std::span<const SectorPanelPage> pages, int page)
{
    return page >= 0 && page < std::ssize(pages) ? pages[page] : SectorPanelPage();
}

}

SectorPanelPage GetConstituentPage(int page)
{
    return GetPage(ConstituentPages, page);
}

SectorPanelPage GetFundFlowPage(int page)
{
    return GetPage(FundFlowPages, page);
}

bool ShowsShares(SectorPanelPage page)
{
    // Compares addresses, not columns, so a copy of the list wouldn't count. The empty page has a
    // null address and gives false.
    return page.data() == MoneyFlow;
}

std::vector<int> FitPanelColumns(std::vector<int> needs, int room)
{
    constexpr int LeastColumns = 2;
    std::vector<int> givenUp;
    // Lists the columns from the last to the third: five columns give 4, 3, 2. With two or fewer
    // the list is empty.
    for (auto column = static_cast<int>(needs.size()) - 1; column >= LeastColumns; --column)
        givenUp.push_back(column);
    return ShareColumnRoom(std::move(needs), givenUp, room);
}
