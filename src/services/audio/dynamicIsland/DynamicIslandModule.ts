import type { NativeResult } from "../../../foundation/native/NativeResult";

/** What the live activity shows. */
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

/** Android has no live activities: nothing is shown, and every question reads as no. */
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
