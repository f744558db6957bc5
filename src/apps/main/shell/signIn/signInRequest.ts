import { TIME_UNITS } from "../../../../foundation/configConstants";
import { localStorageService } from "../../../../foundation/storage/localStorageService";

const GOOD_FOR = TIME_UNITS.HOUR;

/** When a button was last pressed, in this run of the app and for an account that may be new. */
let startedAt: number | undefined;

/**
 * Any web page can send the app a link that signs somebody in, and a stranger's
 * account would then hear what they dictate. So only a person who has pressed a
 * button here gets in by one, also when the app was closed in between.
 */
export const signInRequest = {
  async begin(): Promise<void> {
    startedAt = Date.now();
    await localStorageService.setItem("sign-in-requested-at", startedAt);
  },

  /** True once for each request. */
  async take(): Promise<boolean> {
    const requestedAt = await localStorageService.getItem("sign-in-requested-at");
    if (requestedAt === null) return false;
    await localStorageService.removeItem("sign-in-requested-at");
    const age = Date.now() - requestedAt;
    return age >= 0 && age <= GOOD_FOR;
  },

  /** Also once. */
  takeStart(): number | undefined {
    const start = startedAt;
    startedAt = undefined;
    return start;
  },
};
