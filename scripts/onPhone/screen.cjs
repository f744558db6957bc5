// What React Native draws with on a phone. Says "drawn" as soon as a page has its styles.
const copy = ({ view, props }, children, changes) => ({
  view,
  props: Object.assign({}, props, changes),
  children,
});
const nothing = () => {};
globalThis.nativeFabricUIManager = {
  createNode: (_tag, view, _root, props) => ({ view, props: props || {}, children: [] }),
  cloneNodeWithNewChildren: (node) => copy(node, []),
  cloneNodeWithNewProps: (node, changes) => copy(node, node.children, changes),
  cloneNodeWithNewChildrenAndProps: (node, changes) => copy(node, [], changes),
  appendChild: (parent, child) => parent.children.push(child),
  createChildSet: () => [],
  appendChildToSet: (set, child) => set.push(child),
  completeRoot: (_root, page) => look(page),
  registerEventHandler: nothing,
  unstable_getCurrentEventPriority: () => 0,
};
globalThis.RN$Bridgeless = true;
globalThis.nativeModuleProxy = {};
const callable = {};
globalThis.RN$registerCallableModule = (name, load) => {
  callable[name] = load;
};

// The engine's timers know no waiting: each runs in its turn, and some ask for another for ever.
let timersLeft = 1000;
const { setTimeout: begin, clearTimeout: end } = globalThis;
globalThis.setTimeout = (run) => (timersLeft-- > 0 ? begin(run) : 0);
globalThis.clearTimeout = (timer) => timer && end(timer);
globalThis.requestAnimationFrame = (draw) => setTimeout(() => draw(Date.now()));
globalThis.cancelAnimationFrame = clearTimeout;
globalThis.setInterval = globalThis.clearInterval = nothing;

/** Logo and microphone stand in the middle of their page, unless that has lost its styles. */
const hasMiddle = ({ props, children }) =>
  (props.alignItems === "center" && props.justifyContent === "center") || children.some(hasMiddle);

function look(page) {
  if (timersLeft <= 0 || !page.some(hasMiddle)) return;
  timersLeft = 0;
  print("drawn");
}

globalThis.drawOnPhone = (component) =>
  callable.AppRegistry().runApplication(component, { rootTag: 1, initialProps: {} }, 1);
