import { expect, test, vi } from "vitest";
import { onIOS } from "../../../../../phone/testing/onIOS";
import { TestPhone } from "../../../../../phone/testing/phone";
import type { InitCheckResult } from "../firstRoute/resolveRoute";
import type { Pages } from "../testing/Pages";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../navigation/navigationRef", () => pages);

const DONE: InitCheckResult = {
  isLogin: true,
  isPermissionEnabled: true,
  isOnboardingCompleted: true,
  isNetworkEnabled: true,
};
const RECORD = "action=onStartVoiceRecording";

test.each([
  ["", "Main", false],
  [RECORD, "Main", false],
  [`${RECORD}&hostAppBundleId=`, "SwipeBack", true],
  [`${RECORD}&hostAppBundleId=com.apple.SafariViewService`, "SwipeBack", true],
  [`${RECORD}&hostAppBundleId=com.apple.Spotlight`, "SpotlightGuide", true],
  [`${RECORD}&hostAppBundleId=com.example.notes`, "JumpGuide", true],
  ["hostAppBundleId=com.example.notes", "JumpGuide", false],
])("on iOS, talvoran://main/home?%s shows %s", async (query, page, records) => {
  const app = await new TestPhone().run(
    "main",
    onIOS(async () => ({
      ...(await import("./recordForKeyboard")),
      ...(await import("./parseDeepLink")),
      ...(await import("../testing/Pages")),
      ...(await import("../../../../services/voice/voiceRecorderService")),
    })),
  );
  const stack = new app.Pages();
  stack.navigate("Main");
  Object.assign(pages.navigationRef, {
    isReady: () => true,
    getRootState: () => stack.getRootState(),
    navigate: stack.navigate,
    reset: stack.reset,
  });
  const start = vi.spyOn(app.voiceRecorderService, "startRecording").mockResolvedValue(undefined);
  await app.recordForKeyboard(app.parseDeepLink(`talvoran://main/home?${query}`), DONE);
  expect(stack.names).toEqual(["Init", page]);
  expect(start).toHaveBeenCalledTimes(records ? 1 : 0);
});
