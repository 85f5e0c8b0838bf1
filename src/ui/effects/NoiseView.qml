import QtQuick

// A slow play of colours.
TimeShader {
    name: "Rainbow Noise"
}
