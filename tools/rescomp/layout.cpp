/*
 * Turns a tree of layout nodes into rectangles for the controls of a dialog, in two passes. The
 * first goes from the leaves up and stores in each node the size it needs, the second goes from
 * the root down and hands each node a place, which ends as the rectangle of a control. The second
 * relies on the sizes and fill flags of the first, so the order is fixed. Nodes refer to controls
 * by their index in the dialog, and text widths are estimated from character classes, without any
 * font.
 */
#include "tools/rescomp/layout.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr int Margin = 7;
constexpr int ColumnGap = 5;
constexpr int TightGap = 2;
constexpr int ButtonsGap = 8;
constexpr int RowGap = 6;
constexpr int LabelGap = 4;
constexpr int Indent = 12;
constexpr int GroupTop = 13;
constexpr int GroupSide = 7;
constexpr int TextHeight = 8;
constexpr int SingleLine = 16; // controls up to this height are centred in their row
constexpr int SpinnerWidth = 11;

// Takes one UTF-8 character off the front of `text`, which must not be empty. The bytes E4 B8 AD
// give 4, then 0x138, then 0x4E2D.
uint32_t NextCharacter(std::string_view& text)
{
    const auto lead = static_cast<unsigned char>(text[0]);
    const size_t length = lead < 0x80 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    // The shift leaves just the payload bits of the lead byte: 0x1F for two bytes, 0x0F for three,
    // 0x07 for four.
    uint32_t code = length == 1 ? lead : lead & (0x7F >> length);
    for (size_t i = 1; i < length && i < text.size(); ++i)
        code = code << 6 | (text[i] & 0x3F);
    // A sequence cut off by the end of the text takes what is left, so the caller's loop still
    // comes to an end.
    text.remove_prefix(std::min(length, text.size()));
    return code;
}

// A Chinese character is as wide as the text is high, most Latin ones half as wide.
int CharacterWidth(uint32_t code)
{
    // Widths come out as 8 for these three, 6 for other capitals, 4 for the rest below 0x1100 and
    // 8 from there on.
    if (code == '%' || code == 'M' || code == 'W')
        return TextHeight;
    if (code >= 'A' && code <= 'Z')
        return TextHeight * 3 / 4;
    return code < 0x1100 ? TextHeight / 2 : TextHeight;
}

class Arranger {
public:
    explicit Arranger(DialogTemplate& dialog)
        : m_dialog(dialog)
    {
    }

    // Safe to repeat on the same node: needed sizes are computed afresh and the flags are only
    // ever set. AlignLabels depends on this.
    void Measure(LayoutNode& node)
    {
        for (auto& child : node.children)
            Measure(child);
        switch (node.kind) {
        case LayoutKind::Control:
            MeasureControl(node);
            break;
        case LayoutKind::Row:
        case LayoutKind::Buttons:
            node.neededWidth = Sum(node.children, &LayoutNode::neededWidth, RowGap);
            node.neededHeight = Largest(node.children, &LayoutNode::neededHeight);
            break;
        case LayoutKind::Stack:
            node.neededWidth = Largest(node.children, &LayoutNode::neededWidth);
            node.neededHeight = Largest(node.children, &LayoutNode::neededHeight);
            break;
        case LayoutKind::Grid: {
            node.neededWidth = (Largest(node.children, &LayoutNode::neededWidth) + RowGap) * node.gridColumns - RowGap;
            // Rounds up, so 5 children in 2 columns take 3 rows. `gridColumns` must not be 0.
            const int rows = (static_cast<int>(node.children.size()) + node.gridColumns - 1) / node.gridColumns;
            node.neededHeight = (Largest(node.children, &LayoutNode::neededHeight) + ColumnGap) * rows - ColumnGap;
            break;
        }
        case LayoutKind::Column:
        case LayoutKind::Group:
            // Has to come before the sums, since it changes the needed widths of the children.
            AlignLabels(node);
            node.neededWidth = Largest(node.children, &LayoutNode::neededWidth);
            node.neededHeight = Sum(node.children, &LayoutNode::neededHeight, GapOf(node));
            break;
        }
        if (node.kind == LayoutKind::Group) {
            // The frame must also hold its own title, which can be wider than the content.
            node.neededWidth = std::max(node.neededWidth + 2 * GroupSide, MeasureText(Control(node.control).text) + 16);
            node.neededHeight += GroupTop + GroupSide;
        }
        if (node.isIndented)
            node.neededWidth += Indent;
        // In a container `width` and `height` are lower limits, in a control its actual size. The
        // fill flags travel upwards, so that spare room given to an ancestor reaches the control
        // that wants it.
        if (node.kind != LayoutKind::Control) {
            node.fillsWidth |= node.kind == LayoutKind::Group || Any(node.children, &LayoutNode::fillsWidth);
            node.fillsHeight |= Any(node.children, &LayoutNode::fillsHeight);
            node.neededWidth = std::max(node.neededWidth, node.width);
            node.neededHeight = std::max(node.neededHeight, node.height);
        }
    }

