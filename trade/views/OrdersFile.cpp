#include "trade/views/OrdersFile.h"

#include "libs/files/ImportJudge.h"
#include "libs/program/Common.h"
#include "libs/web/QocUtil.h"
#include "platform/dlg/common.h"
#include "platform/file/path.h"
#include "platform/text/number.h"
#include "platform/toolkit/xml/PropExchange.h"

#include <algorithm>
#include <array>

namespace {

// Any other text than a number, which might be read as one.
bool HasWrongNumber(CXTPPropExchangeXMLNode& order)
{
    return std::ranges::any_of(std::array { "Vol", "Price" }, [&](auto* name) {
        CString text;
        PX_String(&order, name, text);
        return !text.IsEmpty() && !ReadNumber(text);
    });
}

}

CString AskForOrdersFile(CWnd& parent, const OrdersFileKind& kind, bool opens)
{
    auto folder = CQocUtil::GetModulePath() + "\\User\\" + kind.folder + "\\";
    if (!PathFileExists(folder) && !CreateFolder(folder))
        return {};
    CFileDialog dialog(opens, "xml", nullptr, OFN_HIDEREADONLY | (opens ? OFN_FILEMUSTEXIST : OFN_OVERWRITEPROMPT),
        "Orders Data(*.xml)|*.xml||", &parent);
    dialog.m_ofn.lpstrInitialDir = folder;
    return qoDoModal(&dialog) == IDOK ? dialog.GetPathName() : CString();
}

bool SaveOrdersFile(const CString& path, const OrdersFileKind& kind, const std::vector<COrder>& orders)
{
    CXTPPropExchangeXMLNode file(FALSE, nullptr, kind.root);
    file.SetCompactMode();
    file.SetEncoding(GetXmlEncoding());
    file.OnBeforeExchange();
    auto section = file.GetSection("Orders");
    for (auto order : orders) {
        if (order.GetOutcome() == OrderOutcome::Unclear)
            continue;
        auto node = section.AppendSection("Order");
        order.DoPropExchange(&node);
    }
    return file.SaveToFile(path);
}

std::optional<std::vector<COrder>> LoadOrdersFile(const CString& path, const OrdersFileKind& kind)
{
    CXTPPropExchangeXMLNode file(TRUE, nullptr, kind.root);
    XmlDocument document;
    if (!document.LoadFile(path) || !IsBounded(document) || !file.LoadFromFile(path) || !file.OnBeforeExchange())
        return {};
    std::vector<COrder> orders;
    for (auto& node : file.GetSection("Orders").GetSections("Order")) {
        COrder order;
        if (!HasWrongNumber(node))
            order.DoPropExchange(&node);
        if (order.GetOutcome() != OrderOutcome::Unclear)
            orders.push_back(order);
    }
    return orders;
}
