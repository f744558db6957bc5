import type { NativeResult } from "../../../foundation/native/NativeResult";

/** What the live activity shows. */
export interface DynamicIslandActivityState {
  activityStatus: "idle" | "recording";
  statusText: string;
  saveTimeText?: string;
}

type Answer = NativeResult<{ result?: boolean }>;

export interface DynamicIslandModuleSpec {
  create(state: DynamicIslandActivityState): Promise<Answer>;
  update(state: DynamicIslandActivityState): Promise<Answer>;
  alert(): Promise<Answer>;
  dismiss(): Promise<Answer>;
  close(): Promise<Answer>;
  isActive(): Promise<Answer>;
  isEnabled(): Promise<Answer>;
  isSupported(): Promise<Answer>;
}

const answer = async (): Promise<Answer> => ({ code: 0, message: "Android mock" });

/** Android has no live activities: nothing is shown, and every question reads as no. */
export const DynamicIslandModule: DynamicIslandModuleSpec = {
  create: answer,
  update: answer,
  alert: answer,
  dismiss: answer,
  close: answer,
  isActive: answer,
  isEnabled: answer,
  isSupported: answer,
};