    // Expects a measured node. `place` still includes the indentation, which Measure added to the
    // needed width.
    void Arrange(LayoutNode& node, TemplateRect place)
    {
        if (node.isIndented) {
            place.x += Indent;
            place.width -= Indent;
        }
        switch (node.kind) {
        case LayoutKind::Control:
            return PlaceControl(node, place);
        case LayoutKind::Row:
            return ArrangeRow(node, place);
        case LayoutKind::Buttons:
            // Moves the row so that its right end meets the right end of the place.
            place.x += place.width - node.neededWidth;
            return ArrangeRow(node, place);
        case LayoutKind::Stack:
            // Children lie on top of each other, all from the same corner, each with its own
            // height.
            for (auto& child : node.children)
                Arrange(child, { place.x, place.y, place.width, child.neededHeight });
            return;
        case LayoutKind::Grid:
            return ArrangeGrid(node, place);
        case LayoutKind::Group:
            Control(node.control).rect = place;
            place = { place.x + GroupSide, place.y + GroupTop, place.width - 2 * GroupSide,
                place.height - GroupTop - GroupSide };
            return ArrangeColumn(node, place);
        case LayoutKind::Column:
            return ArrangeColumn(node, place);
        }
    }

private:
    ControlTemplate& Control(int index) { return m_dialog.controls[index]; }

    static int GapOf(const LayoutNode& column) { return column.isTight ? TightGap : ColumnGap; }

    static int Largest(const std::vector<LayoutNode>& nodes, int LayoutNode::* length)
    {
        return std::accumulate(nodes.begin(), nodes.end(), 0,
            [length](int largest, const LayoutNode& node) { return std::max(largest, node.*length); });
    }

    // Starting at minus one gap leaves n - 1 gaps for n nodes: 30 and 40 with gap 6 give -6 + 36 +
    // 46 = 76. No nodes give 0, not a negative length.
    static int Sum(const std::vector<LayoutNode>& nodes, int LayoutNode::* length, int gap)
    {
        return std::accumulate(nodes.begin(), nodes.end(), nodes.empty() ? 0 : -gap,
            [length, gap](int sum, const LayoutNode& node) { return sum + node.*length + gap; });
    }

    static bool Any(const std::vector<LayoutNode>& nodes, bool LayoutNode::* flag)
    {
        return std::ranges::any_of(nodes, [flag](const LayoutNode& node) { return node.*flag; });
    }

    void MeasureControl(LayoutNode& node)
    {
        node.neededWidth = node.width;
        node.neededHeight = node.height;
        if (node.label >= 0) {
            // Keeps a larger width that AlignLabels has set, which is what lets the second
            // measuring take it up. "Name:" alone needs 22 + 2 = 24, so a field 50 wide needs 50 +
            // 24 + 4 = 78.
            node.labelWidth = std::max(node.labelWidth, MeasureText(Control(node.label).text) + 2);
            if (node.isLabelAbove) {
                node.neededWidth = std::max(node.neededWidth, node.labelWidth);
                node.neededHeight += TextHeight + LabelGap;
            } else {
                node.neededWidth += node.labelWidth + LabelGap;
            }
        }
        if (node.unit >= 0)
            node.neededWidth += LabelGap + MeasureText(Control(node.unit).text) + 2;
    }

