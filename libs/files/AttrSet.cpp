/*
 * Wraps XML elements as attribute sets and turns values into attribute texts and back. Create
 * wraps a root element, and GetChildSet hands out sets for elements below it with the same write
 * permission. CAttrSetHelper takes the element from such a set and passes values through the Write
 * and Read overloads, so a type's two texts have to agree. Numbers and lists of numbers are read
 * through ReadNumber, which decides what counts as a number.
 */
#include "libs/files/AttrSet.h"

#include <charconv>

namespace {

class AttrSet final : public IAttrSet {
public:
    AttrSet(XmlNode node, bool isWritable)
        : m_node(std::move(node))
        , m_isWritable(isWritable)
    {
    }

    AttrSetPtr GetChildSet(const char* name) override { return Child(m_node.GetFirstChild(name), name); }

    AttrSetPtr GetChildSet(const char* name, const char* attribute, const char* value) override
    {
        for (auto& child : m_node.GetChildren(name)) {
            if (child.GetAttribute(attribute) == value)
                return Child(child, name);
        }
        // Reached when no child has this value. A writable set then gets a further element, even
        // beside others of that name; a read-only one gives null, and no attribute is set.
        auto made = Child({}, name);
        if (made)
            made->GetNode().SetAttribute(attribute, value);
        return made;
    }

    CString GetXml() const override { return m_node.GetXml(); }
    XmlNode GetNode() const override { return m_node; }

private:
    AttrSetPtr Child(XmlNode child, const char* name)
    {
        if (!child && m_isWritable)
            child = m_node.AddChild(name);
        return child ? std::make_unique<AttrSet>(child, m_isWritable) : nullptr;
    }

    XmlNode m_node;
    bool m_isWritable;
};

// Takes a text only when it is a number from end to end and fits the type. "12px", an empty text
// and 3000000000 for an int are refused, and value keeps what it had.
template <class Number> bool ReadNumber(std::string_view text, Number& value)
{
    // from_chars skips no spaces and takes no plus sign, so " +5 " has to become "5" first.
    while (!text.empty() && (text.front() == ' ' || text.front() == '+'))
        text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ')
        text.remove_suffix(1);
    Number parsed {};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), parsed);
    if (error != std::errc {} || end != text.data() + text.size())
        return false;
    value = parsed;
    return true;
}

