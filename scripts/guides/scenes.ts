import type { Locator } from "playwright-core";
import type { SettingsChange } from "../../phone/contract";
import type { ScreenRecorder } from "./ScreenRecorder";

export interface GuideScene {
  settings: SettingsChange;
  /**
   * The app's native call that opens the system's screen or dialog: module, method and arguments.
   */
  nativeCall: [module: string, operation: string, ...args: string[]];
  play(recorder: ScreenRecorder, findButton: (name: string) => Locator): Promise<void>;
}

const ADD_KEYBOARD_SCENE: GuideScene = {
  settings: { keyboardEnabled: false },
  nativeCall: ["KeyboardStatusModule", "openKeyboardSettings"],
  async play(recorder, findButton) {
    await recorder.tap(findButton("Talvoran"));
    await recorder.recordAnimations(240);
    await recorder.recordStillFrame(900);
    await recorder.tap(findButton("OK"));
  },
};

const TURN_ON_INTERNET_SCENE: GuideScene = {
  settings: { online: false },
  nativeCall: ["SystemModule", "openSettings", "network"],
  play: (recorder, findButton) => recorder.tap(findButton("Internet")),
};

/**
 * Scenes that are recorded once for each manufacturer. Each video is named after its key and the
 * manufacturer.
 */
export const BRAND_SCENES: Record<string, GuideScene> = {
  permission_allow_microphone: {
    settings: { permissions: { microphone: "denied" } },
    nativeCall: ["PermissionPromptModule", "request", "android.permission.RECORD_AUDIO"],
    play: (recorder, findButton) => recorder.tap(findButton("While using the app")),
  },
  permission_enable_microphone: {
    settings: { permissions: { microphone: "blocked" } },
    nativeCall: ["SystemModule", "openSettings", "app"],
    play: (recorder, findButton) => recorder.tap(findButton("Microphone")),
  },
  permission_add_keyboard: ADD_KEYBOARD_SCENE,
  permission_no_internet_connection: TURN_ON_INTERNET_SCENE,
};

/** Scenes of the videos that are the same for all manufacturers. */
export const COMMON_SCENES: Record<string, GuideScene> = {
  permission_add_keyboard: ADD_KEYBOARD_SCENE,
  permission_enable_cellular_data: TURN_ON_INTERNET_SCENE,
};

export const CHOOSE_KEYBOARD_SCENE: GuideScene = {
  settings: { keyboardActive: false },
  nativeCall: ["KeyboardStatusModule", "showKeyboardSwitcher"],
  play: async () => {},
};
