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

const native = TurboModuleRegistry.get<AppHelperModuleSpec>("AppHelperModule");

const SUCCESS: NativeResult = { code: 0, message: "", data: "" };
const ONE_FRAME = 16;

/** On Android the first three have nothing to do, and always succeed. */
export const AppHelperModule = {
  jump: async (_hostAppId: string): Promise<NativeResult> => SUCCESS,
  scheme: async (_value: unknown): Promise<NativeResult> => SUCCESS,
  blockMainQueue: async (_value: unknown): Promise<NativeResult> => SUCCESS,

  /** Lets the main thread work between two clips that are sent. */
  async dispatchMainQueue(): Promise<boolean> {
    if (native?.dispatchMainQueue) return native.dispatchMainQueue();
    console.warn("[AppHelperModule] dispatchMainQueue not available on Android");
    await promiseDelay(ONE_FRAME);
    return true;
  },

  async openOverlayActivity(component: string, props?: Record<string, unknown>) {
    return requireModule(native, "AppHelperModule").openOverlayActivity(component, props ?? null);
  },

  async closeOverlayActivity() {
    return requireModule(native, "AppHelperModule").closeOverlayActivity();
  },
};
