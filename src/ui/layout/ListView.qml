import QtQuick as Quick

// Its model may change at any time. Rows beside the view aren't made ahead: a reset meanwhile would end the process (Qt
// 6.4.2).
Quick.ListView {
    cacheBuffer: 0
}
