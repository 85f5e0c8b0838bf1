#pragma once

// The application creates its long-lived objects and hands them to QML, where each is known by its type:
//
//   Router router;
//   provide(engine, &router);              // C++, before QML is loaded
//   Router.open("chat")                    // QML, after `import Tindrel.Services`
//
// Such a type is declared with QML_ELEMENT, QML_SINGLETON and TINDREL_PROVIDED(Type). One that can be made
// without arguments is named in qml_singletons.h instead: QML would make itself another one.

#include <QQmlEngine>

namespace tindrel
{

template <typename T>
void provide(QQmlEngine &engine, T *object)
{
    engine.setProperty(T::staticMetaObject.className(), QVariant::fromValue<QObject *>(object));
}

template <typename T>
T *provided(QQmlEngine *engine)
{
    const QVariant given = engine->property(T::staticMetaObject.className());
    auto *object = qobject_cast<T *>(qvariant_cast<QObject *>(given));
    if (!object)
        qFatal("Nobody provided a %s to this QML engine", T::staticMetaObject.className());
    QJSEngine::setObjectOwnership(object, QJSEngine::CppOwnership);
    return object;
}

} // namespace tindrel

#define TINDREL_PROVIDED(Type)                                                                               \
public:                                                                                                      \
    static Type *create(QQmlEngine *engine, QJSEngine *)                                                     \
    {                                                                                                        \
        static_assert(!std::is_default_constructible_v<Type>, "name it in services/qml_singletons.h");       \
        return tindrel::provided<Type>(engine);                                                              \
    }                                                                                                        \
                                                                                                             \
private:
