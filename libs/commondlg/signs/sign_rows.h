// The rows of a list in which signs stand below their services, a little to the right. Who types the name of a sign
// finds it all the same.
#pragma once

#include <QRegularExpression>
#include <QStandardItemModel>

class SignRows : public QStandardItemModel {
public:
    using QStandardItemModel::QStandardItemModel;

    QModelIndexList match(const QModelIndex& start, int role, const QVariant& value, int hits,
                          Qt::MatchFlags flags) const override {
        if ((flags & Qt::MatchTypeMask) != Qt::MatchStartsWith)
            return QStandardItemModel::match(start, role, value, hits, flags);
        const QString typed = QStringLiteral("^ *") + QRegularExpression::escape(value.toString());
        flags = (flags & ~Qt::MatchFlags(Qt::MatchTypeMask)) | Qt::MatchRegularExpression;
        return QStandardItemModel::match(start, role, typed, hits, flags);
    }
};
