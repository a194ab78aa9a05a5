/*
 * Makes up company names from a running number, so the same number and industry give the same name
 * each time. NameCompany joins one entry from each syllable table, in characters and in Latin
 * letters, and adds the industry for the full names.
 */
#include "libs/market/demo/Universe.h"

namespace market {
namespace {

struct Syllable {
    const char* character;
    const char* sound;
};

constexpr Syllable FirstSyllable[] = { { "晟", "Sheng" }, { "沛", "Pei" }, { "霖", "Lin" }, { "嵐", "Lan" },
    { "岳", "Yue" }, { "澄", "Cheng" }, { "曜", "Yao" }, { "禾", "He" }, { "穎", "Ying" }, { "湛", "Zhan" },
    { "睿", "Rui" }, { "翊", "Yi" }, { "璟", "Jing" }, { "煦", "Xu" }, { "泓", "Hong" }, { "朔", "Shuo" },
    { "瀚", "Han" }, { "鉅", "Ju" }, { "昊", "Hao" }, { "芮", "Rey" }, { "崴", "Wei" }, { "旭", "Shyu" },
    { "峻", "Jun" }, { "愷", "Kai" }, { "皓", "Hau" }, { "凌", "Ling" }, { "錡", "Qi" }, { "碩", "Shuoh" },
    { "勤", "Qin" }, { "騰", "Teng" }, { "韋", "Wai" }, { "頌", "Song" }, { "蔚", "Yu" }, { "楷", "Kae" },
    { "柏", "Bo" }, { "森", "Sen" }, { "謙", "Qian" }, { "勳", "Xun" }, { "逸", "Yih" }, { "鑫", "Xin" } };

constexpr Syllable SecondSyllable[] = { { "達", "da" }, { "盛", "sheng" }, { "基", "ji" }, { "益", "yi" },
    { "昌", "chang" }, { "興", "xing" }, { "隆", "long" }, { "宏", "hong" }, { "裕", "yu" }, { "泰", "tai" },
    { "寶", "bao" }, { "聯", "lian" }, { "通", "tong" }, { "豐", "feng" }, { "信", "xin" }, { "邦", "bang" },
    { "元", "yuan" }, { "合", "he" }, { "揚", "yang" }, { "凱", "kai" }, { "新", "hsin" }, { "程", "cheng" },
    { "華", "hua" }, { "安", "an" }, { "成", "chen" }, { "立", "li" }, { "強", "qiang" }, { "原", "yuen" },
    { "昇", "shen" }, { "琳", "lin" }, { "毅", "yih" } };

}

CompanyName NameCompany(int n, const Industry& industry)
{
    constexpr int firsts = int(std::size(FirstSyllable)), seconds = int(std::size(SecondSyllable));
    constexpr const char* tails[] = { "", "科", "材", "工", "生" }; // once all pairs are taken
    int pair = n % (firsts * seconds), round = n / (firsts * seconds);
    // With 40 first and 31 second syllables, all 1240 pairs come up once before any repeats,
    // because 7 and 40 share no divisor. For n = 41 the positions are 287 % 40 = 7 and (1 + 11) %
    // 31 = 12, which gives 禾通, "Hetong". Changing the size of a table can break this.
    auto& first = FirstSyllable[pair * 7 % firsts];
    auto& second = SecondSyllable[(pair / firsts + pair % firsts * 11) % seconds];
    std::string name = std::string(first.character) + second.character + tails[round % std::size(tails)];
    std::string english = std::string(first.sound) + second.sound;
    // Marks numbers 28, 57, 86 and so on, in the short name only.
    if (n % 29 == 28 && n < 1650)
        name += "-KY";
    return { name,
        std::string(first.character) + second.character + tails[round % std::size(tails)] + industry.name
            + "股份有限公司",
        english, english + " " + industry.english + " Co., Ltd." };
}

}
