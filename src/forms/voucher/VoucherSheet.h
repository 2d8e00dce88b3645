// The voucher in a window's header fields and grid, without the widgets. A new voucher has no number of its own until
// it is saved. Documents may go on posting into the voucher while it is on the sheet; only a save locks it.
#pragma once

#include "actions/CommandWindow.h"
#include "forms/voucher/StoredVouchers.h"
#include "toolkit/values/Amount.h"

class VoucherSheet {
public:
    explicit VoucherSheet(CommandWindow& window) : m_window(window) {}

    void addMissingColumns();  // hidden columns that the window needs, though its definition may lack them
    void startNew();
    bool open(int number);                   // false: there is no such voucher, and the sheet stays as it is
    int recover(const EarlierState& state);  // replaces typed lines by an earlier state; returns their number
    void readDocumentsAgain();               // renews the lines of documents; typed lines stay

    int number() const { return m_number; }  // 0: a new voucher
    const QByteArray& version() const { return m_version; }
    int storedState() const { return m_storedState; }
    const QString& storedDate() const { return m_storedDate; }    // "" for a new voucher
    const QString& whyReadOnly() const { return m_whyReadOnly; }  // "": the voucher may be changed
    bool isChanged() const { return contents() != m_unchanged; }
    bool isOfEarlierDay() const;  // an empty new voucher that was begun on an earlier day
    VoucherDraft draft() const;

    TFormInfo& form() const { return m_window.FormInfo; }
    GridTable& lines() const { return *form().Grid; }
    TZyColumnList& header() const { return form().MasterColumn; }
    QString text(QStringView field, int row) const { return lines().GetByField(field, row).trimmed(); }
    Amount amount(QStringView field, int row) const;
    Amount difference() const;  // debits less credits
    bool isBlank(int row) const;
    bool isPosted(int row) const;  // a document has posted the line, and only it can change it
    bool closesYear() const;
    bool mayType(int row) const { return m_whyReadOnly.isEmpty() && !isPosted(row); }
    void insertLine(int row, const TDualList& values = {});  // the line counts as typed, wherever the values come from
    void selectLine(const QString& codeOrNote);

    std::function<void()> onOpened = [] {};

private:
    QStringList contents() const;
    QString reasonToOnlyLook();
    void dressLine(int row);
    void replaceLines(bool posted, TZyQuery stored);
    void finishOpening();

    CommandWindow& m_window;
    int m_number = 0, m_storedState = Temporary;
    QByteArray m_version, m_seen;
    QString m_whyReadOnly;
    QString m_begunOn, m_storedDate;
    QSet<int> m_storedLines;
    QStringList m_unchanged;
};
