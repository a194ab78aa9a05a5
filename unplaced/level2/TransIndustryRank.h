#pragma once

#include "unplaced/level2/RankBase.h"

// The industries by what they have traded. A click on one opens its leading stocks below it.
class CTransIndustryRank : public CRankBase {
public:
    DECLARE_DYNCREATE(CTransIndustryRank)
    CTransIndustryRank();

protected:
    enum List { Industries, Stocks };

    RankStack MakeStack(int list) const override;
    Record FindRecord(int list, int row) const override;
    int GetRowColor(const RankLine& line) const override;
    int GetNameIndent(int list) const override;
    void DrawMarker(CDC* dc, const RankLine& line, const CRect& cell) override;
    void OnRowClick(const RankLine& line, bool isDouble) override;
    void OnRankingChosen() override { m_open = {}; }
    void Arrange(CStockKey& key) override;
    void DrawContent(CDC* dc, CStockKey& key) override;

private:
    struct Block {
        int industry = -1;
        CString code;
        int firstStock = 0, stockCount = 0; // of the records
    };

    int GetIndustryCount() const;
    void FollowOpenIndustry(); // to its new place
    void ShowBlock();

    Block m_open;
};
