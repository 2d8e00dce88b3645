// Copy of the main catalog, which holds users, forms and the list of companies. Each day's copy replaces the one
// before. If a start finds the main catalog damaged or missing, it offers the copy.
#pragma once

#include <QString>

inline const QString mainCatalog = QStringLiteral("VOK");

void secureMainCatalog();
void keepMainCatalogOfToday();  // makes the day's copy in a program that was open overnight
void forgetMainCatalogCopy();   // deletes the copy after the main catalog was replaced
void renewMainCatalogCopy();    // replaces the copy once the first start has added the shop's owner as first user
