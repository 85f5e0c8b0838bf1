// qmllint skip
// Lets a page look like glass: every element loses its ground, and what is raised above the page gets a frosted one.
// Calling it again changes the colours.

const raisedNames = new Set(["header", "nav", "navigation", "footer", "button", "menu", "sticky", "searchform",
                             "masthead", "popup", "needsclick"]);
const waiting = new Set(); // elements without a style yet
let colors = null;

function isRaised(element) {
    const name = element.nodeName.toLowerCase();
    return raisedNames.has(name) || raisedNames.has((element.getAttribute("id") ?? "").toLowerCase())
        || (name !== "a" && getComputedStyle(element).boxShadow !== "none");
}

function dress(element, raised) {
    const style = element.style;
    if (!style)
        return;
    style.backgroundColor = raised ? colors.raised : colors.plain;
    style.color = colors.text;
    if (element === document.documentElement)
        style.colorScheme = colors.scheme; // for scroll bars and form controls
    if (raised) {
        style.backdropFilter = "blur(11px)";
        style.borderRadius = "14px";
    }
}

// All questions come before all changes: each answer after a change would lay out the page anew.
function dressWaiting() {
    const elements = [...waiting].filter(element => element.isConnected);
    waiting.clear();
    const raised = elements.map(isRaised);
    elements.forEach((element, index) => dress(element, raised[index]));
}

// What changes within a frame is dressed at once, just before it is drawn.
function dressLater(root) {
    if (waiting.size === 0)
        requestAnimationFrame(dressWaiting);
    if (root instanceof Element)
        waiting.add(root);
    root.querySelectorAll?.("*").forEach(element => waiting.add(element));
}

function glass(isDark) {
    const [ground, text] = isDark ? ["0, 0, 0", "255, 255, 255"] : ["255, 255, 255", "0, 0, 0"];
    const isFirst = colors === null;
    colors = {
        scheme: isDark ? "dark" : "light",
        plain: `rgba(${ground}, 0.0)`,
        raised: `rgba(${ground}, 0.42)`,
        text: `rgba(${text}, 0.8)`,
    };
    dressLater(document);
    if (!isFirst)
        return;
    new MutationObserver(changes => changes.forEach(change => change.addedNodes.forEach(dressLater)))
        .observe(document, { childList: true, subtree: true });
    // A style sheet that comes late decides what has a shadow.
    document.addEventListener("load", event => {
        if (event.target.nodeName === "LINK")
            dressLater(document);
    }, true);
}
