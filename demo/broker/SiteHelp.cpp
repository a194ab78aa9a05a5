/*
 * Serves a small manual from one table of topics. The same table yields the pages, the links at
 * their foot and the menu that each page hands to the terminal by script, so a new topic needs
 * only a new entry.
 */
#include "demo/broker/SiteHelp.h"

#include "demo/broker/SitePages.h"

namespace broker {

namespace {

struct Topic {
    std::string chapter, page, title, body;
};

// Topics of one chapter must stand next to each other, since the menu opens a new submenu whenever
// the chapter changes. The position also gives the menu code, counted from 1: "warrants" is the
// fifth and has code 5.
const Topic Topics[] = {
    { "入門", "index", "認識本程式",
        "<p>本程式提供即時報價、走勢圖、技術分析與下單。示範版的行情、帳戶與成交全為虛構。"
        "<p>視窗下方的頁籤是工作區，各自顯示一個頁面；頁面由數個欄框組成，同一同步群組的欄框會跟著選取的商品切換。" },
    { "入門", "panel", "易點靈側欄",
        "<p>按選單列的 ☰，選「檢視」→「易點靈」。<ul><li>商品：逐層展開組合或類股，點選商品即切換頁面的商品。"
        "<li>組合：點選後成為作用中欄框的商品清單。<li>指標：點選後放入技術分析圖所選的副圖。"
        "<li>最愛：開啟已存的連結。</ul><p>按右緣的箭頭可收合或展開側欄。" },
    { "看盤", "quotes", "報價與自選",
        "<p>直接鍵入代碼並按 "
        "Enter，即可查看該商品。<p>點選欄位標題可排序；在商品上按右鍵可加入自選商品組合或開啟相關頁面。" },
    { "看盤", "charts", "技術分析", "<p>在圖上按右鍵可更換資料頻率、主圖型態與指標，或開啟設定調整參數。" },
    { "看盤", "warrants", "權證搜尋",
        "<p>"
        "從「權證」選單開啟「權證搜尋」。在「自訂條件」選擇標的、類別與剩餘天數，符合的權證即列在右側；條件會隨頁面儲存"
        "。"
        "<p>「市場統計」列出各標的的權證檔數，「我的權證」列出自選組合中的權證。" },
    { "交易", "orders", "下單與回報",
        "<p>按選單列的 ☰，選「設定」→「交易登入...」，登入後畫面下方會出現下單列與回報列。"
        "<p>在報價上雙擊價格即帶入下單列；委託的狀態、成交與刪改都在回報列。" },
    { "交易", "terms", "交易用語",
        "<p><b>張</b>：台股的交易單位，一張是 1,000 股。<p><b>整股</b>：以張為單位的一般交易。"
        "<p><b>零股</b>：不足一張的股數，以股為單位買賣。盤中與盤後各有零股交易，在「盤別」選擇。"
        "<p><b>現股</b>：以自己的資金買進、賣出自己持有的股票。融資是借款買進，融券是借券賣出。"
        "<p><b>ROD</b>：當日有效，未成交的數量留到收盤。<b>IOC</b>：立即成交，其餘取消。<b>FOK</"
        "b>：全部立即成交，否則取消。" },
};

constexpr const char* Folder = "/zoltweb/help/";

// The program puts its site in front of the addresses, and the parameters of the menu into them.
std::string MakeMenu()
{
    std::string xml, chapter;
    for (int code = 0; auto& topic : Topics) {
        // The first chapter has no submenu before it to close; the last one is closed after the
        // loop.
        if (topic.chapter != chapter)
            xml += (chapter.empty() ? "" : "</PopupMenu>") + ("<PopupMenu Text=\"" + topic.chapter + "\">");
        chapter = topic.chapter;
        xml += "<MenuItem Text=\"" + topic.title + "\" Code=\"" + std::to_string(++code) + "\" Url=\"" + Folder
            + topic.page + ".html?from=[PAGE];WVHELP\"/>";
    }
    return "<Menu>" + xml + "</PopupMenu></Menu>";
}

std::string MakeLinks()
{
    std::string html = "<p>";
    for (auto& topic : Topics)
        html += "<a href=" + (Folder + topic.page) + ".html>" + topic.title + "</a>　";
    return html;
}

}

std::optional<HttpReply> AnswerHelp(const std::string& path)
{
    // Counts as MakeMenu does, so that SetMenuCode names the menu item of the page shown.
    for (int code = 0; auto& topic : Topics) {
        ++code;
        // The bare address "/help" leads to the first topic. The menu goes into a script text in
        // single quotes, so chapters, titles and page names must not contain an apostrophe.
        if (path == Folder + topic.page + ".html" || (path == "/help" && code == 1))
            return SitePage(topic.title, topic.body + "<hr>" + MakeLinks(),
                "terminal.SetMenuXml('" + MakeMenu() + "'); terminal.SetMenuParams('[PAGE]$" + topic.page
                    + "'); terminal.SetMenuCode('" + std::to_string(code) + "');");
    }
    return {};
}

}
