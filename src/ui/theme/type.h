#pragma once

#include "core/text.h"

#include <QFont>
#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// Text styles. A Label takes them one by one; other items take a whole font:
//
//   font: Type.font(Type.Title3, Type.Serif, Font.Bold)
class Type : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    enum Style {
        LargeTitle,
        Title,
        Title2,
        Title3,
        Headline,
        Body,
        Callout,
        Subheadline,
        Footnote,
        Caption,
        Caption2
    };
    Q_ENUM(Style)

    enum Design { Sans, Serif, Monospaced, Rounded };
    Q_ENUM(Design)

    enum Kerning { Narrow, Regular, Wide };
    Q_ENUM(Kerning)

    enum Weight { StyleWeight = 0 }; // the weight that belongs to the style; others are Font.Bold and so on
    Q_ENUM(Weight)

    Q_INVOKABLE static QFont font(Style style, Design design = Sans, int weight = StyleWeight,
                                  Kerning kerning = Narrow, bool italic = false);
    Q_INVOKABLE static QStringList characters(const QString &text) { return tindrel::characters(text); }
};

} // namespace tindrel
