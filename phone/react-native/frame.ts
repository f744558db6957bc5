import { AppRegistry } from "react-native-web";
import { bridge, frame } from "./bridge";
import { DeviceEventEmitter, handleBack } from "./system";
import { cancelTouches, startTouches } from "./touches";

interface MountRequest {
  component: string;
  props: Record<string, unknown>;
}

const on = (event: string, handler: (payload: never) => void) =>
  DeviceEventEmitter.addListener(event, handler);

/** What a device does around an app's script, once that has run. */
export function startFrame(): void {
  if (!frame || !bridge) {
    throw new Error("This page is a part of the phone: open the phone instead.");
  }
  const { backNotHandled, registered } = frame;
  startTouches();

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

  const unmount = new Map<string, () => void>();
  on("mountRoot", ({ component, props }: MountRequest) => {
    const place = document.createElement("div");
    place.className = "root";
    place.dataset.component = component;
    document.body.append(place);
    const options = { rootTag: place, initialProps: props };
    const root = AppRegistry.runApplication(component, options);
    unmount.set(component, () => {
      root.unmount();
      place.remove();
    });
  });
  on("unmountRoot", ({ component }: { component: string }) => {
    unmount.get(component)?.();
    unmount.delete(component);
  });
  on("hardwareBackPress", () => {
    if (!handleBack()) backNotHandled();
  });
  on("cancelTouches", cancelTouches);

  registered(AppRegistry.getAppKeys());
}
