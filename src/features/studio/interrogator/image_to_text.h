#pragma once

#include "records/prediction.h"
#include "services/dream_engine.h"
#include "services/loading.h"
#include "services/qml_instance.h"

#include <QImage>

namespace tindrel
{

class Presenter;
class Prompts;
class Uploads;

// Has the service describe a picture, and makes the text the prompt of the next one. The picture chosen last
// counts.
class ImageToText : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(tindrel::Loading *loading READ loading CONSTANT) // of the text
    Q_PROPERTY(QImage image READ image NOTIFY changed)          // what was chosen
    Q_PROPERTY(QString result READ result NOTIFY changed)

public:
    ImageToText(RequestClient &client, Uploads &uploads, Presenter &presenter, Prompts &prompts,
                QObject *parent = nullptr);
    static ImageToText *create(QQmlEngine *engine, QJSEngine *);

    Q_INVOKABLE void selectImage();
    Q_INVOKABLE void usePrompt(); // as the words of the one that is edited; closes the page
    Q_INVOKABLE void startOver(); // ends what is under way; so does leaving the page

    Loading *loading() { return &m_loading; }
    const QImage &image() const { return m_image; }
    QString result() const;

signals:
    void changed();

private:
    QCoro::Task<> select();
    QCoro::Task<QString> describe(QImage image, Latest::Ticket choice);
    void begin(const QImage &image);
    void followPage();

    Uploads &m_uploads;
    Presenter &m_presenter;
    Prompts &m_prompts;
    ReplicateDreamEngine<Replicate::ClipInterrogator> m_engine;
    Latest m_choice; // of a picture
    Loading m_loading;
    QImage m_image;
};

} // namespace tindrel
