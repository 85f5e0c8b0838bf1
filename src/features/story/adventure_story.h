/*
 * Gives QML the text and date of a story kept as a copy, both announced by one signal, and two
 * ways to pass the text on.
 */
#pragma once

#include "records/adventure.h"
#include "services/qml_instance.h"

#include <QObject>

namespace tindrel
{

class Cards;

// The story that the studio panel shows, and where it can go.
class AdventureStory : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString text READ text NOTIFY changed)
    Q_PROPERTY(QString createdOn READ createdOn NOTIFY changed)

public:
    explicit AdventureStory(Cards &cards);
    static AdventureStory *create(QQmlEngine *engine, QJSEngine *);

    // Refers to m_story, which the next story overwrites.
    const QString &text() const { return m_story.story; }
    QString createdOn() const;

    Q_INVOKABLE void copy();
    Q_INVOKABLE void sendByMail();

signals:
    void changed();

private:
    void followPanel();

    // Not owned; has to outlive this object.
    Cards &m_cards;
    Adventure::Global m_story;
};

} // namespace tindrel
