/*
 * Pairs resource numbers with built-in Traditional Chinese texts for buttons, prompts and column
 * heads. A constant holds just its number and a view of a literal, so it costs nothing at start;
 * the lookup waits until it is converted to a string view or a CString.
 */
#pragma once

#include "platform/text/string.h"

// A text of the layer's own dialogs: that of the resource library, or this one where there is none.
struct DialogText {
    UINT id;
    // A literal in the constants below, so the view stays valid as long as the program runs.
    std::string_view standard;

    operator std::string_view() const;
    // Goes through the view, so both conversions choose between resource and built-in text in the
    // same way.
    operator CString() const { return CString(static_cast<std::string_view>(*this)); }
};

namespace dialog_text {

constexpr DialogText Ok { 61450, "確定" };
constexpr DialogText Cancel { 61451, "取消" };
// The letter after & is the access key, as in Windows labels.
constexpr DialogText Yes { 61452, "是(&Y)" };
constexpr DialogText No { 61453, "否(&N)" };
constexpr DialogText Retry { 61454, "重試(&R)" };
constexpr DialogText Abort { 61455, "中止(&A)" };
constexpr DialogText Ignore { 61456, "略過(&I)" };
constexpr DialogText Apply { 61457, "套用(&A)" };
constexpr DialogText Help { 61458, "說明" };
constexpr DialogText Back { 61459, "< 上一步(&B)" };
constexpr DialogText Next { 61460, "下一步(&N) >" };
constexpr DialogText Finish { 61461, "完成" };
constexpr DialogText WholeNumber { 61462, "請輸入整數。" };
constexpr DialogText Number { 61463, "請輸入數字。" };
// The caller fills in %d; a resource string that replaces this one has to take the same argument.
constexpr DialogText Length { 61464, "請不要輸入超過 %d 個字元。" };
constexpr DialogText OpenFile { 61465, "開啟檔案" };
constexpr DialogText Folder { 61466, "資料夾:" };
constexpr DialogText Place { 61467, "位置:" };
constexpr DialogText Up { 61468, "上一層(&U)" };
constexpr DialogText FileName { 61469, "檔案名稱(&N):" };
constexpr DialogText FileType { 61470, "檔案類型(&T):" };
constexpr DialogText Open { 61471, "開啟(&O)" };
constexpr DialogText Save { 61472, "儲存(&S)" };
constexpr DialogText NameColumn { 61473, "名稱" };
constexpr DialogText SizeColumn { 61474, "大小" };
constexpr DialogText DateColumn { 61475, "修改日期" };
constexpr DialogText NoFolder { 61476, "找不到這個資料夾。" };
constexpr DialogText NoFile { 61477, "找不到檔案 %s。" };
constexpr DialogText Replace { 61478, "%s 已經存在。\n要取代它嗎?" };
constexpr DialogText Color { 61479, "色彩" };
constexpr DialogText BasicColors { 61480, "基本色彩" };
constexpr DialogText Red { 61481, "紅(&R):" };
constexpr DialogText Green { 61482, "綠(&G):" };
constexpr DialogText Blue { 61483, "藍(&U):" };
constexpr DialogText Undo { 61484, "復原(&U)" };
constexpr DialogText Cut { 61485, "剪下(&T)" };
constexpr DialogText Copy { 61486, "複製(&C)" };
constexpr DialogText Paste { 61487, "貼上(&P)" };
constexpr DialogText Delete { 61488, "刪除(&D)" };
constexpr DialogText SelectAll { 61489, "全選(&A)" };
constexpr DialogText SaveChanges { 61490, "是否儲存對 %s 的變更？" };
constexpr DialogText NewFolder { 61491, "新增資料夾(&F)" };
constexpr DialogText NewFolderTitle { 61492, "新增資料夾" };
constexpr DialogText FolderNotMade { 61493, "無法建立這個資料夾。" };
constexpr DialogText Home { 61494, "家目錄" };
constexpr DialogText Computer { 61495, "電腦" };
constexpr DialogText ListChanged { 61496, "清單剛才有變動，請重新點選。" };
// This number and the next lie outside the run from 61450 to 61496 above.
constexpr DialogText SaveFile { 61442, "另存新檔" };
// Numbered marks, lower bound first, let a translation change their order; printf-style formatting
// doesn't fill them.
constexpr DialogText Range { 61715, "請輸入 %1 到 %2 之間的數值。" };

}
