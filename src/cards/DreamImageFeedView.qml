import Tindrel.Services
import Tindrel.Cards

FeedPage {
    feed: Feeds.generatedImagePaginator
}
