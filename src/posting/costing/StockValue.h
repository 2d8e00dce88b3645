// How much of an item is in stock, and what it is worth: "count;value" at a date, in one store or in all.
// Kind lists come from the options InputType and ExitType, or from the caller.
#pragma once

#include <QString>

// Price kinds: 0 Fi, 1 FiTamam, 2 Mavad (second stock only). The first stock also knows 3, the moving average, and
// takes any other for the last purchase price, as the option FiExecute has them.
int chosenPriceKind();
QString GetStockFifoValue(const QString& materialCode, const QString& date, int priceKind, const QString& store = {});
QString GetStockFifoValueAllStores(const QString& materialCode, const QString& date,
                                   int priceKind);  // "count;unit cost"
QString GetStockFifoValueGha(const QString& materialCode, const QString& date, int priceKind, const QString& inTypes,
                             const QString& outTypes, const QString& store = {});
QString GetStockFifoValueGha3(const QString& materialCode, const QString& date, int priceKind, const QString& inTypes,
                              const QString& outTypes, const QString& store = {});

// The stock in the evening before `date`; "0000/00/00" is the opening stock of the year.
QString GetStockFifoValueBeforeDate(const QString& materialCode, const QString& date, int priceKind,
                                    const QString& store = {});

// Unit cost, and average age in days, of the next `countText` units to leave.
QString GetFifoPriceForCount(const QString& subjectCode, const QString& materialCode, const QString& date,
                             const QString& countText, const QString& inTypes, const QString& outTypes, int priceKind,
                             const QString& store = {});
QString GetStockAgeForCount(const QString& subjectCode, const QString& materialCode, const QString& date,
                            const QString& countText, const QString& inTypes, const QString& outTypes, int priceKind);
