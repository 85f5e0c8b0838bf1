pragma Singleton
// qmllint skip
import QtWebEngine

// What sites keep on this machine, apart from everything that the application itself keeps or sends.
WebEngineProfile {
    storageName: "browser"
    offTheRecord: false
    httpUserAgent: "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.0 Safari/605.1.15"
}
