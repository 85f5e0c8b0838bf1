pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Services
import Tindrel.Ui

// The running jobs on one side of the tabs: each second one stands on the other side. Stacked, they would cover what
// the page has above its tabs.
Column {
    id: jobs

    required property int side // 0 has the first one

    width: Math.min(368, PageMargins.besideTabs - 18)
    spacing: Theme.spacing
    add: Transition {
        NumberMotion { property: "y"; from: 80; curve: Motion.smooth }
    }
    move: Transition {
        NumberMotion { property: "y"; curve: Motion.smooth }
    }

    Repeater {
        model: JobBoard

        StatusCard {
            required property var model
            required property int index

            width: jobs.width
            visible: index % 2 === jobs.side && !model.isUpload // those have a panel of their own
            title: model.title
            state: model.state
            fraction: model.fraction
            text: model.text
            canCancel: model.canCancel
            onCancelled: JobBoard.cancel(model.jobId)
            onDismissed: JobBoard.dismiss(model.jobId)
        }
    }
}
