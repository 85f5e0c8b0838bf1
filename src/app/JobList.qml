pragma ComponentBehavior: Bound
import QtQuick
import Tindrel.Services
import Tindrel.Ui

// The running jobs, beside the tabs.
Column {
    id: jobs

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

            width: jobs.width
            visible: !model.isUpload // those have a panel of their own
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
