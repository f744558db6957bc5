import { type TurboModule, TurboModuleRegistry } from "react-native";
import { promiseDelay } from "../tasks/promiseDelay";
import type { NativeResult } from "./NativeResult";
import { requireModule } from "./requireModule";

export interface AppHelperModuleSpec extends TurboModule {
  /**
   * Shows a registered component in a transparent window over whatever is in front. Also resolves
   * with 0 if Android refuses the window, which it doesn't tell.
   */
  openOverlayActivity(
    component: string,
    props: Record<string, unknown> | null,
  ): Promise<NativeResult>;
  /** Harmless with nothing open. */
  closeOverlayActivity(): Promise<NativeResult>;
  /** Resolves after one step of the native main thread. The keyboard calls only this function. */
  dispatchMainQueue?(): Promise<boolean>;
}

const nativeModule = TurboModuleRegistry.get<AppHelperModuleSpec>("AppHelperModule");

const SUCCESS_RESULT: NativeResult = { code: 0, message: "", data: "" };
const FRAME_DURATION_MS = 16;

/** On Android the first three have nothing to do, and always succeed. */
export const AppHelperModule = {
  jump: async (_hostAppId: string): Promise<NativeResult> => SUCCESS_RESULT,
  scheme: async (_value: unknown): Promise<NativeResult> => SUCCESS_RESULT,
  blockMainQueue: async (_value: unknown): Promise<NativeResult> => SUCCESS_RESULT,

  /** Lets the main thread work between two clips that are sent. */
  async dispatchMainQueue(): Promise<boolean> {
    if (nativeModule?.dispatchMainQueue) return nativeModule.dispatchMainQueue();
    console.warn("[AppHelperModule] dispatchMainQueue not available on Android");
    await promiseDelay(FRAME_DURATION_MS);
    return true;
  },

  async openOverlayActivity(component: string, props?: Record<string, unknown>) {
    return requireModule(nativeModule, "AppHelperModule").openOverlayActivity(
      component,
      props ?? null,
    );
  },

  async closeOverlayActivity() {
    return requireModule(nativeModule, "AppHelperModule").closeOverlayActivity();
  },
};