    // The control whose label leads a line: a labelled field, or a static in front of a row.
    LayoutNode* FindLead(LayoutNode& node)
    {
        // An indented line starts further right, so a common label width would not line up its
        // field.
        if (node.isIndented)
            return nullptr;
        if (node.kind == LayoutKind::Row && !node.children.empty()) {
            LayoutNode& first = node.children.front();
            // A static counts as a label only if something follows it and it does not stretch; one
            // higher than a single line leads nothing.
            const bool isText = first.kind == LayoutKind::Control && first.label < 0 && !first.fillsWidth
                && Control(first.control).windowClass == "STATIC" && node.children.size() > 1;
            return isText && first.height <= SingleLine ? &first : FindLead(first);
        }
        return node.kind == LayoutKind::Control && node.label >= 0 && !node.isLabelAbove ? &node : nullptr;
    }

    // Gives the leading labels of a column one width, so that the fields behind them start at the
    // same x. The first loop finds the widest, the second applies it.
    void AlignLabels(LayoutNode& column)
    {
        int widest = 0;
        for (auto& child : column.children) {
            auto lead = FindLead(child);
            // A static is followed by RowGap, a label by LabelGap, so its width is converted to
            // compare the two. A static of 30 counts as 32, and the field behind either then
            // starts at 36.
            if (lead && lead->label < 0 && lead->labelWidth == 0)
                lead->labelWidth = lead->width + RowGap - LabelGap;
            if (lead)
                widest = std::max(widest, lead->labelWidth);
        }
        for (auto& child : column.children) {
            auto lead = FindLead(child);
            if (!lead)
                continue;
            if (lead->label >= 0)
                lead->labelWidth = widest;
            else
                lead->width = widest + LabelGap - RowGap;
            // The child was measured with its old label width, and the column is about to read its
            // needed size.
            Measure(child);
        }
    }

    // Shares spare width among the children that fill; if the place is too narrow, they keep their
    // needed widths and run past its end.
    void ArrangeRow(LayoutNode& row, TemplateRect place)
    {
        const auto fillers = std::ranges::count(row.children, true, &LayoutNode::fillsWidth);
        int spare = std::max(0, place.width - Sum(row.children, &LayoutNode::neededWidth, RowGap));
        auto left = static_cast<int>(fillers);
        const bool isLow = place.height <= SingleLine;
        for (auto& child : row.children) {
            // Dividing by the fillers still to come uses up the remainder: 10 over three gives 3,
            // 3 and 4.
            const int extra = child.fillsWidth && left > 0 ? spare / left : 0;
            if (child.fillsWidth && left > 0) {
                spare -= extra;
                --left;
            }
            const int width = child.neededWidth + extra;
            const bool isStretched = child.kind != LayoutKind::Control || child.fillsHeight;
            const int height = isStretched ? place.height : child.neededHeight;
            // Only low rows are centred; in higher ones a control stays at the top. A static of 8
            // in a row of 14 moves down by (6 + 1) / 2 = 3.
            const int y = isStretched || !isLow ? place.y : place.y + (place.height - height + 1) / 2;
            Arrange(child, { place.x, y, width, height });
            place.x += width + RowGap;
        }
    }

    void ArrangeColumn(LayoutNode& column, TemplateRect place)
    {
        const auto fillers = static_cast<int>(std::ranges::count(column.children, true, &LayoutNode::fillsHeight));
        const int spare = std::max(0, place.height - Sum(column.children, &LayoutNode::neededHeight, GapOf(column)));
        if (column.isCentred)
            place.y += spare / 2;
        for (auto& child : column.children) {
            // Unlike in a row, the remainder stays unused at the bottom: 11 over two gives 5 each.
            const int height = child.neededHeight + (child.fillsHeight && fillers > 0 ? spare / fillers : 0);
            // Buttons need the whole width, because Arrange moves them to its right end.
            const int width = child.fillsWidth || child.kind == LayoutKind::Buttons ? place.width : child.neededWidth;
            Arrange(child, { place.x, place.y, width, height });
            place.y += height + GapOf(column);
        }
    }

    void ArrangeGrid(LayoutNode& grid, TemplateRect place)
    {
        // Cells share one size. A width of 200 in 3 columns gives 206 / 3 - 6 = 62 each, with 2
        // left over at the right.
        const int width = grid.fillsWidth ? (place.width + RowGap) / grid.gridColumns - RowGap
                                          : Largest(grid.children, &LayoutNode::neededWidth);
        const int height = Largest(grid.children, &LayoutNode::neededHeight);
        int index = 0;
        for (auto& child : grid.children) {
            const int column = index % grid.gridColumns;
            const int row = index++ / grid.gridColumns;
            Arrange(
                child, { place.x + column * (width + RowGap), place.y + row * (height + ColumnGap), width, height });
        }
    }