// Splits at commas. One at the very end adds no piece, so "a,b," and "a,b" both give two, while
// "a,,b" gives three with an empty one in the middle. An empty text gives none.
std::vector<CString> Pieces(const CString& text)
{
    std::vector<CString> pieces;
    std::string_view rest = text;
    while (!rest.empty()) {
        // Without a further comma find returns npos, and the smaller size makes the whole rest the
        // last piece.
        auto end = std::min(rest.find(','), rest.size());
        pieces.emplace_back(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return pieces;
}

// Collects in items first, so that a bad piece, such as the empty one in "10,,30", leaves value as
// it was. An empty text succeeds with an empty list.
template <class Item> bool ReadList(const CString& text, std::vector<Item>& value)
{
    std::vector<Item> items;
    for (auto& piece : Pieces(text)) {
        if (!ReadNumber(std::string_view(piece), items.emplace_back()))
            return false;
    }
    value = std::move(items);
    return true;
}

template <class List> CString Joined(const List& list, const char* format)
{
    CString text;
    for (auto& item : list) {
        if (!text.IsEmpty())
            text += ',';
        text.AppendFormat(format, item);
    }
    return text;
}

template <class Array, class List> void Replace(Array& array, const List& list)
{
    array.RemoveAll();
    for (auto& item : list)
        array.Add(item);
}

// Without the count in front, when there is one.
std::vector<CString> ListPieces(const char* text)
{
    auto pieces = Pieces(text);
    int count = 0;
    // In "3,10,20,30" the first piece reads as 3 and three pieces follow, so it is dropped. In
    // "10,20,30" it reads as 10 with two behind it and stays as an item.
    if (!pieces.empty() && ReadNumber(std::string_view(pieces.front()), count) && count == std::ssize(pieces) - 1)
        pieces.erase(pieces.begin());
    return pieces;
}

}

AttrSetPtr CXmlAttrSet::Create(const XmlNode& root, BOOL isWritable)
{
    return root ? std::make_unique<AttrSet>(root, isWritable != 0) : nullptr;
}

namespace attr_text {

CString Write(int value)
{
    return FormatText("%d", value);
}
CString Write(UINT value)
{
    return FormatText("%u", value);
}
CString Write(LONGLONG value)
{
    return FormatText("%lld", value);
}
CString Write(bool value)
{
    return value ? "1" : "0";
}

CString Write(double value)
{
    // The shortest form of a double has at most 24 characters, so 32 are enough. to_chars writes
    // no terminating zero, hence the explicit length below.
    char buffer[32];
    auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value);
    return { buffer, static_cast<int>(end - buffer) };
}

CString Write(const CString& value)
{
    return value;
}
CString Write(const RECT& value)
{
    return FormatText("%d,%d,%d,%d", value.left, value.top, value.right, value.bottom);
}
CString Write(const SIZE& value)
{
    return FormatText("%d,%d", value.cx, value.cy);
}
CString Write(const POINT& value)
{
    return FormatText("%d,%d", value.x, value.y);
}
CString Write(const std::vector<int>& value)
{
    return Joined(value, "%d");
}
CString Write(const std::vector<UINT>& value)
{
    return Joined(value, "%u");
}
CString Write(const CUIntArray& value)
{
    return Joined(value, "%u");
}

// The comma after the last item keeps a list of one empty string apart from an empty list: ","
// reads back as one piece, an empty text as none.
CString Write(const std::vector<CString>& value)
{
    CString text;
    for (auto& item : value)
        text += item + ",";
    return text;
}

CString Write(const CStringArray& value)
{
    return Write(std::vector<CString>(value.begin(), value.end()));
}

bool Read(const CString& text, int& value)
{
    return ReadNumber(std::string_view(text), value);
}

bool Read(const CString& text, UINT& value)
{
    LONGLONG number = 0; // older files hold negative numbers
    if (!ReadNumber(std::string_view(text), number))
        return false;
    // The cast wraps, so a stored "-1" becomes 4294967295.
    value = static_cast<UINT>(number);
    return true;
}

bool Read(const CString& text, DWORD_PTR& value)
{
    return ReadNumber(std::string_view(text), value);
}
bool Read(const CString& text, LONGLONG& value)
{
    return ReadNumber(std::string_view(text), value);
}

bool Read(const CString& text, bool& value)
{
    int number = 0;
    if (text.CompareNoCase("true") == 0 || text.CompareNoCase("false") == 0)
        value = text.CompareNoCase("true") == 0;
    else if (ReadNumber(std::string_view(text), number))
        value = number != 0;
    else
        return false;
    return true;
}

bool Read(const CString& text, double& value)
{
    return ReadNumber(std::string_view(text), value);
}

bool Read(const CString& text, CString& value)
{
    value = text;
    return true;
}

bool Read(const CString& text, RECT& value)
{
    std::vector<int> parts;
    if (!ReadList(text, parts) || parts.size() != 4)
        return false;
    value = { parts[0], parts[1], parts[2], parts[3] };
    return true;
}

bool Read(const CString& text, SIZE& value)
{
    std::vector<int> parts;
    if (!ReadList(text, parts) || parts.size() != 2)
        return false;
    value = { parts[0], parts[1] };
    return true;
}

bool Read(const CString& text, POINT& value)
{
    SIZE parts;
    if (!Read(text, parts))
        return false;
    value = { parts.cx, parts.cy };
    return true;
}

bool Read(const CString& text, std::vector<int>& value)
{
    return ReadList(text, value);
}
bool Read(const CString& text, std::vector<UINT>& value)
{
    return ReadList(text, value);
}

bool Read(const CString& text, CUIntArray& value)
{
    std::vector<UINT> items;
    if (!ReadList(text, items))
        return false;
    Replace(value, items);
    return true;
}

bool Read(const CString& text, std::vector<CString>& value)
{
    value = Pieces(text);
    return true;
}

bool Read(const CString& text, CStringArray& value)
{
    Replace(value, Pieces(text));
    return true;
}

}

// An empty array gives "0" without a comma, which FromString takes as a count with nothing behind
// it.
CString CUIntArray2::ToString() const
{
    return FormatText("%d%s", GetSize(), IsEmpty() ? "" : ",") + Joined(*this, "%u");
}

void CUIntArray2::FromString(const char* text)
{
    RemoveAll();
    for (auto& piece : ListPieces(text)) {
        // A piece that is no number is added as 0, so the items after it keep their positions.
        UINT value = 0;
        attr_text::Read(piece, value);
        Add(value);
    }
}

CString CStringArray2::ToString() const
{
    CString text = FormatText("%d", GetSize());
    for (auto& item : *this)
        text += "," + item;
    return text;
}

void CStringArray2::FromString(const char* text)
{
    Replace(*this, ListPieces(text));
}
