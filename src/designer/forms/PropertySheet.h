// The editors of one record, a line for each descriptor. What is typed goes into the record at once; a column that
// nobody touches keeps its stored value to the letter.
#pragma once

#include "designer/forms/DesignCheck.h"
#include "designer/forms/Property.h"

#include <QScrollArea>

class QComboBox;
class QLineEdit;

// The definition being edited, as the pages share it.
struct Draft {
    Design design;
    std::vector<const CommandTable*> commandTables = {};
    bool isChanged = false;

    Vocabulary vocabulary() const { return {commandTables, design}; }
};

class PropertySheet : public QScrollArea {
public:
    enum class Use { Edit, Read };
    PropertySheet(Draft& draft, const Properties& properties, Use use = Use::Edit);

    void showRecord(TDualList* record);  // null: none; it must stay where it is until the next call
    void focusFirst();
    std::function<void()> edited;

    static bool takesEveryKey(const QWidget* editor);  // true: the editor records keys

private:
    QWidget* makeEditor(const Property& property);
    QWidget* lineEditor(const Property& property);
    QWidget* linesEditor(const Property& property);
    QWidget* flagEditor(const Property& property);
    QWidget* listEditor(const Property& property);
    QWidget* keyEditor(const Property& property);
    QWidget* eventEditor(const Property& property);
    void fillList(QComboBox& list, const Property& property);
    void chooseColour(QComboBox& list, const Property& property);
    QString value(const Property& property) const { return m_record ? m_record->ByName(property.column) : QString(); }
    void write(const Property& property, const QString& text);
    bool eventFilter(QObject* watched, QEvent* event) override;

    Draft& m_draft;
    TDualList* m_record = nullptr;
    QHash<QString, std::function<void()>> m_readers;  // by column: each shows the record's value in its editor
    QWidget* m_first = nullptr;
    bool m_reading = false;
};
