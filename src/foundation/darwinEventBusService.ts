import { EventEmitter } from "./EventEmitter";
import { onNativeEvent } from "./native/events";
import { NotificationBusModule } from "./native/NotificationBusModule";

/** Every event that the apps tell each other. */
export type BusEvent =
  // A shared record has changed: read it again.
  | "onUserInfoUpdate"
  | "onVoiceRecorderStateUpdate"
  | "onMicrophoneRecorderStateUpdate"
  | "onImportantNotificationUpdate"
  | "onAppOnboardingStateUpdate"
  | "onMainAppStateUpdate"
  | "onInterfaceLanguageUpdate"
  // Whether the other app is there.
  | "onPingMainApp"
  | "onMainAppPong"
  | "onPingKeyboardApp"
  | "onKeyboardAppPong"
  | "onAppDidActive"
  | "onAppDidBackground"
  | "onKeyboardDidAppear"
  | "onKeyboardDidDisappear"
  // What the keyboard is to do, most of it with its recorder.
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

/** Ends the subscription, called itself or by its `remove()`. */
export type BusSubscription = (() => void) & { remove(): void };

/** The bus starts it and does not wait for it. */
export type BusListener = () => unknown;

const PING_EVENTS = {
  main: { ping: "onPingMainApp", pong: "onMainAppPong" },
  keyboard: { ping: "onPingKeyboardApp", pong: "onKeyboardAppPong" },
} as const;

/**
 * Carries the names of events between the apps. The sender's own listeners hear
 * them too; who listens later never does.
 */
export class DarwinEventBusService {
  readonly #listeners = new EventEmitter<Record<BusEvent, []>>();

  constructor() {
    onNativeEvent("notification", ({ name }) => this.#listeners.emit(name as BusEvent));
  }

  /** Resolves once the event is posted, whoever listens. */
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

  /** Whether that app answers, which it does while its bus initialiser is mounted. */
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
