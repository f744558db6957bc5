import { type TurboModule, TurboModuleRegistry } from "react-native";
import { promiseDelay } from "../tasks/promiseDelay";
import type { NativeResult } from "./NativeResult";
import { requireModule } from "./requireModule";

export interface AppHelperModuleSpec extends TurboModule {
  /**
   * Shows a registered component in a transparent window over all other apps. Also resolves with 0
   * if Android refuses to open the window, because Android doesn't report that.
   */
  openOverlayActivity(
    component: string,
    props: Record<string, unknown> | null,
  ): Promise<NativeResult>;
  /** Has no effect if no window is open. */
  closeOverlayActivity(): Promise<NativeResult>;
  /**
   * Resolves after the native main thread has run its next task. The keyboard uses only this
   * function of the module.
   */
  dispatchMainQueue?(): Promise<boolean>;
}

const nativeModule = TurboModuleRegistry.get<AppHelperModuleSpec>("AppHelperModule");

const SUCCESS_RESULT: NativeResult = { code: 0, message: "", data: "" };
const FRAME_DURATION_MS = 16;

/** The first three functions have nothing to do on Android, and always succeed. */
export const AppHelperModule = {
  jump: async (_hostAppId: string): Promise<NativeResult> => SUCCESS_RESULT,
  scheme: async (_value: unknown): Promise<NativeResult> => SUCCESS_RESULT,
  blockMainQueue: async (_value: unknown): Promise<NativeResult> => SUCCESS_RESULT,

  /** Gives the native main thread time for other work after each audio clip that the app sends. */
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
