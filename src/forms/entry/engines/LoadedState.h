// What a load leaves for the savers: which rows only sum up earlier records, and how far the books had come.
#pragma once

#include "forms/entry/EntryCall.h"

void noteForwardRows(const EntryCall& call, int count);  // they are the first ones now
std::vector<int> withoutForwardRows(const EntryCall& call, std::vector<int> rows);

void noteNewestLine(const EntryCall& call);  // of the vouchers, where they are the definition's table
bool hasUnseenLines(const EntryCall& call, const QString& condition);  // such lines were written since that
