import type { AppName, ForegroundApp, LogEntry, SettingsChange } from "../contract";
import type { AppFrames } from "./AppFrames";
import { loadAudioSamples } from "./audio";
import type { StartedPhone } from "./startPhone";

declare global {
  interface Window {
    phone: PhoneApi;
  }
}

/** API for scripts and tests that control the simulated phone. Available as `window.phone`. */
export class PhoneApi {
  /** Resolves when the main app has rendered and the keyboard's script has run. */
  readonly ready: Promise<void>;
  #startedPhone: StartedPhone | null = null;

  constructor(startingPhone: Promise<StartedPhone>) {
    this.ready = startingPhone.then(async (startedPhone) => {
      this.#startedPhone = startedPhone;
      await startedPhone.frames.scriptsLoaded;
      await waitForMainAppRender(startedPhone.frames);
    });
  }

  readonly notes = {
    set: (text: string, selectionStart?: number, selectionEnd?: number) =>
      this.#requireStartedPhone().notes.setText(text, selectionStart, selectionEnd),
    state: () => this.#requireStartedPhone().notes.getState(),
  };

  readonly keyboard = {
    show: () => {
      const { phone, notes } = this.#requireStartedPhone();
      if (!phone.hostField.textField) notes.open();
    },
    hide: () => this.#requireStartedPhone().phone.blurField(),
  };

  readonly microphone = {
    /**
     * Plays an audio file into the simulated microphone. The browser must be able to decode the
     * file. Resolves when the audio has ended.
     */
    play: async (url: string) => {
      const samples = await loadAudioSamples(url);
      await this.#requireStartedPhone().phone.microphone.playSimulatedInput(samples);
    },
  };

  readonly storage = {
    get: async (key: string) => {
      const values = await this.#callStorage("get", ["shared", [key]]);
      return (values as Record<string, unknown>)[key];
    },
    set: (key: string, value: unknown) => this.#callStorage("set", ["shared", { [key]: value }]),
  };

  show(app: ForegroundApp): void {
    this.#requireStartedPhone().phone.showApp(app);
  }

  home(): void {
    this.#requireStartedPhone().phone.goHome();
  }

  back(): void {
    this.#requireStartedPhone().phone.goBack();
  }

  /** Closes the main app, as if the user had removed it from the list of recent apps. */
  closeMain(): void {
    this.#requireStartedPhone().phone.main.close();
  }

  /** Restarts an app's script. Some settings take effect only after a restart. */
  restart(app: AppName): Promise<void> {
    return this.#requireStartedPhone().frames.restart(app);
  }

  set(change: SettingsChange): void {
    this.#requireStartedPhone().phone.settings.update(change);
  }

  open(link: string): void {
    this.#requireStartedPhone().phone.openLink(link);
  }

  /**
   * Erases the simulated phone and reloads the page. If `forNewUser` is true, the phone starts as
   * if Talvoran had just been installed. Otherwise, it is signed in to the demo account.
   */
  reset(forNewUser = false): void {
    this.#requireStartedPhone().reset(forNewUser);
  }

  log(since?: number): LogEntry[] {
    return this.#requireStartedPhone().phone.getLogEntries(since);
  }

  #callStorage(operation: string, args: unknown[]): Promise<unknown> {
    return this.#requireStartedPhone().phone.backendModules.call("StorageModule", operation, args);
  }

  #requireStartedPhone(): StartedPhone {
    if (!this.#startedPhone)
      throw new Error("The phone is still starting. Wait for `phone.ready` first.");
    return this.#startedPhone;
  }
}

/** Resolves when the main app has rendered its first frame. */
async function waitForMainAppRender(frames: AppFrames): Promise<void> {
  while (!frames.getDocument("main")?.querySelector(".root > *")) await waitForNextAnimationFrame();
  await waitForNextAnimationFrame();
}

const waitForNextAnimationFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
