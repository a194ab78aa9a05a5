#pragma once

#include "pages/settings/AddressedSettings.h"
#include "pages/settings/ModeData.h"

class CNewsCriteria;

// The settings of a news pane, under the names by which pages store them.
class CNewsModeData : public CModeData, public IAddressedSettings {
public:
    DECLARE_DYNCREATE(CNewsModeData)

    enum ContentTypes { QuoteServiceNews = 0, ChosenNews = 1 }; // of the user's own choice of sources
    enum Types { Titles = 1, TitlesAndText = 2, Ticker = 3, TextAlone = 4 };
    enum Speeds { Fast = 1, Medium = 2, Slow = 3 };

    struct Values {
        int Type = Titles;
        int ContentType = QuoteServiceNews;
        int Speed = Medium;
        int TopSize = 1, DownSize = 1; // heights of the two parts, or their proportion
        int ShowTitle = 1;
        int ShowDetailWnd = 0;
        CListID WatchListID;
        int FilterSymbol = 0, FilterProvider = 0, FilterCat = 0;
        std::vector<CString> arProvider, arCat;

        bool operator==(const Values&) const = default;
    };

    CNewsModeData() { m_mode = ModeNews; }

    void Normalize() override;
    void CopyFrom(const CModeData& sameClass) override { *this = dynamic_cast<const CNewsModeData&>(sameClass); }
    void ResetFont() override;
    int Load(IAttrSet* set, int version) override;
    int Save(IAttrSet* set, int version) override;
    void ApplyParam(const CString& text, BOOL honourLock) override; // a source, a stock, or "ALL"
    bool IsForShownTab(const CString& parameter) const override; // sources; each tab has filters of its own
    void SwapAddressed() override;
    CListID* GetListID(BOOL refresh) override;
    void SetListID(const CListID& id) override { values.WatchListID = id; }
    BOOL HasListID() const override { return TRUE; }
    BOOL CanChooseList(UINT) const override { return values.FilterSymbol; }

    void SetProvider(const CString& code);
    // Adds what the user chose to what the hub has filled in. Providers that are all unknown don't filter.
    void Select(CNewsCriteria& criteria) const;
    bool ShowsText() const;
    bool HasSameFilter(const CNewsModeData& other) const;

    Values values;

private:
    using Filter = std::tuple<int, int, int, int, std::vector<CString>, std::vector<CString>, CListID>;
    struct Replaced {
        Filter own, given;
    };
    static auto TieFilter(auto& values)
    {
        return std::tie(values.ContentType, values.FilterSymbol, values.FilterProvider, values.FilterCat,
            values.arProvider, values.arCat, values.WatchListID);
    }
    void SetFilter(const CString& code);
    template <class Visitor> static void ForEachRequired(Visitor visit);

    std::optional<Replaced> m_replaced; // by an address
};
