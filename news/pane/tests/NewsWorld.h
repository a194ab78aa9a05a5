/*
 * Sets up a demo-market page with a news pane for tests. The private base fills makeNewsCage
 * before PageWorld is built and clears it after PageWorld is gone, since bases are constructed in
 * the order they are listed and destroyed in reverse. A page with a news pane has to be up,
 * through Open for instance, before the accessors and the input helpers are used.
 */
#pragma once

#include "libs/quotes/RwObj.h"
#include "news/model/NewsCage.h"
#include "news/pane/NewsDetailWnd.h"
#include "news/pane/NewsModeData.h"
#include "news/pane/NewsPaneWnd.h"
#include "news/pane/NewsTitleWnd.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/testing/drawn.h"

// Has to exist before the services start.
struct RealNewsCage {
    using Maker = std::unique_ptr<INewsCage> (*)();
    explicit RealNewsCage(Maker maker) { makeNewsCage = maker; }
    ~RealNewsCage() { makeNewsCage = nullptr; }
};

// A page with a news pane on the demo market.
class NewsWorld : private RealNewsCage, public PageWorld {
public:
    explicit NewsWorld(Maker maker = [] { return std::unique_ptr<INewsCage>(std::make_unique<CNewsCage>()); })
        : RealNewsCage(maker)
    {
        RwConnect(RwRealTime);
        hub->ReloadNewsProviders();
    }

    static CString NewsTab(std::map<CString, CString> attributes, int syncID = -1)
    {
        // insert leaves keys that are there already, so what a test passes wins over these
        // defaults: a given Type of 3 stays 3.
        attributes.insert({ { "Init", "1" }, { "Type", "1" }, { "Speed", "2" }, { "TopSize", "1" }, { "DownSize", "1" },
            { "FilterSymbol", "0" }, { "FilterProvider", "0" }, { "FilterCat", "0" }, { "arProvider", "" },
            { "arCat", "" } });
        CString text;
        for (auto& [name, value] : attributes)
            text += name + "='" + value + "' ";
        return Tab(ModeNews, text, syncID);
    }
    CNewsPaneWnd& Open(std::map<CString, CString> attributes = {})
    {
        EXPECT_TRUE(Show({ { { NewsTab(std::move(attributes)) } } }));
        return News();
    }
    CNewsPaneWnd& News() { return *Pane<CNewsPaneWnd>(); }
    CNewsGrid& Grid() { return News().GetParts().GetTitles()->GetGrid(); }
    CNewsDetailWnd* Text() { return News().GetParts().GetText(); }
    void Press(UINT key)
    {
        // SendMessage returns after the key has been handled; Pump then deals with what that left
        // in the queue.
        News().GetParts().GetTitles()->SendMessage(WM_KEYDOWN, key);
        app.Pump();
    }
    void ClickRow(int row)
    {
        auto place = Grid().GetRowRect(row).CenterPoint();
        Grid().SendMessage(WM_LBUTTONDOWN, 0, MAKELPARAM(place.x, place.y));
        app.Pump();
    }
};
