/*
 * Ties the life of an on-device language model to a QML element: the engine is made when QML
 * begins the element, and loading starts once its properties are set.
 */
#include "features/on_device/mlx_chat.h"

#include "services/qml_instance.h"

#include <QClipboard>
#include <QGuiApplication>

namespace tindrel
{

void MLXChat::classBegin()
{
    // The job board and the heavy models are provided by the QML engine.
    QQmlEngine *engine = qmlEngine(this);
    m_llm = std::make_unique<MLXLLMEngine>(*provided<JobBoard>(engine), *provided<HeavyModels>(engine));
}

void MLXChat::componentComplete()
{
    loadModel();
}

void MLXChat::loadModel()
{
    launch(m_llm->load(), "loading of the language model");
}

void MLXChat::generate(const QString &prompt)
{
    launch(m_llm->generate(prompt), "answer");
}

void MLXChat::copy(const QString &answer)
{
    QGuiApplication::clipboard()->setText(answer);
}

} // namespace tindrel
