#pragma once

#include "news/model/NewsItem.h"

#include <set>

// Which news a window shows. The hub fills in providers and categories (CStockMgr::FillNewsCriteria), the window
// chooses among them.
class CNewsCriteria {
public:
    struct Provider : RwNewsProvider {
        bool isSelected = false;
    };
    struct Category : RwNewsCategory {
        bool isSelected = false;
    };

    // False when none of them is known.
    bool SelectProviders(const std::vector<CString>& codes);
    void SelectCategories(const std::vector<CString>& codes);
    // With the symbols that the quote service relates to them.
    void AddSymbols(const std::vector<CString>& ids);

    bool Accepts(const CNewsItem& item) const;
    bool IsInDateRange(const CNewsItem& item) const;

    std::vector<Provider> providers;
    std::vector<Category> categories;
    std::set<CString> symbols;
    CString firstDate, lastDate; // yyyymmdd; one that is empty limits nothing

    bool FilterProvider = false;
    bool FilterCat = false;
    bool FilterSymbol = false;
    bool FilterFlag = false;
    bool FilterDate = false;
};
