// Replaces React Native's native renderer. Prints "rendered" as soon as the app has rendered a
// screen with its styles.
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

// In this engine, timers ignore their delay and fire at once, in order. The limit stops timers that
// restart themselves forever.
let remainingTimers = 1000;
const { setTimeout: originalSetTimeout, clearTimeout: originalClearTimeout } = globalThis;
globalThis.setTimeout = (run) => (remainingTimers-- > 0 ? originalSetTimeout(run) : 0);
globalThis.clearTimeout = (timer) => timer && originalClearTimeout(timer);
globalThis.requestAnimationFrame = (draw) => setTimeout(() => draw(Date.now()));
globalThis.cancelAnimationFrame = clearTimeout;
globalThis.setInterval = globalThis.clearInterval = noop;

/**
 * Whether the screen is rendered with its styles. The first screen of each app has a centred
 * element: the logo or the microphone.
 */
const hasCenteredView = ({ props, children }) =>
  (props.alignItems === "center" && props.justifyContent === "center") ||
  children.some(hasCenteredView);

function reportFirstRender(page) {
  if (remainingTimers <= 0 || !page.some(hasCenteredView)) return;
  remainingTimers = 0;
  print("rendered");
}

globalThis.renderApp = (component) =>
  callableModules.AppRegistry().runApplication(component, { rootTag: 1, initialProps: {} }, 1);
