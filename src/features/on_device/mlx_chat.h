#pragma once

#include "services/language/mlx_llm_engine.h"

#include <QQmlParserStatus>

namespace tindrel
{

// What belongs to the page of the on-device chat as long as it is shown: its engine, whose model it begins to
// load at once.
class MLXChat : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(tindrel::MLXLLMEngine *llm READ llm CONSTANT)

public:
    using QObject::QObject;

    MLXLLMEngine *llm() const { return m_llm.get(); }

    Q_INVOKABLE void generate(const QString &prompt);
    Q_INVOKABLE static void copy(const QString &answer);

    void classBegin() override;
    void componentComplete() override;

private:
    void loadModel();

    std::unique_ptr<MLXLLMEngine> m_llm;
};

} // namespace tindrel
