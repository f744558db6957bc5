import { expect, test, vi } from "vitest";
import { TestPhone } from "../../../../../phone/testing/TestPhone";
import { withIOSPlatform } from "../../../../../phone/testing/withIOSPlatform";
import type { InitCheckResult } from "../routing/resolveRoute";
import type { FakeNavigationRef } from "../testing/FakeNavigationRef";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("../navigation/navigationRef", () => mocks);

const ONBOARDED: InitCheckResult = {
  isLogin: true,
  isPermissionEnabled: true,
  isOnboardingCompleted: true,
  isNetworkEnabled: true,
};
const RECORD_QUERY = "action=onStartVoiceRecording";

test.each([
  ["", "Main", false],
  [RECORD_QUERY, "Main", false],
  [`${RECORD_QUERY}&hostAppBundleId=`, "SwipeBack", true],
  [`${RECORD_QUERY}&hostAppBundleId=com.apple.SafariViewService`, "SwipeBack", true],
  [`${RECORD_QUERY}&hostAppBundleId=com.apple.Spotlight`, "SpotlightGuide", true],
  [`${RECORD_QUERY}&hostAppBundleId=com.example.notes`, "JumpGuide", true],
  ["hostAppBundleId=com.example.notes", "JumpGuide", false],
])(
  "on iOS, the link talvoran://main/home?%s opens the %s screen (starts a recording: %s)",
  async (query, page, shouldRecord) => {
    const app = await new TestPhone().loadInApp(
      "main",
      withIOSPlatform(async () => ({
        ...(await import("./recordForKeyboard")),
        ...(await import("./parseDeepLink")),
        ...(await import("../testing/FakeNavigationRef")),
        ...(await import("../../../../services/voice/voiceRecorderService")),
      })),
    );
    const fakeNavigationRef = new app.FakeNavigationRef();
    fakeNavigationRef.navigate("Main");
    Object.assign(mocks.navigationRef, {
      isReady: () => true,
      getRootState: () => fakeNavigationRef.getRootState(),
      navigate: fakeNavigationRef.navigate,
      reset: fakeNavigationRef.reset,
    });
    const startRecording = vi
      .spyOn(app.voiceRecorderService, "startRecording")
      .mockResolvedValue(undefined);
    await app.recordForKeyboard(app.parseDeepLink(`talvoran://main/home?${query}`), ONBOARDED);
    expect(fakeNavigationRef.routeNames).toEqual(["Init", page]);
    expect(startRecording).toHaveBeenCalledTimes(shouldRecord ? 1 : 0);
  },
);
