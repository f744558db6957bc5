import type { Platform } from "../../../foundation/native/stored/UserInfo";
import { requestService } from "../../api/requestService";

/** Tells that this account has learnt the keyboard on this kind of phone. */
export const reportOnboardingCompleted = (params: { platform: Platform; app_version: string }) =>
  requestService.fetch("/user/update_onboarding", { method: "POST", params });
