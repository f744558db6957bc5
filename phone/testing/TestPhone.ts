import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { vi } from "vitest";
import type { AppName, SettingsChange } from "../contract";
import { Phone } from "../core/Phone";
import { DataFolder } from "../process/DataFolder";
import { LocalBackend } from "../process/LocalBackend";
import { phoneFolders } from "./deletePhoneFolders";
import { FakeTextField } from "./FakeTextField";

/** A complete simulated phone that runs in the test's own process, without a user interface. */
export class TestPhone extends Phone {
  readonly textField = new FakeTextField();
  readonly folder: string;

  constructor(settings: SettingsChange = {}, folder = mkdtempSync(join(tmpdir(), "phone-"))) {
    super({ backend: new LocalBackend(new DataFolder(folder)), settings });
    this.folder = folder;
    phoneFolders.push(folder);
  }

  /**
   * Loads an app's modules into a new runtime that is connected to this phone. Import all modules
   * of the app within `load`, because others belong to another runtime.
   */
  async loadInApp<Modules>(app: AppName, load: () => Promise<Modules>): Promise<Modules> {
    vi.resetModules();
    globalThis.phoneBridge = this.connect(app);
    const { fetch, FormData, WebSocket } = globalThis;
    try {
      await import("../react-native/globals");
      const modules = await load();
      if (app === "keyboard") this.keyboard.onScriptLoaded();
      return modules;
    } finally {
      // Restore the test's own network functions. The loaded modules keep those of the simulated
      // phone.
      Object.assign(globalThis, { phoneBridge: undefined, fetch, FormData, WebSocket });
    }
  }

  /** Focuses the text field as if the user had tapped it. This opens the keyboard. */
  focusTextField(text = "", start = text.length, end = start): FakeTextField {
    this.textField.text = text;
    this.textField.select(start, end);
    this.focusField(this.textField);
    return this.textField;
  }

  /** Changes the text without the keyboard, as the user or the host app can do. */
  changeHostText(text: string, start = text.length, end = start): void {
    this.hostField.onHostTextWillChange();
    this.textField.text = text;
    this.textField.select(start, end);
    this.hostField.onHostTextDidChange();
  }
}
