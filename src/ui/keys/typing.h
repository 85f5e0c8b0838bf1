#pragma once

class QInputMethodEvent;
class QKeyEvent;
class QObject;

namespace tindrel
{

bool isModifier(int key);             // Shift and the like, which are part of another press
bool isCommand(const QKeyEvent &key); // with Ctrl, Alt or Meta
bool isInText(QObject *focused);      // of ours, of a web page or of Qt's own panels
// Writes or changes what stands there. Return does only where a text has several lines, and else ends it.
bool editsText(const QKeyEvent &key, QObject *focused);
bool editsText(const QInputMethodEvent &event); // some only tell that nothing is put together

} // namespace tindrel
