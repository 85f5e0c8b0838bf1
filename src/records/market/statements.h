/*
 * Holds financial statements as plain records whose describe macros let generic code go through
 * them member by member. One base says which period a record is for. The income statement adds its
 * figures to that base and a wider record extends the income statement, while the balance sheet
 * and the cash flow branch off from the base directly. Records of one kind are gathered in an
 * envelope that pairs a symbol with their list. A macro repeats the names of its struct's own
 * members, so a new field has to be entered in both places.
 */
#pragma once

#include "records/market/entry.h"

namespace tindrel
{

// What every statement says of the period that it is for. Its dates are texts.
struct IEXPeriod : IEXEntry {
    // Each period has a symbol of its own beside the one in the envelope around it. Nothing here
    // compares the two, so code that relies on them being equal has to check that itself.
    IfReadable<QString> symbol;
    IfReadable<QString> currency;
    IfReadable<QString> filingType;
    IfReadable<QString> fiscalDate;
    IfReadable<QString> reportDate;
    // The defaulted comparison takes the IEXEntry part first and then the members in their order,
    // so two periods with the same five texts still differ if their entry parts do.
    bool operator==(const IEXPeriod &) const = default;
};
// The base is named in the second argument so that a walk over inherited members can go on into
// IEXEntry. Left out, the entry's members could not be found from a period or from anything
// derived from it.
BOOST_DESCRIBE_STRUCT(IEXPeriod, (IEXEntry), (symbol, currency, filingType, fiscalDate, reportDate))

struct IEXIncome : IEXPeriod {
    IfReadable<double> costOfRevenue;
    IfReadable<double> ebit;
    // Quarter and year are doubles here and in IEXFinancial, but qint64 in the balance sheet and
    // the cash flow. Code that matches periods across the statements has to convert one side.
    IfReadable<double> fiscalQuarter;
    IfReadable<double> fiscalYear;
    IfReadable<double> grossProfit;
    IfReadable<double> incomeTax;
    IfReadable<double> interestIncome;
    IfReadable<double> minorityInterest;
    IfReadable<double> netIncome;
    IfReadable<double> netIncomeBasic;
    IfReadable<double> operatingExpense;
    IfReadable<double> operatingIncome;
    IfReadable<double> otherIncomeExpenseNet;
    IfReadable<double> pretaxIncome;
    IfReadable<double> researchAndDevelopment;
    IfReadable<double> sellingGeneralAndAdmin;
    IfReadable<double> totalRevenue;
    bool operator==(const IEXIncome &) const = default;
};
// Only the struct's own members are listed. Inherited ones such as fiscalDate come in through the
// base in the second argument.
BOOST_DESCRIBE_STRUCT(IEXIncome, (IEXPeriod),
                      (costOfRevenue, ebit, fiscalQuarter, fiscalYear, grossProfit, incomeTax, interestIncome,
                       minorityInterest, netIncome, netIncomeBasic, operatingExpense, operatingIncome,
                       otherIncomeExpenseNet, pretaxIncome, researchAndDevelopment, sellingGeneralAndAdmin,
                       totalRevenue))

struct IEXIncomeStatement {
    IfReadable<QString> symbol;
    // The list's own name serves as its key, since no renamedKeys table is given. It differs from
    // envelope to envelope (income, financials, balancesheet, cashflow), so generic code cannot
    // expect one common name.
    IfReadable<TolerantList<IEXIncome>> income;
    bool operator==(const IEXIncomeStatement &) const = default;
};
// The empty base list is right for an envelope: unlike the periods inside it, it does not derive
// from IEXEntry.
BOOST_DESCRIBE_STRUCT(IEXIncomeStatement, (), (symbol, income))

// The income statement with the figures of the balance sheet and of the cash flow.
struct IEXFinancial : IEXIncome {
    IfReadable<double> ebitda;
    IfReadable<double> accountsPayable;
    IfReadable<double> cashChange;
    IfReadable<double> cashFlow;
    IfReadable<double> cashFlowFinancing;
    IfReadable<double> changesInInventories;
    IfReadable<double> changesInReceivables;
    IfReadable<double> commonStock;
    IfReadable<double> currentAssets;
    IfReadable<double> currentCash;
    IfReadable<double> currentDebt;
    IfReadable<double> currentLongTermDebt;
    IfReadable<double> depreciation;
    IfReadable<double> goodwill;
    IfReadable<double> intangibleAssets;
    IfReadable<double> inventory;
    IfReadable<double> longTermDebt;
    IfReadable<double> longTermInvestments;
    IfReadable<double> netBorrowings;
    IfReadable<double> netTangibleAssets;
    // This figure, revenue below and the inherited totalRevenue are three separate fields. Nothing
    // here derives one from another, and each can be unreadable on its own.
    IfReadable<double> operatingRevenue;
    IfReadable<double> otherAssets;
    IfReadable<double> otherCurrentAssets;
    IfReadable<double> otherCurrentLiabilities;
    IfReadable<double> otherLiabilities;
    IfReadable<double> propertyPlantEquipment;
    IfReadable<double> receivables;
    IfReadable<double> retainedEarnings;
    IfReadable<double> revenue;
    IfReadable<double> shareholderEquity;
    IfReadable<double> shortTermDebt;
    IfReadable<double> shortTermInvestments;
    IfReadable<double> totalAssets;
    IfReadable<double> totalCash;
    IfReadable<double> totalDebt;
    IfReadable<double> totalInvestingCashFlows;
    IfReadable<double> totalLiabilities;
    IfReadable<double> treasuryStock;
    bool operator==(const IEXFinancial &) const = default;

