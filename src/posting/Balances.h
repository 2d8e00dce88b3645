// Balances that accounts and goods carry for their lists: an account's sum includes all codes that begin with its own.
#pragma once

#include <QString>

void berooz();              // debit or credit balance of every account, all years
void BeroozWithNoeHesab();  // as berooz(), then each account takes over the class of the account above it
void beroozKala();          // quantity on hand of every item
// Standard sub-accounts from a template of the table Groups; existing codes are left alone.
bool CreateLink(const QString& subjectCode, int templateNumber);
