/*
 * Divides industries into named parts and assigns companies to them by a hash of the company
 * number. No list of members is kept: membership is computed again on each question, so a company
 * stays in its part as long as its number and the count of parts do not change.
 */
#include "libs/market/demo/SubIndustries.h"

#include "libs/market/Exchanges.h"
#include "libs/market/Random.h"
#include "libs/market/SymbolTypes.h"

#include <array>

namespace market {
namespace {

// The row is the number of the industry; rows 0 and 23 are empty, and their null first name marks
// them as undivided.
constexpr std::array<std::array<const char*, 3>, 33> Names { {
    {},
    { "水泥製造", "預拌混凝土", "水泥製品" },
    { "食品加工", "飼料油脂", "飲料" },
    { "塑膠原料", "塑膠製品", "石化" },
    { "紡紗", "織布染整", "成衣" },
    { "工具機", "自動化", "零件" },
    { "電線電纜", "重電", "電器" },
    { "特用化學", "化肥", "塗料" },
    { "玻璃", "陶瓷", "衛浴" },
    { "紙漿", "工業用紙", "家庭用紙" },
    { "煉鋼", "鋼材加工", "不鏽鋼" },
    { "輪胎", "合成橡膠", "橡膠製品" },
    { "整車", "汽車零件", "電動車" },
    { "封裝測試", "晶片設計", "晶圓製造" },
    { "伺服器", "筆記型電腦", "工業電腦" },
    { "面板", "光學鏡頭", "發光元件" },
    { "網通設備", "手機", "衛星通訊" },
    { "被動元件", "電路板", "連接器" },
    { "半導體通路", "資訊通路", "消費電子通路" },
    { "系統整合", "軟體", "資料中心" },
    { "電源", "電子材料", "組裝代工" },
    { "住宅", "商用不動產", "營造" },
    { "貨櫃", "散裝", "航空" },
    {},
    { "飯店", "餐飲", "旅行" },
    { "百貨", "量販", "貿易" },
    { "天然氣", "油品", "發電" },
    { "新藥", "醫療器材", "學名藥" },
    { "銀行", "壽險", "證券" },
    { "太陽能", "風電", "環保工程" },
    { "雲端服務", "電子商務", "遊戲" },
    { "傢俱", "家電", "運動用品" },
    { "文創", "資源", "其他製造" },
} };

}

std::span<const char* const> SubIndustriesOf(int industry)
{
    auto isDivided = industry > 0 && industry < std::ssize(Names) && Names[size_t(industry)][0];
    return isDivided ? std::span<const char* const>(Names[size_t(industry)]) : std::span<const char* const>();
}

int SubIndustryOf(const Symbol& company)
{
    auto parts = SubIndustriesOf(company.sector).size();
    // An undivided industry has no parts, and the check avoids a division by zero.
    return parts ? int(Hash(company.number, 37) % parts) : 0;
}

bool IsSubIndustry(const Symbol& symbol)
{
    return symbol.exchange == ExchangeTaiwan && symbol.type == TypeSubIndustryIndex;
}

bool IsInSubIndustry(const Symbol& company, const Symbol& index)
{
    constexpr size_t LetterPlace = 5;
    // In "TSE13B.TW" the character at place 5 is B, which stands for part 1. Sector and board must
    // match as well.
    return company.sector == index.sector && company.board == index.board
        && SubIndustryOf(company) == index.id[LetterPlace] - 'A';
}

}
