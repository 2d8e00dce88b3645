// Elements that a layout may get: shapes, fields of the forms that print with it (under their captions), values that
// every report knows, and the remaining columns of the report's data.
#pragma once

#include "admin/definitions/Design.h"

#include <QSizeF>
#include <QWidget>

class QLineEdit;
class QTreeWidget;

struct FieldOffer {
    QString name = {};                     // of the field or token; none for a shape
    std::array<QString, 3> captions = {};  // Persian, English, Arabic
    QString type = {}, model = {};         // RowType and Model of the element
};

QStringList reportColumns(const Design& report);  // empty: the report's statement fails
// The element for an offer in that band, with its size and without a place.
TDualList elementFor(const FieldOffer& offer, int band, const Design& report);

class FieldList : public QWidget {
public:
    FieldList();

    void showFieldsOf(const Design& report, int callerId);  // the caller's captions come first
    std::optional<FieldOffer> current() const;
    void focusSearch();
    bool hasKeyboard() const;

    std::function<void()> taken;  // by a double click

private:
    void add(const QString& title, const std::vector<FieldOffer>& offers);

    QTreeWidget* m_list;
    QLineEdit* m_search;
    std::vector<FieldOffer> m_offers;
};
