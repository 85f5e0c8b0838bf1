#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QQuickItem>
#include <QQuickWindow>
#include <chrono>

namespace tindrel
{

// Tells whether an item can be seen, as far as the desktop says: not while it is hidden or scrolled out of view, its
// window is minimised or on another workspace, or something lies over the whole of it. What is there for the eye
// alone rests then.
//
//   OnScreen { id: screen; item: page }
//   OnScreen { item: overlay; covers: overlay.opacity === 1 }
class OnScreen : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem *item READ item WRITE setItem NOTIFY itemChanged)
    Q_PROPERTY(bool isSeen READ isSeen NOTIFY isSeenChanged)
    Q_PROPERTY(bool covers MEMBER m_covers NOTIFY coversChanged) // all else in its window
    QML_ELEMENT

public:
    explicit OnScreen(QObject *parent = nullptr);
    ~OnScreen() override;

    QQuickItem *item() const { return m_item; }
    void setItem(QQuickItem *item);
    bool isSeen() const { return m_isSeen; }
    void look();

    // Its window is busy with a frame. Whoever asks for the next one makes the main thread wait for this one, and with
    // it the keys, the pointer and a screen reader. What moves by itself looks again after a pause. It is false while
    // something is animated, for which frame follows frame anyway: there would never be a moment.
    bool isPainting() const;
    static constexpr std::chrono::milliseconds pause{4};

signals:
    void itemChanged();
    void isSeenChanged();
    void coversChanged();

private:
    bool eventFilter(QObject *window, QEvent *event) override;
    void followWindow();
    bool isScrolledAway() const;
    bool isCovered() const;

    QPointer<QQuickItem> m_item;
    QPointer<QQuickWindow> m_window;
    bool m_covers = false;
    bool m_isSeen = false;
    QElapsedTimer m_painting; // since a frame was begun, until it is done
};

} // namespace tindrel
