// qmllint skip
// Lets a page look like glass: every element loses its ground, and what is raised above the page gets a frosted one.
// Calling it again changes the colours.

const raisedNames = new Set(["header", "nav", "navigation", "footer", "button", "menu", "sticky", "searchform",
                             "masthead", "popup", "needsclick"]);
const waiting = new Set(); // elements without a style yet
const kept = new WeakSet(); // elements on a picture, which stay as the page made them
let colors = null;

function isRaised(element) {
    const name = element.nodeName.toLowerCase();
    return raisedNames.has(name) || raisedNames.has((element.getAttribute("id") ?? "").toLowerCase())
        || (name !== "a" && getComputedStyle(element).boxShadow !== "none");
}

// A small mark beside a text is no ground of it.
function hasPicture(element) {
    const style = getComputedStyle(element);
    return style.backgroundImage !== "none" && (style.backgroundRepeat !== "no-repeat" || element.offsetHeight > 64);
}

// What to do with an element, in the order of the page.
function planFor(element) {
    if (kept.has(element) || kept.has(element.parentElement)) {
        kept.add(element);
        return {};
    }
    if (element === document.documentElement || element === document.body)
        return { ...colors.plain, backgroundImage: "none", colorScheme: colors.scheme };
    if (hasPicture(element)) {
        kept.add(element);
        const { color, colorScheme } = getComputedStyle(element); // and not those of the glass around it
        return { color, colorScheme };
    }
    if (["OPTION", "OPTGROUP"].includes(element.nodeName))
        return colors.solid; // for the list that opens over the page
    return isRaised(element) ? colors.raised : colors.plain;
}

function undress(element) {
    kept.delete(element);
    for (const property in colors.raised) {
        if (element.style)
            element.style[property] = "";
    }
}

// All questions come before all changes: each answer after a change would lay out the page anew.
function dressWaiting() {
    const elements = [...waiting].filter(element => element.isConnected && element.style);
    waiting.clear();
    const plans = elements.map(planFor);
    elements.forEach((element, index) => Object.assign(element.style, plans[index]));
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
    const plain = { backgroundColor: `rgba(${ground}, 0.0)`, color: `rgba(${text}, 0.8)` };
    colors = {
        plain,
        raised: { ...plain, backgroundColor: `rgba(${ground}, 0.42)`, backdropFilter: "blur(11px)", borderRadius: "14px" },
        solid: { backgroundColor: `rgb(${ground})`, color: `rgb(${text})` },
        scheme: isDark ? "dark" : "light", // for scroll bars and form controls
    };
    dressLater(document);
    if (!isFirst)
        return;
    new MutationObserver(changes => changes.forEach(change => change.addedNodes.forEach(dressLater)))
        .observe(document, { childList: true, subtree: true });
    // A style sheet that comes late decides what has a shadow or a picture.
    document.addEventListener("load", event => {
        if (event.target.nodeName !== "LINK")
            return;
        document.querySelectorAll("*").forEach(undress);
        dressLater(document);
    }, true);
}
