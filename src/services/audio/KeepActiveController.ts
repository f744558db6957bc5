import { TIME_UNITS } from "../../foundation/configConstants";
import type { MicrophoneRecorderStateRecord } from "../../foundation/native/stored/MicrophoneRecorderStateRecord";
import { MicrophoneRecorderStatusEnum } from "../../foundation/native/stored/microphoneEnums";
import { IS_IOS } from "../../foundation/platformConstants";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { DEFAULT_APP_SETTINGS } from "../../foundation/settings/appSettings";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { debugFileService } from "../debugLog/debugFileService";
import { dynamicIslandService } from "./dynamicIsland/dynamicIslandService";
import { pipControlService } from "./pictureInPicture/pipControlService";

const { IDLE, STARTING, ACTIVE } = MicrophoneRecorderStatusEnum;

interface Microphone {
  readonly state: MicrophoneRecorderStateRecord;
  stopService(): Promise<unknown>;
}

/**
 * Keeps the main app running in the background on iOS, where it records audio for the keyboard.
 * Depending on the settings, this uses a Live Activity or a picture-in-picture window. If the user
 * dismisses the Live Activity, the idle microphone is released.
 */
export class KeepActiveController {
  dynamicIslandMonitorInterval: ReturnType<typeof setInterval> | null = null;

  constructor(private readonly microphone: Microphone) {}

  async setupKeepActive(): Promise<void> {
    if (!IS_IOS) return;
    if (await isPIPActiveMode()) await pipControlService.setup();
    else await dynamicIslandService.create();
  }

  /**
   * Ends the Live Activity. In picture-in-picture mode, the window stays ready for the next
   * dictation.
   */
  async cleanupKeepActive(): Promise<void> {
    if (!IS_IOS) return;
    await dynamicIslandService.close();
    if (!(await isPIPActiveMode())) await pipControlService.cleanup();
  }

  /**
   * Starts monitoring the Live Activity when the microphone opens, and stops when the microphone is
   * released. Must be called after every change of the microphone's state.
   */
  handleStateChange(): void {
    if (!IS_IOS) return;
    const { status } = this.microphone.state;
    if (status === IDLE) this.stopDynamicIslandMonitor();
    else if (status !== STARTING) fireAndForget(this.startDynamicIslandMonitor());
  }

  async startDynamicIslandMonitor(): Promise<void> {
    if (this.dynamicIslandMonitorInterval || !(await isDynamicIslandAvailable("Start"))) return;
    const checkStatus = () => fireAndForget(this.checkDynamicIslandStatus());
    this.dynamicIslandMonitorInterval ??= setInterval(checkStatus, TIME_UNITS.MINUTE);
    logMonitorEvent("Start: success");
  }

  stopDynamicIslandMonitor(): void {
    if (!this.dynamicIslandMonitorInterval) return;
    clearInterval(this.dynamicIslandMonitorInterval);
    this.dynamicIslandMonitorInterval = null;
    logMonitorEvent("Stop: success");
  }

  async checkDynamicIslandStatus(): Promise<void> {
    if (await isPIPActiveMode()) return;
    if (this.microphone.state.status === IDLE) {
      this.stopDynamicIslandMonitor();
      return;
    }
    if (!(await isDynamicIslandAvailable("Check")) || (await dynamicIslandService.isActive()))
      return;
    if (this.microphone.state.status !== ACTIVE) return;
    logMonitorEvent("Check: service is active, but island is not active, stop service");
    await this.microphone.stopService();
  }
}

async function isDynamicIslandAvailable(step: string): Promise<boolean> {
  const isSupported = await dynamicIslandService.isSupported();
  if (isSupported && (await dynamicIslandService.isEnabled())) return true;
  const reason = isSupported ? "user has disabled dynamic island" : "device is not supported";
  logMonitorEvent(`${step}: ${reason}`);
  return false;
}

export const isPIPActiveMode = async (): Promise<boolean> =>
  IS_IOS && (await readSettingsOrDefaults()).iosKeepActiveMode === "pictureInPicture";

/**
 * Reads the app settings. Returns the defaults if storage fails, so that the user can still
 * dictate.
 */
export const readSettingsOrDefaults = () =>
  appSettingService.getAppSettings().catch(() => DEFAULT_APP_SETTINGS);

function logMonitorEvent(content: string): void {
  fireAndForget(debugFileService.saveLog({ type: "DynamicIsland Monitor", content }));
}
