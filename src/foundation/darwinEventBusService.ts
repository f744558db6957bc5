import { EventEmitter } from "./EventEmitter";
import { onNativeEvent } from "./native/events";
import { NotificationBusModule } from "./native/NotificationBusModule";

/** All events that the two apps can send each other. */
export type BusEvent =
  // A shared record has changed. The other app must read it again.
  | "onUserInfoUpdate"
  | "onVoiceRecorderStateUpdate"
  | "onMicrophoneRecorderStateUpdate"
  | "onImportantNotificationUpdate"
  | "onAppOnboardingStateUpdate"
  | "onMainAppStateUpdate"
  | "onInterfaceLanguageUpdate"
  // Ping the other app, or report that an app has been shown or hidden.
  | "onPingMainApp"
  | "onMainAppPong"
  | "onPingKeyboardApp"
  | "onKeyboardAppPong"
  | "onAppDidActive"
  | "onAppDidBackground"
  | "onKeyboardDidAppear"
  | "onKeyboardDidDisappear"
  // Commands to the keyboard. Most of them control its recorder.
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

/** To unsubscribe, call the subscription itself or its `remove()` method. */
export type BusSubscription = (() => void) & { remove(): void };

/** May be async, but the event bus doesn't wait for the promise. */
export type BusListener = () => unknown;

const PING_EVENTS = {
  main: { ping: "onPingMainApp", pong: "onMainAppPong" },
  keyboard: { ping: "onPingKeyboardApp", pong: "onKeyboardAppPong" },
} as const;

/**
 * Event bus between the two apps. Events carry no data. They also reach the sender's own listeners,
 * but aren't replayed to listeners that subscribe later.
 */
export class DarwinEventBusService {
  readonly #listeners = new EventEmitter<Record<BusEvent, []>>();

  constructor() {
    onNativeEvent("notification", ({ name }) => this.#listeners.emit(name as BusEvent));
  }

  /** Sends an event. Resolves when it has been sent, even if no app is listening. */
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

  /**
   * Checks whether the other app responds within `timeout` milliseconds. The keyboard responds only
   * while it is visible.
   */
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
