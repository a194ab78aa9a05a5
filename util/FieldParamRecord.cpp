#include "util/FieldParamRecord.h"

#include "libs/files/AttrSet.h"

CString attr_text::Write(const std::vector<CFieldParamRecord>& records)
{
    CString text;
    for (auto& record : records) {
        if (record.params.empty())
            continue;
        if (!text.IsEmpty())
            text += ";";
        text.AppendFormat("%d,%d,%d", record.market, record.kind, record.enabled);
        for (int value : record.params)
            text.AppendFormat(",%d", value);
    }
    return text;
}

bool attr_text::Read(const CString& text, std::vector<CFieldParamRecord>& records)
{
    constexpr std::size_t HeadCount = 3;
    std::vector<CFieldParamRecord> read;
    for (int start = 0; start >= 0;) {
        auto entry = text.Tokenize(";", start);
        if (entry.IsEmpty())
            break;
        std::vector<int> numbers;
        if (!Read(entry, numbers) || numbers.size() < HeadCount)
            return false;
        read.push_back({ numbers[0], numbers[1], numbers[2], { numbers.begin() + HeadCount, numbers.end() } });
    }
    records = std::move(read);
    return true;
}
