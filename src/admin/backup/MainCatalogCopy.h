// The main catalog holds users, forms and the list of companies, and no company's backup brings it back. So the first
// start of a day keeps a copy of it, and a start that finds it damaged or missing offers the last one.
#pragma once

#include <QString>

inline const QString mainCatalog = QStringLiteral("VOK");

void secureMainCatalog();
void keepMainCatalogOfToday();  // in a program that was open overnight
void forgetMainCatalogCopy();   // when another catalog took the place of the one that it was made of
void renewMainCatalogCopy();    // once the installation has an owner
