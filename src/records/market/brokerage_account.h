#pragma once

#include "core/record.h"

// Opening an account with the broker: what the applicant says, and what comes back.
namespace tindrel::Alpaca
{

struct Contact {
    QString emailAddress;
    QString phoneNumber;
    QList<QString> streetAddress;
    QString city;
    QString state;
    QString postalCode;
    QString country;
    bool operator==(const Contact &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"emailAddress", "email_address"},
                                                 {"phoneNumber", "phone_number"},
                                                 {"streetAddress", "street_address"},
                                                 {"postalCode", "postal_code"}};
};
BOOST_DESCRIBE_STRUCT(Contact, (),
                      (emailAddress, phoneNumber, streetAddress, city, state, postalCode, country))

struct Identity {
    QString givenName;
    QString familyName;
    QString dateOfBirth;
    QString taxID;
    QString taxIDType;
    QString countryOfCitizenship;
    QString countryOfBirth;
    QString countryOfTaxResidence;
    QList<QString> fundingSource;
    bool operator==(const Identity &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"givenName", "given_name"},
                                                 {"familyName", "family_name"},
                                                 {"dateOfBirth", "date_of_birth"},
                                                 {"taxID", "tax_id"},
                                                 {"taxIDType", "tax_id_type"},
                                                 {"countryOfCitizenship", "country_of_citizenship"},
                                                 {"countryOfBirth", "country_of_birth"},
                                                 {"countryOfTaxResidence", "country_of_tax_residence"},
                                                 {"fundingSource", "funding_source"}};
};
BOOST_DESCRIBE_STRUCT(Identity, (),
                      (givenName, familyName, dateOfBirth, taxID, taxIDType, countryOfCitizenship,
                       countryOfBirth, countryOfTaxResidence, fundingSource))

struct Disclosures {
    bool isControlPerson = false;
    bool isAffiliatedExchangeOrFinra = false;
    bool isPoliticallyExposed = false;
    bool immediateFamilyExposed = false;
    bool operator==(const Disclosures &) const = default;

    static constexpr RenamedKey renamedKeys[] = {
        {"isControlPerson", "is_control_person"},
        {"isAffiliatedExchangeOrFinra", "is_affiliated_exchange_or_finra"},
        {"isPoliticallyExposed", "is_politically_exposed"},
        {"immediateFamilyExposed", "immediate_family_exposed"}};
};
BOOST_DESCRIBE_STRUCT(Disclosures, (),
                      (isControlPerson, isAffiliatedExchangeOrFinra, isPoliticallyExposed,
                       immediateFamilyExposed))

struct Agreement {
    QString agreement;
    QDateTime signedAt;
    QString ipAddress;
    bool operator==(const Agreement &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"signedAt", "signed_at"}, {"ipAddress", "ip_address"}};
};
BOOST_DESCRIBE_STRUCT(Agreement, (), (agreement, signedAt, ipAddress))

struct Document {
    QString documentType;
    std::optional<QString> documentSubType;
    QString content;
    QString mimeType;
    bool operator==(const Document &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"documentType", "document_type"},
                                                 {"documentSubType", "document_sub_type"},
                                                 {"mimeType", "mime_type"}};
};
BOOST_DESCRIBE_STRUCT(Document, (), (documentType, documentSubType, content, mimeType))

struct TrustedContact {
    QString givenName;
    QString familyName;
    QString emailAddress;
    bool operator==(const TrustedContact &) const = default;

    static constexpr RenamedKey renamedKeys[] = {
        {"givenName", "given_name"}, {"familyName", "family_name"}, {"emailAddress", "email_address"}};
};
BOOST_DESCRIBE_STRUCT(TrustedContact, (), (givenName, familyName, emailAddress))

struct Account {
    Contact contact;
    Identity identity;
    Disclosures disclosures;
    QList<Agreement> agreements;
    QList<Document> documents;
    TrustedContact trustedContact;
    bool operator==(const Account &) const = default;

    static constexpr RenamedKey renamedKeys[] = {{"trustedContact", "trusted_contact"}};
};
BOOST_DESCRIBE_STRUCT(Account, (), (contact, identity, disclosures, agreements, documents, trustedContact))

struct AccountResponseItem {
    QString id;
    QString accountNumber;
    QString status;
    QString currency;
    QString lastEquity;
    QString createdAt;
    bool operator==(const AccountResponseItem &) const = default;

    static constexpr RenamedKey renamedKeys[] = {
        {"accountNumber", "account_number"}, {"lastEquity", "last_equity"}, {"createdAt", "created_at"}};
};
BOOST_DESCRIBE_STRUCT(AccountResponseItem, (), (id, accountNumber, status, currency, lastEquity, createdAt))

struct AccountResponse {
    AccountResponseItem account;
    bool operator==(const AccountResponse &) const = default;
};
BOOST_DESCRIBE_STRUCT(AccountResponse, (), (account))

} // namespace tindrel::Alpaca
