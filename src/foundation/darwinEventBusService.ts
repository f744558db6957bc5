import { EventEmitter } from "./EventEmitter";
import { onNativeEvent } from "./native/events";
import { NotificationBusModule } from "./native/NotificationBusModule";

/** All events that the two apps send each other. */
export type BusEvent =
  // A shared record has changed, and the other app must read it again.
  | "onUserInfoUpdate"
  | "onVoiceRecorderStateUpdate"
  | "onMicrophoneRecorderStateUpdate"
  | "onImportantNotificationUpdate"
  | "onAppOnboardingStateUpdate"
  | "onMainAppStateUpdate"
  | "onInterfaceLanguageUpdate"
  // Whether the other app is running, and whether it is visible.
  | "onPingMainApp"
  | "onMainAppPong"
  | "onPingKeyboardApp"
  | "onKeyboardAppPong"
  | "onAppDidActive"
  | "onAppDidBackground"
  | "onKeyboardDidAppear"
  | "onKeyboardDidDisappear"
  // Commands to the keyboard, most of them for its recorder.
  | "onStartVoiceRecording"
  | "onStopVoiceRecording"
  | "onCancelVoiceRecording"
  | "onEnableAudioSending"
  | "onDisableAudioSending"
  | "onRetryAudioProcessing"
  | "onStartSilentDetection"
  | "onStopSilentDetection"
  | "onStopMicrophoneService"
  | "onKeyboardDebugSaveLog"
  | "onDeleteKeyboardSuggestInfo"
  | "onResetRewriteOnboardingInput";

/** Ends the subscription when it is called, or when its `remove()` is called. */
export type BusSubscription = (() => void) & { remove(): void };

/** A returned promise isn't awaited. */
export type BusListener = () => unknown;

const PING_EVENTS = {
  main: { ping: "onPingMainApp", pong: "onMainAppPong" },
  keyboard: { ping: "onPingKeyboardApp", pong: "onKeyboardAppPong" },
} as const;

/**
 * Sends events without data between the two apps. The sender's own listeners receive the event,
 * too. Listeners that subscribe after an event never receive it.
 */
export class DarwinEventBusService {
  readonly #listeners = new EventEmitter<Record<BusEvent, []>>();

  constructor() {
    onNativeEvent("notification", ({ name }) => this.#listeners.emit(name as BusEvent));
  }

  /** Resolves when the event has been sent, even if no app is listening. */
  async emit(event: BusEvent): Promise<void> {
    await NotificationBusModule.post(event);
  }

  addListener(event: BusEvent, listener: BusListener): BusSubscription {
    return createSubscription(this.#listeners.addListener(event, listener));
  }

  removeListener(event: BusEvent, listener: BusListener): void {
    this.#listeners.removeListener(event, listener);
  }

  once(event: BusEvent, listener: BusListener): BusSubscription {
    return createSubscription(this.#listeners.once(event, listener));
  }

  /** Resolves to whether the other app responds. The keyboard responds only while it is visible. */
  pingApp(
    app: keyof typeof PING_EVENTS,
    { timeout = 500 }: { timeout?: number } = {},
  ): Promise<{ success: boolean }> {
    const { ping, pong } = PING_EVENTS[app];
    return new Promise((resolve) => {
      const finishPing = (success: boolean) => {
        clearTimeout(timer);
        stopWaiting();
        resolve({ success });
      };
      const stopWaiting = this.once(pong, () => finishPing(true));
      const timer = setTimeout(() => finishPing(false), timeout);
      this.emit(ping).catch(() => finishPing(false));
    });
  }
}

function createSubscription({ remove }: { remove(): void }): BusSubscription {
  return Object.assign(() => remove(), { remove });
}

export const darwinEventBusService = new DarwinEventBusService();
