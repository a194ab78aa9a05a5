/*
 * Builds the text of a form, "name=value" pairs joined by "&", for the broker. SetSessionInfo
 * supplies what belongs to the whole session, and AddStandardFields adds it together with the
 * accounts and the proofs. All fields go through AddField, which does the encoding. The standard
 * fields need an engine, so StartCipherEngine must have succeeded before.
 */
#include "modules/tsOryx/engine/FormBuffer.h"

#include "modules/tsOryx/engine/Cipher.h"
#include "modules/tsOryx/engine/RIRObj.h"
#include "modules/tsOryx/engine/Texts.h"
#include "platform/sec/cipher.h"
#include "platform/text/mbcs.h"

#include <algorithm>

namespace oryx {

void CFormBuffer::SetSessionInfo(const TSTexts& userIds, const TSTexts& accountIds, const CString& loginInfo)
{
    AddMissing(m_userIds, userIds);
    AddMissing(m_accountIds, accountIds);
    m_loginInfo = loginInfo;
}

void CFormBuffer::AddField(std::string_view name, std::string_view value)
{
    if (!m_text.empty())
        m_text += '&';
    (m_text += name) += '=';
    bool isAscii = std::none_of(value.begin(), value.end(), [](char c) { return c & 0x80; });
    // Plain ASCII is the same in Big5 and skips the conversion. The converted text is a temporary
    // that lives until this call ends, so the view must not be kept beyond it.
    AppendUrlEncoded(m_text, isAscii ? value : std::string_view(ToBig5(value)));
}

// Null accounts are skipped, and with none left the form stays as it was. IDs are sent for all
// accounts, but the password and the other single values come from the last one.
void CFormBuffer::AddStandardFields(const TSAccounts& accounts, bool sendsPassword)
{
    TSTexts accountIds;
    TSTexts userIds;
    const TSAccount* last = nullptr;
    for (auto* account : accounts) {
        if (!account)
            continue;
        last = account;
        accountIds.push_back(account->AccountId);
        userIds.push_back(account->UserId);
    }
    if (!last)
        return;
    auto cipher = GetCipherEngine();
    auto accountText = JoinTexts(accountIds, ',');
    AddField("u0", accountText);
    AddField("u1", JoinTexts(userIds, ','));
    auto password = ToBig5(last->Password);
    if (sendsPassword)
        AddField("u4", cipher->EncipherWithFixedKey(password));
    AddField("u5", JoinTexts(m_userIds, ','));
    AddField("u6", last->FieldU6.IsEmpty() ? CString("5") : last->FieldU6);
    AddField("u7", m_clientText.IsEmpty() ? CString("0") : m_clientText);
    AddField("u8", JoinTexts(m_accountIds, ','));
    AddField("u9", m_loginInfo);
    if (accounts.size() == 1)
        AddField("u10", last->FieldU10);

    // One stamp serves all three fields: it enters the key of s0 and the digest of s1, and s2
    // tells it to the receiver. The other branch proves the account list exactly as sent in u0.
    if (GetModuleText(IdProtocolVersion) == "101") {
        auto stamp = MakeLongStamp();
        AddField("s0", cipher->EncipherWithFixedKey(last->FieldU3, stamp));
        AddField("s1", cipher->DigestText(password + stamp.Std()));
        AddField("s2", stamp);
    } else {
        AddField("u3", last->FieldU3);
        AddField("t0", m_stamp);
        AddField("t1", cipher->MakeCheckValue(accountText, m_stamp));
    }
    WipeText(password);
}

void CFormBuffer::AddCAFields(const TSCARecord& ca)
{
    // The position in this list is the number sent: ca0 takes element 3, ca1 element 0, ca3
    // element 5.
    constexpr std::size_t order[] = { 3, 0, 1, 5, 4, 2, 6 };
    for (std::size_t i = 0; i < std::size(order); ++i)
        AddField(FormatText("ca%d", i), ca[order[i]]);
}

// Empty values are sent too, so numbers match positions: "a", "" and "b" give p0=a&p1=&p2=b.
void CFormBuffer::AddParameters(const TSTexts& row)
{
    for (std::size_t i = 0; i < row.size(); ++i)
        AddField(FormatText("p%d", i), row[i]);
}

void CFormBuffer::AddJoinedField(std::string_view name, const TSTexts& row)
{
    AddField(name, JoinTexts(row, '|'));
}

}
