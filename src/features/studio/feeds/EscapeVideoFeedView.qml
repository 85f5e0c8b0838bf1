import Tindrel.Services
import Tindrel.Studio

FeedPage {
    feed: Feeds.generatedVideoPaginator
    plays: true
}
