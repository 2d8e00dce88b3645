// The starter company with a modem on COM4, where the settings expect it.
#pragma once

#include "comm/sms/DeviceEvents.h"
#include "comm/sms/codec/SmsText.h"
#include "comm/sms/modem/SmsDevice.h"
#include "session/SettingsFile.h"
#include "support/ModemPeer.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "toolkit/table/GridTable.h"

#include <gtest/gtest.h>

// Sets up a company, a scripted modem on COM4 and a small grid, and reads the results of sending
// back from three sides: the history table, the PDUs the modem took and the marks in the grid. The
// members are built before the constructor touches the device. The destructor ends reception and
// deletes the device in its body, while the modem and the company still exist. Tests steer the
// modem mostly through its verdict on a PDU.
struct SmsFixture : testing::Test {
    SmsFixture() { smsDevice().SendInterval = 0; }
    ~SmsFixture() override {
        setSmsReception(false);
        delete &smsDevice();
    }

    static void waitBriefly() { setSetting("Sms", "answerMilliseconds", "400"); }

    static QStringList rows(const QString& select) {
        TZyQuery query = companyQuery();
        QStringList lines;
        for (query.ExecSQL(select); !query.atEnd(); query.next()) {
            QStringList cells;
            // A NULL gives an empty cell, so a message still under way ends in a bare bar.
            for (int field = 0; field < query.fieldCount(); ++field) cells << query.text(field);
            lines << cells.join(u'|');
        }
        return lines;
    }
    static QStringList history() { return rows("Select Mobile,[Name],Message,Ersal From HistorySMS Order By Id"); }

    QStringList sentTexts() const {  // "number:text"
        QStringList texts;
        for (const QByteArray& pdu : modem.messages) {
            const ShortMessage message = DecodePUD(pdu).value();
            texts << message.number + u':' + message.text;
        }
        return texts;
    }
    void refuseNumber(const QString& number) {
        // The null QByteArray lets the peer confirm as usual; a verdict of "" differs and leaves
        // the message unanswered.
        modem.verdict = [number](const QByteArray& pdu) {
            return DecodePUD(pdu)->number == number ? QByteArray("+CMS ERROR: 38") : QByteArray();
        };
    }

    // Three ticked persons and one that isn't.
    void fillGrid() {
        grid.addColumn();
        for (const char* name : {"Selected", "Mobile", "SubjectFreeName", "TS3", "Own"}) {
            TZyColumn& column = grid.addColumn();
            column.FieldName = column.DisplayName = name;
        }
        grid.setRowCount(5);
        for (int row = 1; row <= 4; ++row) {
            const QString digit = QString::number(row);
            grid.SetByField(u"Selected", row, row < 4 ? "*" : "");
            grid.SetByField(u"Mobile", row, "0912000000" + digit);
            grid.SetByField(u"SubjectFreeName", row, "N" + digit);
            // Row 1 has its own text; the ** of the others makes the run take the common text.
            grid.SetByField(u"Own", row, row == 1 ? "مانده" : "**");
        }
    }
    QString marks() const {  // a row each: S sent, ? in doubt, t ticked, ! ticked though it was sent
        QString text;
        for (int row = 1; row <= 4; ++row) {
            const QString sent = grid.GetByField(u"TS3", row);
            const bool ticked = !grid.GetByField(u"Selected", row).isEmpty();
            // A refused row 2 between two sent ones reads StS-, with the unticked row 4 as the
            // dash.
            text += !sent.isEmpty() && ticked ? "!" : sent == "*" ? "S" : !sent.isEmpty() ? sent : ticked ? "t" : "-";
        }
        return text;
    }

    // Must stand before user, which refers into it.
    OpenCompany company;
    FakeServices& user = company.windows;
    ModemPeer modem{"COM4"};
    GridTable grid{TableKind::RecordGrid};
};
