/*
 * Sends one command with a row of texts to the broker for a single account. Sign puts a signature
 * over the row if the account needs a certificate, Prepare turns the request down if that
 * signature is lacking and finds the session, and Work sends the row and turns the reply into a
 * result.
 */
#include "libs/broker/gxactions.h"
#include "libs/broker/Request.h"

namespace gxp {

namespace {

// Leaves at most once, as an order does.
class ActionRequest : public Request<> {
public:
    ActionRequest(ITSObject* service, oryx::Market market, int command, TSTexts row)
        : Request(service, Workers::Kind::Order)
        , m_market(market)
        , m_command(command)
        , m_row(std::move(row))
    {
    }

    int Sign() override
    {
        // Without a certificate to use there is nothing to sign, which isn't an error here;
        // Prepare checks the account again.
        if (!FindCertificate())
            return 1;
        auto time = GetSigningTime(*m_service);
        // For the account "7" and the values "a" and "b" the text signed is "7|a|b|" with the time
        // right behind it.
        auto text = m_accounts.front().account + "|";
        for (auto& value : m_row)
            text += value + "|";
        return SignText(m_certificate, text + time, time, m_signature, m_signError);
    }

private:
    bool FindCertificate()
    {
        // GetCAInfo fills m_certificate, so it has to come before the look at required.
        return m_accounts.size() == 1
            && m_service->GetCAInfo(m_accounts.front().accountKind, m_certificate, m_accounts.front().uid)
            && m_certificate.required;
    }

    bool Prepare() override
    {
        if (m_accounts.size() != 1 || (FindCertificate() && m_signature[0].IsEmpty()))
            return false;
        m_session = m_service->FindSession(m_accounts.front().uid);
        return true;
    }

    void Work(Wire& wire, Result& result) override
    {
        if (!m_service->SpeakFor(wire, m_session))
            return result.Fail(*m_service->GetConfig(), GXP_NOT_LOGGED_IN);
        Reply reply;
        m_service->RunWithPassword(wire, reply, m_market, m_command, m_accounts.front(), { m_row }, &m_signature);
        m_service->Heed(wire, *m_session, reply);
        // Nobody can tell whether the broker carried it out, so this is kept apart from a refusal;
        // the broker's own words, if there are any, go first.
        if (reply.outcome == TSRUN_UNCLEAR) {
            result.Fail(*m_service->GetConfig(), GXP_UNCLEAR);
            if (reply.HasBrokersReason())
                result.message = reply.GetMessage() + "\n" + result.message;
        } else if (!result.Take(reply) && result.message.IsEmpty())
            result.message = m_service->GetConfig()->GetErrorText(GXP_BROKER_ERROR);
    }

    oryx::Market m_market;
    int m_command;
    TSTexts m_row;
    GXP_CAINFO m_certificate;
    TSCARecord m_signature;
    std::shared_ptr<Session> m_session;
};

}

}

int GxPRequest_Action(
    ITSObject* service, ITSRequest** request, oryx::Market market, int command, const ITSParam& parameters)
{
    return service && gxp::HandOut(request, new gxp::ActionRequest(service, market, command, parameters.values));
}
