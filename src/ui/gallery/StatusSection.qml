import QtQuick
import QtQuick.Layouts
import Tindrel.Services
import Tindrel.Ui

ColumnLayout {
    Layout.fillWidth: true
    spacing: 36

    component Example: Panel {
        id: example

        required property var toast

        implicitWidth: view.implicitWidth
        implicitHeight: view.implicitHeight
        border.width: 1
        border.color: Theme.line

        ToastView {
            id: view
            anchors.fill: parent
            toast: example.toast
        }
    }

    GallerySection {
        title: "Toasts"
        gap: 16

        Example {
            toast: ({ kind: Toast.Confirmation, headline: "Clear Cache?", iconImage: "trash", startValue: 0,
                message: "You will lose all cached videos and projects. Proceed with caution." })
        }
        Example {
            toast: ({ kind: Toast.Text, headline: "Name", message: "A name for the album", iconImage: "",
                startValue: 0 })
        }
        Example {
            toast: ({ kind: Toast.Number, headline: "Seed", message: "Seed", iconImage: "drop", startValue: 0.3 })
        }
        Example {
            toast: ({ kind: Toast.Selection, headline: "Export", message: "", iconImage: "square.and.arrow.up",
                startValue: 0, selections: [{ title: "Picture", image: "photo" }, { title: "Video", image: "play" }] })
        }
        Example {
            toast: ({ kind: Toast.Message, headline: "Cleared Cache", message: "Successfully cleared cache.",
                iconImage: "checkmark.circle", startValue: 0 })
        }
    }

    GallerySection {
        title: "Jobs and banners"
        gap: 16

        StatusCard { title: "Rendering"; state: JobStatus.InProgress; fraction: 0.456 }
        StatusCard { title: "Unpacking the model"; state: JobStatus.InProgressIndefinite; canCancel: true }
        StatusCard { title: "Download"; state: JobStatus.Error; text: "The server closed the connection." }
        NotificationView {
            notification: ({ notificationType: NotificationItem.Success, headline: "Video was deleted.", message: "",
                iconImage: "trash" })
        }
        NotificationView {
            notification: ({ notificationType: NotificationItem.Error, headline: "Could not delete image",
                message: "Please try again.", iconImage: "trash.slash" })
        }
    }

    GallerySection {
        title: "The window's bars"

        Specimen {
            name: "From edge to edge, in the application's window"
            Toggle {
                width: 200
                text: "Full-width bars"
                checked: fullWidth.value
                onToggled: fullWidth.value = checked

                StoredValue { id: fullWidth; key: "full_width_bars" }
            }
        }
    }

    GallerySection {
        title: "Waiting"

        Specimen {
            name: "Shimmer"
            Shimmer {
                width: 200
                height: 120
                Rectangle { anchors.fill: parent; radius: Theme.mediumRadius; color: Theme.lightGray }
            }
        }
        Specimen {
            name: "LoadedView, while its content is on its way"
            LoadedView { width: 240; height: 120; loading: null; ready: false }
        }
        Specimen {
            name: "FullScreenSpinner"
            FullScreenSpinner { width: 200; height: 120 }
        }
        Specimen {
            name: "EdgeGlow"
            EdgeGlow { width: 200; height: 120; edgeColor: Theme.success }
        }
        Specimen {
            name: "IndicatorBar"
            IndicatorBar { width: 200; progress: 0.4 }
        }
    }

    GallerySection {
        title: "Messages"

        MessageCard {
            title: "Grace invites you"
            subtitle: "Harbours of the north"
            body: "Would you like to add pictures to this series?"
            imageURL: ""
            senderLabel: "Grace"
            senderImageURL: ""
            sent: "3/5 9:07pm"
            viewed: false
            actions: ["accept", "decline"]
        }
    }
}
