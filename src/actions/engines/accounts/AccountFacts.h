// Facts about an account from the books, such as its balance and its parent. Tables, fields and conditions are SQL.
#pragma once

#include "actions/Call.h"
#include "toolkit/values/Amount.h"

// The account with all below it; with a detail code exactly that pair.
QString linesOfAccount(const QString& codeField, const QString& code, const QString& detail = {});

enum class Money { Base, OfLine };
Amount balanceOfLines(const QString& table, const QString& condition,
                      Money money = Money::Base);  // debits less credits
bool isCustomer(const QString& account);
bool isSupplier(const QString& account);
bool isStaff(const QString& account);
bool isPerson(const QString& account);      // a customer, a supplier or one of the staff
bool isManyPeople(const QString& account);  // the walk-in customer, whose papers tell nothing of each other
// What the party owes for bounced cheques. Below 0: some that were paid have been given back, so its account owes them.
Amount bouncedChequesOf(const QString& party);
Amount unpaidChequesOf(const QString& party);  // these, and the party's cheques that we or our bank still hold

// Users to whom the ledger is closed, such as sellers, see what customers owe, and what a credit limit needs: not what
// stands on capital, wages or the bank.
bool isBalanceClosed(const QString& account);
QString sideOfBalance(Amount balance, const QString& ofZero = QStringLiteral("--"));

// Conditions on the rows of Subject. A bank that stands outside the group of banks has an account for its cheques, in
// the column `ofCheques`.
QString banks(const QString& ofCheques = QStringLiteral("AsnadP"));
QString cashBoxesAndBanks();

// Each parameter "tree-target" gives the grid's rows the code and name of their parent in that tree.
void parentsIntoRows(const Call& call);
