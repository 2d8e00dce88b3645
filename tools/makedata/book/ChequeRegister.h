// A few cheques in every state for the cheque register. None is posted, so the year's books don't know of them.
#pragma once

#include "Shop.h"

void addChequeRegister(sqlserver::Connection& company, const Shop& shop, int year);
