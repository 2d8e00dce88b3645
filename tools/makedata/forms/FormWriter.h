// Turns written forms into rows of the main catalog. Row numbers come from the form's own number, so they stay the same
// when another form changes: saved layouts, rights and vouchers refer to them.
#pragma once

#include "ElementWriter.h"
#include "FieldWriter.h"
#include "FormFile.h"
#include "MenuWriter.h"
#include "PostingWriter.h"

class FormWriter {
public:
    FormWriter(sqlserver::Connection& main, sqlserver::Connection& company, const QString& sharedColumns);

    void write(const FormSource& form);
    // After the last form: every form that a menu, button or setting opens exists, and every field that a formula,
    // condition, posting rule or printed text names.
    void checkNames() const;

private:
    sqlserver::Connection& m_main;
    sqlserver::Connection& m_company;
    TableWriter m_objects;
    Captions m_captions;
    FieldWriter m_fields;
    ElementWriter m_elements;
    MenuWriter m_menus;
    PostingWriter m_postings;
    Names m_options, m_accounts, m_forms;
    NamePlaces m_wanted;
    std::map<int, Place> m_places;  // of the forms

    void checkFields(int objectId, const Place& place) const;
    void writeObject(FormContext& context, const FormSource& form);
    Names columnsOf(const QString& table, int source, const Place& place);
};
