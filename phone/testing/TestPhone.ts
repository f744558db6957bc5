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

/** A whole phone in the test's own process, without a picture. */
export class TestPhone extends Phone {
  readonly textField = new FakeTextField();
  readonly folder: string;

  constructor(settings: SettingsChange = {}, folder = mkdtempSync(join(tmpdir(), "phone-"))) {
    super({ backend: new LocalBackend(new DataFolder(folder)), settings });
    this.folder = folder;
    phoneFolders.push(folder);
  }

  /**
   * Loads an app's modules into a runtime of their own: what `load` imports is
   * new, and talks to this phone. Give every import of the test to `load`.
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
      // The test itself keeps Node's network: modules take theirs when they load.
      Object.assign(globalThis, { phoneBridge: undefined, fetch, FormData, WebSocket });
    }
  }

  /** A person taps the text field, and the keyboard comes up. */
  focusTextField(text = "", start = text.length, end = start): FakeTextField {
    this.textField.text = text;
    this.textField.select(start, end);
    this.focusField(this.textField);
    return this.textField;
  }

  /** A person or the host app itself changes the field. */
  changeHostText(text: string, start = text.length, end = start): void {
    this.hostField.hostWillChange();
    this.textField.text = text;
    this.textField.select(start, end);
    this.hostField.hostDidChange();
  }
}
