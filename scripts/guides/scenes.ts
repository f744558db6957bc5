import type { Locator } from "playwright-core";
import type { SettingsChange } from "../../phone/contract";
import type { Camera } from "./Camera";

export interface Scene {
  settings: SettingsChange;
  /** What the app calls: a module of the phone, an operation and its arguments. */
  call: [module: string, operation: string, ...args: string[]];
  play(camera: Camera, find: (name: string) => Locator): Promise<void>;
}

const addKeyboard: Scene = {
  settings: { keyboardEnabled: false },
  call: ["KeyboardStatusModule", "openKeyboardSettings"],
  async play(camera, find) {
    await camera.tap(find("Talvoran"));
    await camera.run(240);
    await camera.hold(900);
    await camera.tap(find("OK"));
  },
};

const switchInternetOn: Scene = {
  settings: { online: false },
  call: ["SystemModule", "openSettings", "network"],
  play: (camera, find) => camera.tap(find("Internet")),
};

/** By the names of their videos, which every maker's phone has its own of. */
export const SCENES: Record<string, Scene> = {
  permission_allow_microphone: {
    settings: { permissions: { microphone: "denied" } },
    call: ["PermissionPromptModule", "request", "android.permission.RECORD_AUDIO"],
    play: (camera, find) => camera.tap(find("While using the app")),
  },
  permission_enable_microphone: {
    settings: { permissions: { microphone: "blocked" } },
    call: ["SystemModule", "openSettings", "app"],
    play: (camera, find) => camera.tap(find("Microphone")),
  },
  permission_add_keyboard: addKeyboard,
  permission_no_internet_connection: switchInternetOn,
};

/** One for all phones. */
export const COMMON_SCENES: Record<string, Scene> = {
  permission_add_keyboard: addKeyboard,
  permission_enable_cellular_data: switchInternetOn,
};

export const CHOOSE_KEYBOARD: Scene = {
  settings: { keyboardActive: false },
  call: ["KeyboardStatusModule", "showKeyboardSwitcher"],
  play: async () => {},
};
