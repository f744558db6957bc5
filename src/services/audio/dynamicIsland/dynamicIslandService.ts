import { reportFailure } from "../../../foundation/errorReporting";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { i18n, t } from "../../../i18n/i18n";
import { formatTimeForDynamicIsland } from "../../account/usage/formatTimeForDynamicIsland";
import { debugFileService } from "../../debugLog/debugFileService";
import {
  type DynamicIslandActivityState,
  DynamicIslandModule,
  type DynamicIslandModuleSpec,
} from "./DynamicIslandModule";

type BooleanNativeResult = Awaited<ReturnType<DynamicIslandModuleSpec["create"]>>;

export interface DynamicIslandResult {
  success: boolean;
  code: number;
  message: string;
  data?: { result?: boolean; skipped?: boolean };
}

const DEFAULT_STATE: DynamicIslandActivityState = { activityStatus: "idle", statusText: "" };
const STATUS_TEXT_DURATION_MS = 5000;

/**
 * Controls the iOS Live Activity. It shows that the microphone is ready and how much time the user
 * has saved by dictating.
 */
export class DynamicIslandService {
  /** The content that the Live Activity currently displays. */
  currentState = DEFAULT_STATE;
  lastAlertAudioId?: string;
  #dismissStatusTextTimeout?: ReturnType<typeof setTimeout>;

  async create(change: Partial<DynamicIslandActivityState> = {}): Promise<DynamicIslandResult> {
    const isRecording = change.activityStatus === "recording";
    const state = {
      ...DEFAULT_STATE,
      ...change,
      statusText: change.statusText ?? (isRecording ? "" : "On"),
      saveTimeText: change.saveTimeText || (await this.getSaveTimeText()),
    };
    const nativeResult = await DynamicIslandModule.create(state);
    if (nativeResult.code === 0) {
      this.currentState = state;
      if (isRecording) this.clearDismissStatusTextTimeout();
      else this.startDismissStatusTextTimeout();
    }
    return addSuccessFlag(nativeResult);
  }

  async update(change: Partial<DynamicIslandActivityState> = {}): Promise<DynamicIslandResult> {
    const saveTimeText = change.saveTimeText || (await this.getSaveTimeText());
    const state = { ...DEFAULT_STATE, ...this.currentState, ...change, saveTimeText };
    const isRecording = state.activityStatus === "recording";
    if (isRecording) state.statusText = "";
    const nativeResult = await DynamicIslandModule.update(state);
    if (nativeResult.code === 0) {
      this.currentState = state;
      if (isRecording) this.clearDismissStatusTextTimeout();
    }
    return addSuccessFlag(nativeResult);
  }

  /** Triggers an alert in the Live Activity, at most once per `audioId`. */
  async alert(audioId?: string): Promise<DynamicIslandResult> {
    if (audioId && audioId === this.lastAlertAudioId) {
      const message = "Skipped duplicate alert for same audio id";
      return { success: true, code: 0, message, data: { result: false, skipped: true } };
    }
    const nativeResult = await DynamicIslandModule.alert();
    const success = isTrueResult(nativeResult);
    if (success && audioId) this.lastAlertAudioId = audioId;
    return { success, ...nativeResult };
  }

  async dismiss(): Promise<DynamicIslandResult> {
    const nativeResult = await DynamicIslandModule.dismiss();
    return { success: isTrueResult(nativeResult), ...nativeResult };
  }

  async close(): Promise<DynamicIslandResult> {
    this.clearDismissStatusTextTimeout();
    this.currentState = DEFAULT_STATE;
    const nativeResult = await DynamicIslandModule.close();
    fireAndForget(
      debugFileService.saveLog({
        type: "DynamicIslandService",
        content: `close - code: ${nativeResult.code}`,
      }),
    );
    return addSuccessFlag(nativeResult);
  }

  isActive = () => this.#callBooleanMethod("isActive");
  isEnabled = () => this.#callBooleanMethod("isEnabled");
  isSupported = () => this.#callBooleanMethod("isSupported");

  /** Returns a label such as "2h 5m saved" in the interface language. */
  async getSaveTimeText(): Promise<string> {
    // Ignore errors. Otherwise, `startRecording` would fail if the saved time can't be loaded.
    const savedTime = await formatTimeForDynamicIsland().catch(() => "");
    const label = t("home__dynamic_island__time_saved");
    return (
      i18n.language?.includes("zh") ? `${label} ${savedTime}` : `${savedTime} ${label}`
    ).trim();
  }

  startDismissStatusTextTimeout(): void {
    this.clearDismissStatusTextTimeout();
    this.#dismissStatusTextTimeout = setTimeout(() => {
      this.update({ statusText: "" }).catch(() => {});
    }, STATUS_TEXT_DURATION_MS);
  }

  clearDismissStatusTextTimeout(): void {
    clearTimeout(this.#dismissStatusTextTimeout);
    this.#dismissStatusTextTimeout = undefined;
  }

  async #callBooleanMethod(method: "isActive" | "isEnabled" | "isSupported"): Promise<boolean> {
    try {
      return isTrueResult(await DynamicIslandModule[method]());
    } catch (error) {
      reportFailure(`DynamicIslandService.${method} error:`, error);
      return false;
    }
  }
}

const isTrueResult = ({ code, data }: BooleanNativeResult) => code === 0 && data?.result === true;

const addSuccessFlag = (nativeResult: BooleanNativeResult) => ({
  success: nativeResult.code === 0,
  ...nativeResult,
});

export const dynamicIslandService = new DynamicIslandService();
