import { NativeEventEmitter } from "react-native";
import type { AppLaunchEvents } from "./AppLaunchModule";
import type { KeyboardServiceEvents } from "./KeyboardServiceModule";
import type { NotificationBusEvents } from "./NotificationBusModule";
import type { AudioRecorderEvents } from "./QVAudioRecorderModule";
import type { ReachabilityEvents } from "./ReachabilityModule";

/**
 * All events of the native modules. Event names must be unique across modules, because React Native
 * doesn't report which module has sent an event.
 */
interface NativeEvents
  extends AppLaunchEvents,
    NotificationBusEvents,
    KeyboardServiceEvents,
    ReachabilityEvents,
    AudioRecorderEvents {}

const emitter = new NativeEventEmitter();

export function onNativeEvent<Name extends keyof NativeEvents>(
  name: Name,
  handler: (payload: NativeEvents[Name]) => void,
): { remove(): void } {
  return emitter.addListener(name, handler as (payload: unknown) => void);
}
