/*
 * Builds the settings sheet of a quote pane from three dialog pages, each binding control groups
 * to the ids of its own dialog. The groups do the reading and writing; the sheet adds the pages
 * and strips pane-specific state from a template.
 */
#include "panes/quote/settings/ModePS_Quote.h"

namespace {

constexpr UINT GeneralDialog = 306, CategoriesDialog = 307, SignalsDialog = 308;
constexpr const char* SheetName = "29F9FFB3-CEEA-47b3-8B4F-E1BC7A5F57EE";

}

CModePP_Quote_1::CModePP_Quote_1()
    : CModePropertyPage(GeneralDialog, ModeQuote)
    , m_list(*this, { .list = { .name = 1121, .choose = 1101, .edit = 1104 }, .lockSymbol = 1198, .lockGroup = 1205 })
    , m_table(*this, { .header = 1200, .upDownSigns = 1201, .priceSigns = 1203, .hideCursor = 1204, .subTitles = 1206 })
    , m_look(*this, { .size = 1278, .textFace = 1276, .digitFace = 1279 })
{
}

CModePP_Quote_2::CModePP_Quote_2()
    : CModePropertyPage(CategoriesDialog, ModeQuote)
{
}

CModePP_Quote_3::CModePP_Quote_3()
    : CModePropertyPage(SignalsDialog, ModeQuote)
{
}

CModePS_Quote::CModePS_Quote(CWnd* parent)
    : CModePropertySheet(SheetName, parent, ModeQuote)
{
    AddPage(&m_general);
    AddPage(&m_categories);
    AddPage(&m_signals);
}

// Throws std::bad_cast unless the defaults are those of a quote pane.
void CModePS_Quote::TidyTemplate(CModeData& defaults)
{
    auto& quote = dynamic_cast<CQuoteModeData&>(defaults);
    quote.GetColumnWidths().clear();
    quote.SetFirstCol(0);
}
