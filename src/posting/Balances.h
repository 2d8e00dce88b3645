// Balances that are stored with each account and item, so that lists needn't sum them. Postings don't change these
// balances: berooz() and beroozKala() bring them up to date. A balance includes all accounts or items whose codes begin
// with the record's own.
#pragma once

#include <QString>

void berooz();              // stores each account's debit or credit balance, over all years in the database
void BeroozWithNoeHesab();  // as berooz(); also marks the accounts directly below a permanent account as permanent
void beroozKala();          // stores each item's quantity, from invoices and opening stock alone
// Creates the standard accounts below an account, by a template of the table Groups. Accounts that exist already stay
// as they are. False: an account couldn't be created.
bool CreateLink(const QString& subjectCode, int templateNumber);
