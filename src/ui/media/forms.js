// qmllint skip
// A posted form that opens a window would arrive there without its fields. It opens in its own place instead.
addEventListener("submit", event => {
    const form = event.target;
    const button = event.submitter;
    const target = button?.getAttribute("formtarget") || form.target;
    const method = button?.getAttribute("formmethod") || form.method;
    const isFrame = [...document.querySelectorAll("iframe, frame")].some(frame => frame.name === target);
    if (method.toLowerCase() !== "post" || isFrame || ["", "_self", "_parent", "_top"].includes(target.toLowerCase()))
        return;
    button?.removeAttribute("formtarget");
    form.target = "_self";
}, true);
