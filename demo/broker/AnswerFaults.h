#pragma once

#include "demo/broker/Pages.h"

namespace broker {

// AnswerForm under faults that only show in what the answer says: it may be another's, an earlier one, or lack rows.
FormAnswer AnswerUnderFaults(Core& core, const std::string& page, const Form& form, const std::string& clientAddress,
    const std::vector<Fault>& faults);

}
