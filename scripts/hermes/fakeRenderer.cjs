// What React Native draws with on a phone. Says "drawn" as soon as a page has its styles.
const copyNode = ({ view, props }, children, changes) => ({
  view,
  props: Object.assign({}, props, changes),
  children,
});
const noop = () => {};
globalThis.nativeFabricUIManager = {
  createNode: (_tag, view, _root, props) => ({ view, props: props || {}, children: [] }),
  cloneNodeWithNewChildren: (node) => copyNode(node, []),
  cloneNodeWithNewProps: (node, changes) => copyNode(node, node.children, changes),
  cloneNodeWithNewChildrenAndProps: (node, changes) => copyNode(node, [], changes),
  appendChild: (parent, child) => parent.children.push(child),
  createChildSet: () => [],
  appendChildToSet: (set, child) => set.push(child),
  completeRoot: (_root, page) => reportFirstRender(page),
  registerEventHandler: noop,
  unstable_getCurrentEventPriority: () => 0,
};
globalThis.RN$Bridgeless = true;
globalThis.nativeModuleProxy = {};
const callableModules = {};
globalThis.RN$registerCallableModule = (name, load) => {
  callableModules[name] = load;
};

// The engine's timers know no waiting: each runs in its turn, and some ask for another for ever.
let remainingTimers = 1000;
const { setTimeout: originalSetTimeout, clearTimeout: originalClearTimeout } = globalThis;
globalThis.setTimeout = (run) => (remainingTimers-- > 0 ? originalSetTimeout(run) : 0);
globalThis.clearTimeout = (timer) => timer && originalClearTimeout(timer);
globalThis.requestAnimationFrame = (draw) => setTimeout(() => draw(Date.now()));
globalThis.cancelAnimationFrame = clearTimeout;
globalThis.setInterval = globalThis.clearInterval = noop;

/** Logo and microphone stand in the middle of their page, unless that has lost its styles. */
const hasCenteredView = ({ props, children }) =>
  (props.alignItems === "center" && props.justifyContent === "center") ||
  children.some(hasCenteredView);

function reportFirstRender(page) {
  if (remainingTimers <= 0 || !page.some(hasCenteredView)) return;
  remainingTimers = 0;
  print("drawn");
}

globalThis.renderApp = (component) =>
  callableModules.AppRegistry().runApplication(component, { rootTag: 1, initialProps: {} }, 1);