    // Label and unit each take their part of `place` first; what remains is the control's, so
    // these steps cannot change order.
    void PlaceControl(LayoutNode& node, TemplateRect place)
    {
        if (node.label >= 0 && node.isLabelAbove) {
            Control(node.label).rect = { place.x, place.y, place.width, TextHeight };
            place.y += TextHeight + LabelGap;
            place.height -= TextHeight + LabelGap;
        } else if (node.label >= 0) {
            // Centres the label on the first 16 units at most, so beside a tall list it stands 4
            // below the top, not halfway down.
            const int y = place.y + std::max(0, (std::min(place.height, SingleLine) - TextHeight) / 2);
            Control(node.label).rect = { place.x, y, node.labelWidth, TextHeight };
            place.x += node.labelWidth + LabelGap;
            place.width -= node.labelWidth + LabelGap;
        }
        if (node.unit >= 0) {
            const int width = MeasureText(Control(node.unit).text) + 2;
            const int fieldWidth = node.fillsWidth ? place.width - width - LabelGap : node.width;
            Control(node.unit).rect
                = { place.x + fieldWidth + LabelGap, place.y + (place.height - TextHeight) / 2, width, TextHeight };
            place.width = fieldWidth;
        }
        // The place may be larger than the control, as in a grid cell; without the fill flag the
        // control keeps its own size.
        if (!node.fillsWidth)
            place.width = node.width;
        if (!node.fillsHeight)
            place.height = node.height;
        Control(node.control).rect = place;
        // Lies over the right end of the field, so it needs the field's final rectangle.
        if (node.spinner >= 0) {
            Control(node.spinner).rect = { place.x + place.width - SpinnerWidth, place.y, SpinnerWidth, place.height };
        }
    }

    // Must outlive the arranger, which changes nothing in it but rectangles.
    DialogTemplate& m_dialog;
};

}

int MeasureText(std::string_view text)
{
    int widest = 0;
    int width = 0;
    while (!text.empty()) {
        const uint32_t code = NextCharacter(text);
        // A mark before another character takes no room: "&Open" measures 18. In "A && B" the
        // first mark counts and the second is skipped, giving 24.
        if (code == '&' && !text.empty() && text[0] != '&')
            continue;
        width = code == '\n' ? 0 : width + CharacterWidth(code);
        widest = std::max(widest, width);
    }
    return widest;
}

// An empty text has one line, and a newline at the end adds another.
int CountLines(std::string_view text)
{
    return 1 + static_cast<int>(std::ranges::count(text, '\n'));
}

// `left` is where the content starts, in place of the left margin. If `root` ends with buttons,
// they are removed from it, so the tree cannot be arranged a second time.
LayoutSize ArrangeDialog(DialogTemplate& dialog, LayoutNode& root, LayoutSize size, int left)
{
    Arranger arranger(dialog);
    arranger.Measure(root);
    const bool endsWithButtons = !root.children.empty() && root.children.back().kind == LayoutKind::Buttons;
    if (size.width == 0)
        size.width = std::max(left + root.neededWidth + Margin, MeasureText(dialog.title) + 40);
    // An ordinary column has counted 5 before the buttons, but they are set off by 8. Content of
    // 60 and buttons of 14 need 79, so the dialog gets 79 + 14 + 3 = 96.
    if (size.height == 0)
        size.height = root.neededHeight + 2 * Margin + (endsWithButtons ? ButtonsGap - ColumnGap : 0);

    // Buttons at the end stand at the lower edge even when the dialog is higher than its content.
    TemplateRect place { left, Margin, size.width - left - Margin, size.height - 2 * Margin };
    if (endsWithButtons) {
        LayoutNode& buttons = root.children.back();
        arranger.Arrange(
            buttons, { place.x, place.y + place.height - buttons.neededHeight, place.width, buttons.neededHeight });
        // In that example 82 - 14 - 8 leaves exactly the 60 of the content. This must precede the
        // removal, which ends the life of `buttons`.
        place.height -= buttons.neededHeight + ButtonsGap;
        root.children.pop_back();
    }
    arranger.Arrange(root, place);
    return size;
}
