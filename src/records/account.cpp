#include "records/account.h"

#include "core/endpoints.h"

namespace tindrel
{

ComplianceResponse ComplianceResponse::builtInTerms()
{
    const Endpoints endpoints = Endpoints::current();
    return {endpoints.content.toString() + "/terms.pdf", endpoints.website.toString() + "/terms",
            "Terms and Conditions", "December 30, 2021"};
}

} // namespace tindrel
