/*
 * Keeps the items of a record and of a history in a QList each, and finds them by index or by
 * name. Access by index passes one range check that throws, while a search by name runs from the
 * front and answers a missing name with null or an empty text. References and pointers handed out
 * lead into the list itself, so they hold only until items are added or removed.
 */
#include "toolkit/query/DualList.h"

#include "toolkit/values/Texts.h"

#include <stdexcept>

namespace {
template <class Items>
auto& checked(Items& items, int index) {
    if (index < 0 || index >= int(items.size())) throw std::out_of_range("no item at this index of the record list");
    return items[index];
}
}  // namespace

TDualItem& TDualList::Add() {
    m_items.append(TDualItem());
    return m_items.last();
}

TDualItem& TDualList::AddItem(const QString& name, const QString& value, TFieldType type, bool canNull) {
    m_items.append({name, value, type, canNull});
    return m_items.last();
}

// checked() is called only for its exception, because removeAt() itself doesn't report a wrong
// index in release builds.
void TDualList::Delete(int index) {
    checked(m_items, index);
    m_items.removeAt(index);
}

TDualItem& TDualList::operator[](int index) {
    return checked(m_items, index);
}
const TDualItem& TDualList::operator[](int index) const {
    return checked(m_items, index);
}

TDualItem* TDualList::ItemByName(QStringView name) {
    for (TDualItem& item : m_items)
        if (sameName(item.Name, name)) return &item;
    return nullptr;
}

const TDualItem* TDualList::ItemByName(QStringView name) const {
    for (const TDualItem& item : m_items)
        if (sameName(item.Name, name)) return &item;
    return nullptr;
}

QString TDualList::ByName(QStringView name) const {
    const TDualItem* item = ItemByName(name);
    return item ? item->Value : QString();
}

void TDualList::SetByName(QStringView name, const QString& value) {
    if (TDualItem* item = ItemByName(name)) item->Value = value;
}

TDualItem& TStack::AddItem(const QString& name, const QString& value, TFieldType type) {
    m_items.append({name, value, type, true});
    return m_items.last();
}

// Only name, value and type are taken over. The new item can be null and has no SQL mark, so
// isSql() is false for it even if it was true for the original.
void TStack::Push(const TDualItem& item) {
    AddItem(QString(item.Name), QString(item.Value), item.FieldType);
}
void TStack::PushString(const QString& value) {
    AddItem({}, value);
}
const TDualItem* TStack::Pop() const {
    return m_items.isEmpty() ? nullptr : &m_items.last();
}
QString TStack::PopString() const {
    return m_items.isEmpty() ? QString() : m_items.last().Value;
}

// On an empty stack the index is -1 and checked() throws, whereas Pop() and PopString() accept an
// empty stack.
void TStack::DelItem() {
    checked(m_items, Count() - 1);
    m_items.removeLast();
}

const TDualItem& TStack::operator[](int index) const {
    return checked(m_items, index);
}
