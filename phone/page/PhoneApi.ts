import type { AppName, Front, LogEntry, SettingsChange } from "../contract";
import type { Frames } from "./Frames";
import { readSound } from "./sound";
import type { OpenedPhone } from "./startPhone";

declare global {
  interface Window {
    phone: PhoneApi;
  }
}

/** What scripts and tests can do with the phone, as `window.phone`. */
export class PhoneApi {
  /** The main app is drawn and the keyboard's runtime has started. */
  readonly ready: Promise<void>;
  #opened: OpenedPhone | null = null;

  constructor(opened: Promise<OpenedPhone>) {
    this.ready = opened.then(async (phone) => {
      this.#opened = phone;
      await phone.frames.started;
      await drawn(phone.frames);
    });
  }

  readonly notes = {
    set: (text: string, selectionStart?: number, selectionEnd?: number) =>
      this.#get().notes.set(text, selectionStart, selectionEnd),
    state: () => this.#get().notes.state(),
  };

  readonly keyboard = {
    show: () => {
      const { phone, notes } = this.#get();
      if (!phone.field.target) notes.open();
    },
    hide: () => this.#get().phone.blurField(),
  };

  readonly microphone = {
    /** Any sound file that the browser can read. Resolves when it has ended. */
    play: async (url: string) => {
      const sound = await readSound(url);
      await this.#get().phone.microphone.play(sound);
    },
  };

  readonly storage = {
    get: async (key: string) => {
      const values = await this.#store("get", ["shared", [key]]);
      return (values as Record<string, unknown>)[key];
    },
    set: (key: string, value: unknown) => this.#store("set", ["shared", { [key]: value }]),
  };

  show(front: Front): void {
    this.#get().phone.show(front);
  }

  home(): void {
    this.#get().phone.home();
  }

  back(): void {
    this.#get().phone.back();
  }

  /** Takes the main app's window away, as from the list of recent apps. */
  closeMain(): void {
    this.#get().phone.main.close();
  }

  /** Some settings are read by an app only when it starts. */
  restart(app: AppName): Promise<void> {
    return this.#get().frames.restart(app);
  }

  set(change: SettingsChange): void {
    this.#get().phone.settings.change(change);
  }

  open(link: string): void {
    this.#get().phone.open(link);
  }

  /** Makes it a new phone again, on demand of a newcomer; the page loads itself anew. */
  reset(forNewcomer = false): void {
    this.#get().reset(forNewcomer);
  }

  log(since?: number): LogEntry[] {
    return this.#get().phone.log(since);
  }

  #store(operation: string, args: unknown[]): Promise<unknown> {
    return this.#get().phone.own.call("StorageModule", operation, args);
  }

  #get(): OpenedPhone {
    if (!this.#opened) throw new Error("The phone is still starting: await phone.ready.");
    return this.#opened;
  }
}

/** The main app's first picture is on the screen. */
async function drawn(frames: Frames): Promise<void> {
  while (!frames.document("main")?.querySelector(".root > *")) await nextPicture();
  await nextPicture();
}

const nextPicture = () => new Promise((resolve) => requestAnimationFrame(resolve));
