import type { Platform } from "../../../foundation/native/stored/UserInfo";
import { requestService } from "../../api/requestService";

/** Reports that the user has finished the onboarding on this platform. */
export const reportOnboardingCompleted = (params: { platform: Platform; app_version: string }) =>
  requestService.fetch("/user/update_onboarding", { method: "POST", params });
