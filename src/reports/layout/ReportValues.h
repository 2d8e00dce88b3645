// What the [tokens] of a report stand for, and how values are written on paper.
#pragma once

#include "reports/layout/ReportData.h"

struct ReportValue {
    QString text = {};
    bool isAmount = false, isMoney = false;

    bool isBlank() const;  // an amount of 0 too, and the side of a settled account
};

// Every token of the layout that is the same on all pages: title, date, options, the window's header. By lower-case
// name.
using FixedValues = QHash<QString, ReportValue>;
// When a grid is printed, the first record of `data` gives values, too.
FixedValues fixedValues(const ReportLayout& layout, const ReportRequest& request, const ReportData& data);

// The caption with its tokens filled; nothing when it has tokens and none has a value: the currency's name is none. The
// same rule holds for each part of it in braces.
std::optional<QString> fillCaption(const QString& caption, const std::function<ReportValue(const QString&)>& valueOf);

ReportFields accountFields(const ReportRequest& request);

// A text that is no number stays.
QString amountText(const QString& stored, int decimals, bool grouped = true, int leastDecimals = 0);
QString moneyText(const QString& stored);
QString printedWords(const ReportValue& value);  // in a sentence
QString isolated(const QString& value);          // keeps its own order inside a sentence of either direction
