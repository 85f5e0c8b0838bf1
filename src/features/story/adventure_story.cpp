/*
 * Follows the studio panel and hands its story on as text. Each change of the panel runs
 * followPanel(), which takes a copy when the page is an adventure story and otherwise leaves the
 * last one in place. The copy and the mail both send what text() returns at that moment.
 */
#include "features/story/adventure_story.h"

#include "cards/cards.h"
#include "core/formats.h"
#include "services/presenter.h"

namespace tindrel
{

AdventureStory::AdventureStory(Cards &cards) : m_cards(cards)
{
    connect(&cards.presenter.studio, &StudioPanel::changed, this, &AdventureStory::followPanel);
    // A story opened before this object existed sends no signal for it, so the panel is read once
    // here.
    followPanel();
}

AdventureStory *AdventureStory::create(QQmlEngine *engine, QJSEngine *)
{
    return new AdventureStory(*provided<Cards>(engine));
}

void AdventureStory::followPanel()
{
    const auto &route = m_cards.presenter.studio.route();
    const auto *page = route ? std::get_if<studio::AdventureStory>(&*route) : nullptr;
    if (!page)
        return; // the panel fades away with its story
    m_story = page->story;
    emit changed();
}

QString AdventureStory::createdOn() const
{
    const QString date = m_story.createdDate
                             ? styledText(*m_story.createdDate, DateStyle::shortStyle, DateStyle::shortStyle)
                             : QString();
    return "Created on: " + date;
}

void AdventureStory::copy()
{
    m_cards.sharing.copyText(text());
}

void AdventureStory::sendByMail()
{
    m_cards.sharing.sendByMail(
        "Check out this AI Adventure!",
        "This was generated with the Tindrel App.  Download it and see what you create!\n\n" + text());
}

} // namespace tindrel
