import type { NativeResult } from "../../../foundation/native/NativeResult";

/** The content of the Live Activity on the iOS lock screen and in the Dynamic Island. */
export interface DynamicIslandActivityState {
  activityStatus: "idle" | "recording";
  statusText: string;
  saveTimeText?: string;
}

type BooleanNativeResult = NativeResult<{ result?: boolean }>;

export interface DynamicIslandModuleSpec {
  create(state: DynamicIslandActivityState): Promise<BooleanNativeResult>;
  update(state: DynamicIslandActivityState): Promise<BooleanNativeResult>;
  alert(): Promise<BooleanNativeResult>;
  dismiss(): Promise<BooleanNativeResult>;
  close(): Promise<BooleanNativeResult>;
  isActive(): Promise<BooleanNativeResult>;
  isEnabled(): Promise<BooleanNativeResult>;
  isSupported(): Promise<BooleanNativeResult>;
}

const returnMockResult = async (): Promise<BooleanNativeResult> => ({
  code: 0,
  message: "Android mock",
});

/**
 * Stub for Android, which has no Live Activities. Every call succeeds with code 0 but returns no
 * `result`, so `isActive`, `isEnabled` and `isSupported` count as false.
 */
export const DynamicIslandModule: DynamicIslandModuleSpec = {
  create: returnMockResult,
  update: returnMockResult,
  alert: returnMockResult,
  dismiss: returnMockResult,
  close: returnMockResult,
  isActive: returnMockResult,
  isEnabled: returnMockResult,
  isSupported: returnMockResult,
};
