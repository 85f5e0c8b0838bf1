pragma Singleton
// qmllint skip
import QtQml
import QtWebEngine

// What sites keep on this machine, apart from everything that the application itself keeps or sends.
WebEngineProfile {
    storageName: "browser"
    httpUserAgent: "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.0 Safari/605.1.15"
    Component.onCompleted: offTheRecord = false // which Qt 6.8 refuses before there is a name
}
