import { AppRegistry } from "react-native-web";
import { bridge, frameConnection } from "./bridge";
import { DeviceEventEmitter, handleBackPress } from "./system";
import { cancelTouches, startTouchEmulation } from "./touchEmulation";

interface MountRequest {
  component: string;
  props: Record<string, unknown>;
}

/** Longer than the keyboard's slide-out animation. */
const LAST_FRAME_DURATION_MS = 300;

const addPhoneEventListener = (event: string, handler: (payload: never) => void) =>
  DeviceEventEmitter.addListener(event, handler);

/**
 * Connects an app's iframe to the simulated phone: touches, focus, mounting and the back button.
 * Must be called after the app's script has run.
 */
export function startAppFrame(): void {
  if (!frameConnection || !bridge) {
    throw new Error(
      "This page works only within the phone simulator. Open the simulator's start page instead.",
    );
  }
  const { onBackNotHandled, onComponentsRegistered } = frameConnection;
  startTouchEmulation();

  // Keep the focus in the text field when the user clicks elsewhere.
  window.addEventListener(
    "mousedown",
    (event) => {
      if (!(event.target as Element).matches("input, textarea")) event.preventDefault();
    },
    true,
  );

  // React detects caret movements only if the event comes from the document itself, so send it
  // again from there.
  document.addEventListener("selectionchange", (event) => {
    if (event.target !== document) document.dispatchEvent(new Event("selectionchange"));
  });

  const unmountCallbacks = new Map<string, () => void>();
  addPhoneEventListener("mountRoot", ({ component, props }: MountRequest) => {
    const container = document.createElement("div");
    container.className = "root";
    container.dataset.component = component;
    document.body.append(container);
    const options = { rootTag: container, initialProps: props };
    const root = AppRegistry.runApplication(component, options);
    unmountCallbacks.set(component, () => {
      root.unmount();
      container.remove();
    });
  });
  addPhoneEventListener("unmountRoot", ({ component }: { component: string }) => {
    unmountCallbacks.get(component)?.();
    unmountCallbacks.delete(component);
  });
  addPhoneEventListener("hardwareBackPress", () => {
    if (!handleBackPress()) onBackNotHandled();
  });
  addPhoneEventListener("cancelTouches", cancelTouches);

  let lastFrame: HTMLElement | undefined;
  addPhoneEventListener("onKeyboardWillHide", () => {
    lastFrame = showLastFrame();
  });
  addPhoneEventListener("onKeyboardWillShow", () => lastFrame?.remove());

  onComponentsRegistered(AppRegistry.getAppKeys());
}

/**
 * Shows a copy of the keyboard while it slides out. The app removes its content as soon as it is
 * hidden, but Android doesn't redraw a window that is closing.
 */
function showLastFrame(): HTMLElement | undefined {
  const copy = document.querySelector(".root")?.cloneNode(true) as HTMLElement | undefined;
  if (!copy) return undefined;
  copy.inert = true;
  document.body.append(copy);
  // The app's own timers stop while it is in the background.
  window.parent.setTimeout(() => copy.remove(), LAST_FRAME_DURATION_MS);
  return copy;
}