    // Each pair gives the member's name first and the key in the JSON second, so ebitda travels as
    // EBITDA. If the member is renamed, the first text has to follow, or the pair no longer
    // matches any member.
    static constexpr RenamedKey renamedKeys[] = {{"ebitda", "EBITDA"}};
};
// The bases form a chain: IEXFinancial, IEXIncome, IEXPeriod, IEXEntry. A walk over inherited
// members takes two steps up from here to reach fiscalDate, for instance.
BOOST_DESCRIBE_STRUCT(IEXFinancial, (IEXIncome),
                      (ebitda, accountsPayable, cashChange, cashFlow, cashFlowFinancing, changesInInventories,
                       changesInReceivables, commonStock, currentAssets, currentCash, currentDebt,
                       currentLongTermDebt, depreciation, goodwill, intangibleAssets, inventory, longTermDebt,
                       longTermInvestments, netBorrowings, netTangibleAssets, operatingRevenue, otherAssets,
                       otherCurrentAssets, otherCurrentLiabilities, otherLiabilities, propertyPlantEquipment,
                       receivables, retainedEarnings, revenue, shareholderEquity, shortTermDebt,
                       shortTermInvestments, totalAssets, totalCash, totalDebt, totalInvestingCashFlows,
                       totalLiabilities, treasuryStock))

struct IEXFinancials {
    IfReadable<QString> symbol;
    IfReadable<TolerantList<IEXFinancial>> financials;
    bool operator==(const IEXFinancials &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXFinancials, (), (symbol, financials))

// Here and in the cash flow the figures are whole numbers.
struct IEXBalancesheet : IEXPeriod {
    // Many names here also occur in IEXFinancial, but as doubles and in an unrelated struct, so a
    // function for one does not take the other. A qint64 is exact up to about 9.2e18, a double
    // only up to about 9.0e15.
    IfReadable<qint64> accountsPayable;
    IfReadable<qint64> commonStock;
    IfReadable<qint64> currentAssets;
    IfReadable<qint64> currentCash;
    IfReadable<qint64> currentLongTermDebt;
    IfReadable<qint64> fiscalQuarter;
    IfReadable<qint64> fiscalYear;
    IfReadable<qint64> goodwill;
    IfReadable<qint64> intangibleAssets;
    IfReadable<qint64> inventory;
    IfReadable<qint64> longTermDebt;
    IfReadable<qint64> longTermInvestments;
    IfReadable<qint64> minorityInterest;
    IfReadable<qint64> netTangibleAssets;
    IfReadable<qint64> otherAssets;
    IfReadable<qint64> otherCurrentAssets;
    IfReadable<qint64> otherCurrentLiabilities;
    IfReadable<qint64> otherLiabilities;
    IfReadable<qint64> propertyPlantEquipment;
    IfReadable<qint64> receivables;
    IfReadable<qint64> retainedEarnings;
    IfReadable<qint64> shareholderEquity;
    IfReadable<qint64> shortTermInvestments;
    IfReadable<qint64> totalAssets;
    // This total has no counterpart in IEXFinancial, which carries only otherCurrentLiabilities
    // and totalLiabilities, so it cannot be filled from there.
    IfReadable<qint64> totalCurrentLiabilities;
    IfReadable<qint64> totalLiabilities;
    IfReadable<qint64> treasuryStock;
    bool operator==(const IEXBalancesheet &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXBalancesheet, (IEXPeriod),
                      (accountsPayable, commonStock, currentAssets, currentCash, currentLongTermDebt,
                       fiscalQuarter, fiscalYear, goodwill, intangibleAssets, inventory, longTermDebt,
                       longTermInvestments, minorityInterest, netTangibleAssets, otherAssets,
                       otherCurrentAssets, otherCurrentLiabilities, otherLiabilities, propertyPlantEquipment,
                       receivables, retainedEarnings, shareholderEquity, shortTermInvestments, totalAssets,
                       totalCurrentLiabilities, totalLiabilities, treasuryStock))

struct IEXBalanceSheets {
    IfReadable<QString> symbol;
    // The key is one word in lower case, as the member is spelled. Writing it balanceSheet to
    // match the envelope's name would change the key that is looked for.
    IfReadable<TolerantList<IEXBalancesheet>> balancesheet;
    bool operator==(const IEXBalanceSheets &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXBalanceSheets, (), (symbol, balancesheet))

struct IEXCashflow : IEXPeriod {
    // The only figure of this struct that IEXFinancial lacks. The others are found there too, some
    // by way of IEXIncome, but as doubles.
    IfReadable<qint64> capitalExpenditures;
    IfReadable<qint64> cashChange;
    IfReadable<qint64> cashFlow;
    IfReadable<qint64> cashFlowFinancing;
    IfReadable<qint64> changesInInventories;
    IfReadable<qint64> changesInReceivables;
    IfReadable<qint64> depreciation;
    IfReadable<qint64> fiscalQuarter;
    IfReadable<qint64> fiscalYear;
    IfReadable<qint64> netBorrowings;
    IfReadable<qint64> netIncome;
    IfReadable<qint64> totalInvestingCashFlows;
    bool operator==(const IEXCashflow &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXCashflow, (IEXPeriod),
                      (capitalExpenditures, cashChange, cashFlow, cashFlowFinancing, changesInInventories,
                       changesInReceivables, depreciation, fiscalQuarter, fiscalYear, netBorrowings,
                       netIncome, totalInvestingCashFlows))

struct IEXCashFlows {
    IfReadable<QString> symbol;
    IfReadable<TolerantList<IEXCashflow>> cashflow;
    bool operator==(const IEXCashFlows &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXCashFlows, (), (symbol, cashflow))

} // namespace tindrel
