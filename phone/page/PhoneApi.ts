import type { AppName, ForegroundApp, LogEntry, SettingsChange } from "../contract";
import type { AppFrames } from "./AppFrames";
import { loadSamples } from "./audio";
import type { StartedPhone } from "./startPhone";

declare global {
  interface Window {
    phone: PhoneApi;
  }
}

/**
 * The API with which scripts and tests control the simulated phone. Available as `window.phone`.
 */
export class PhoneApi {
  /** Resolves when the main app has rendered and the keyboard's script has run. */
  readonly ready: Promise<void>;
  #startedPhone: StartedPhone | null = null;

  constructor(startingPhone: Promise<StartedPhone>) {
    this.ready = startingPhone.then(async (startedPhone) => {
      this.#startedPhone = startedPhone;
      await startedPhone.frames.scriptsLoaded;
      await waitForFirstFrame(startedPhone.frames);
    });
  }

  readonly notes = {
    set: (text: string, selectionStart?: number, selectionEnd?: number) =>
      this.#requirePhone().notes.setText(text, selectionStart, selectionEnd),
    state: () => this.#requirePhone().notes.getState(),
  };

  readonly keyboard = {
    show: () => {
      const { phone, notes } = this.#requirePhone();
      if (!phone.hostField.textField) notes.open();
    },
    hide: () => this.#requirePhone().phone.blurField(),
  };

  readonly microphone = {
    /**
     * Plays an audio file into the simulated microphone. The browser must be able to decode the
     * file. Resolves when the audio has ended.
     */
    play: async (url: string) => {
      const samples = await loadSamples(url);
      await this.#requirePhone().phone.microphone.play(samples);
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
    this.#requirePhone().phone.show(app);
  }

  home(): void {
    this.#requirePhone().phone.goHome();
  }

  back(): void {
    this.#requirePhone().phone.goBack();
  }

  /** Closes the main app, as if the user had removed it from the list of recent apps. */
  closeMain(): void {
    this.#requirePhone().phone.main.close();
  }

  /** Restarts an app's script. Some settings take effect only after a restart. */
  restart(app: AppName): Promise<void> {
    return this.#requirePhone().frames.restart(app);
  }

  set(change: SettingsChange): void {
    this.#requirePhone().phone.settings.update(change);
  }

  open(link: string): void {
    this.#requirePhone().phone.openLink(link);
  }

  /**
   * Erases the simulated phone and reloads the page. If `forNewUser` is true, the phone starts as
   * if Talvoran had just been installed. Otherwise, it is signed in to the demo account.
   */
  reset(forNewUser = false): void {
    this.#requirePhone().reset(forNewUser);
  }

  log(since?: number): LogEntry[] {
    return this.#requirePhone().phone.log(since);
  }

  #callStorage(operation: string, args: unknown[]): Promise<unknown> {
    return this.#requirePhone().phone.backendModules.call("StorageModule", operation, args);
  }

  #requirePhone(): StartedPhone {
    if (!this.#startedPhone)
      throw new Error("The phone is still starting. Wait for `phone.ready` first.");
    return this.#startedPhone;
  }
}

/** Resolves when the main app has rendered its first frame. */
async function waitForFirstFrame(frames: AppFrames): Promise<void> {
  while (!frames.getDocument("main")?.querySelector(".root > *")) await nextAnimationFrame();
  await nextAnimationFrame();
}

const nextAnimationFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
