/** Runs in each app's frame after the app's entry: what a device does around an app's script. */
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

if (!frame || !bridge) throw new Error("This page is a part of the phone: open the phone instead.");
const { backNotHandled, registered } = frame;

startTouches();

// React hears of a moved caret only from the document.
document.addEventListener("selectionchange", (event) => {
  if (event.target !== document) document.dispatchEvent(new Event("selectionchange"));
});

on("mountRoot", ({ component, props }: MountRequest) => {
  const root = document.createElement("div");
  root.className = "root";
  root.dataset.component = component;
  document.body.append(root);
  AppRegistry.runApplication(component, { rootTag: root, initialProps: props });
});
on("unmountRoot", ({ component }: { component: string }) => {
  const root = document.querySelector(`[data-component="${component}"]`);
  if (!root) return;
  AppRegistry.unmountApplicationComponentAtRootTag(root);
  root.remove();
});
on("hardwareBackPress", () => {
  if (!handleBack()) backNotHandled();
});
on("cancelTouches", cancelTouches);

registered(AppRegistry.getAppKeys());
