// Daily copies of the main catalog, which holds users, forms and the list of companies. The first start of a day makes
// a copy. A start that finds the main catalog damaged or missing offers the last copy.
#pragma once

#include <QString>

inline const QString mainCatalog = QStringLiteral("VOK");

void secureMainCatalog();
void keepMainCatalogOfToday();  // makes the day's copy in a program that was open overnight
void forgetMainCatalogCopy();   // drops the copy of a main catalog that was replaced
void renewMainCatalogCopy();    // makes a new copy once the installation has an owner
