// Where our goods lie that customers have on consignment, as ConsignmentOut.form makes it.
#pragma once

#include <QStringView>

inline constexpr QStringView customersStore = u"999";
