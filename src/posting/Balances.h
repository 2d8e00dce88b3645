// Balances that accounts and goods carry for their lists: an account's sum includes all codes that begin with its own.
#pragma once

#include <QString>

void berooz();              // stores the debit or credit balance of every account, over all years
void BeroozWithNoeHesab();  // as berooz(); accounts also take over the class (permanent) of the account above
void beroozKala();          // stores the quantity on hand of every item
// Creates an account's standard sub-accounts from a template of the table Groups. Existing accounts stay as they are.
bool CreateLink(const QString& subjectCode, int templateNumber);
