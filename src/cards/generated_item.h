#pragma once

#include "records/creation.h"

#include <QQmlParserStatus>
#include <QUrl>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

class Cards;

// One creation, as its card shows it and acts on it. The record comes from a library, or with its author from a
// feed:
//
//   GeneratedItem { id: item; record: cell.record }
//   Button { text: qsTr("Publish"); busy: item.working; onClicked: item.publish() }
class GeneratedItem : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(QVariant record READ record WRITE setRecord NOTIFY changed REQUIRED)
    Q_PROPERTY(bool isVideo READ isVideo NOTIFY changed)
    Q_PROPERTY(bool is360 READ is360 NOTIFY changed)
    Q_PROPERTY(QUrl pictureURL READ pictureURL NOTIFY changed)
    Q_PROPERTY(QUrl videoURL READ videoURL NOTIFY changed)
    Q_PROPERTY(QString name READ name NOTIFY changed) // as it is read out
    Q_PROPERTY(QString prompt READ prompt NOTIFY changed)
    Q_PROPERTY(QString negativePrompt READ negativePrompt NOTIFY changed)
    Q_PROPERTY(bool showsPrompt READ showsPrompt NOTIFY changed)
    Q_PROPERTY(QString renderDetails READ renderDetails NOTIFY changed)
    Q_PROPERTY(bool detailsQuotePrompt READ detailsQuotePrompt NOTIFY changed)
    Q_PROPERTY(QString createdOn READ createdOn NOTIFY changed)
    Q_PROPERTY(QString seed READ seed NOTIFY changed)
    Q_PROPERTY(bool isLocal READ isLocal NOTIFY changed)     // its file is on this machine
    Q_PROPERTY(bool isOwn READ isOwn NOTIFY changed)         // made by the user
    Q_PROPERTY(bool reusable READ reusable CONSTANT)         // there is a studio to use it in
    Q_PROPERTY(bool published READ published NOTIFY changed) // on the public feed
    Q_PROPERTY(bool working READ working NOTIFY changed)     // being published, withdrawn or deleted
    Q_PROPERTY(QString authorName READ authorName NOTIFY changed)
    Q_PROPERTY(QString authorUsername READ authorUsername NOTIFY changed)
    Q_PROPERTY(QUrl authorPicture READ authorPicture NOTIFY changed)

public:
    using QObject::QObject;

    const QVariant &record() const { return m_given; }
    void setRecord(const QVariant &record);

    bool isVideo() const { return m_creation.kind == Creation::video; }
    bool is360() const { return m_creation.is360; }
    QUrl pictureURL() const;
    QUrl videoURL() const;
    QString name() const;
    QString prompt() const;
    QString negativePrompt() const;
    bool showsPrompt() const;
    QString renderDetails() const;
    bool detailsQuotePrompt() const;
    QString createdOn() const;
    QString seed() const;
    bool isLocal() const { return m_isLocal; }
    bool isOwn() const;
    bool reusable() const;
    bool published() const;
    bool working() const;
    QString authorName() const;
    QString authorUsername() const;
    QUrl authorPicture() const;

    // Only while it is `reusable`
    Q_INVOKABLE void useSeed();
    Q_INVOKABLE void useSettings();
    Q_INVOKABLE void useAsStartingImage();
    Q_INVOKABLE void useAsControl();
    Q_INVOKABLE void createVideo();

    // Publication
    Q_INVOKABLE void publish();
    Q_INVOKABLE void withdraw();
    Q_INVOKABLE void remove();
    Q_INVOKABLE void report();
    Q_INVOKABLE void showAuthor();

    // Beyond the application
    Q_INVOKABLE void openFullSize();
    Q_INVOKABLE void showInFolder();
    Q_INVOKABLE void copy();
    Q_INVOKABLE void copyText();
    Q_INVOKABLE void saveAs();
    Q_INVOKABLE void sendByMail();
    Q_INVOKABLE void setDesktopPicture();

signals:
    void changed();

private:
    void classBegin() override;
    void componentComplete() override {}
    void update(); // to what the library holds now

    bool mayReadPrompt() const;
    QString joined(QString PromptSet::*text) const;
    QString shareText() const;

    Cards *m_cards = nullptr;
    QVariant m_given;
    Creation m_creation;
    bool m_isLocal = false;
};

} // namespace tindrel
