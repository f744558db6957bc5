import { AppRegistry } from "react-native-web";
import { bridge, frameConnection } from "./bridge";
import { DeviceEventEmitter, handleBackPress } from "./system";
import { cancelTouches, startTouchEmulation } from "./touchEmulation";

interface MountRequest {
  component: string;
  props: Record<string, unknown>;
}

const onPhoneEvent = (event: string, handler: (payload: never) => void) =>
  DeviceEventEmitter.addListener(event, handler);

/** What a device does around an app's script, once that has run. */
export function startAppFrame(): void {
  if (!frameConnection || !bridge) {
    throw new Error("This page is a part of the phone: open the phone instead.");
  }
  const { onBackNotHandled, onComponentsRegistered } = frameConnection;
  startTouchEmulation();

  // The field that is written in keeps the focus until another one gets it.
  window.addEventListener(
    "mousedown",
    (event) => {
      if (!(event.target as Element).matches("input, textarea")) event.preventDefault();
    },
    true,
  );

  // React hears of a moved caret only from the document.
  document.addEventListener("selectionchange", (event) => {
    if (event.target !== document) document.dispatchEvent(new Event("selectionchange"));
  });

  const unmountCallbacks = new Map<string, () => void>();
  onPhoneEvent("mountRoot", ({ component, props }: MountRequest) => {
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
  onPhoneEvent("unmountRoot", ({ component }: { component: string }) => {
    unmountCallbacks.get(component)?.();
    unmountCallbacks.delete(component);
  });
  onPhoneEvent("hardwareBackPress", () => {
    if (!handleBackPress()) onBackNotHandled();
  });
  onPhoneEvent("cancelTouches", cancelTouches);

  onComponentsRegistered(AppRegistry.getAppKeys());
}
