import { expect, test, vi } from "vitest";
import { openSignedInPhone } from "../../../../phone/testing/openSignedInPhone";

const actionSheet = vi.hoisted(() => ({ isOpen: false }));
vi.mock("../../../ui/overlays/GlobalActionSheet", () => ({
  GlobalActionSheet: { getState: () => actionSheet },
}));

const load = async () => ({
  ...(await import("./inAppReviewService")),
  ...(await import("../../../services/account/userInfoService")),
  ...(await import("../../../foundation/settings/appSettingService")),
  ...(await import("../../../foundation/storage/localStorageService")),
});

/**
 * Opens the app for a user who meets all conditions for a review request. Pass a `link` to launch
 * the app through a deep link, which rules out the request.
 */
async function openApp(link: string | null = null) {
  const { phone } = await openSignedInPhone();
  const app = await phone.loadInApp("main", load);
  phone.showApp("main", link);
  await app.appSettingService.updateAppSettings({
    hasFinishOnboarding: true,
    releaseNotesShownVersions: { "1.10.0": true },
  });
  const setMinutesSaved = (mins_saved: number) =>
    app.localStorageService.setItem("user-usage", {
      total_words: 0,
      total_audio_seconds: 0,
      avg_wpm: 0,
      mins_saved,
    });
  await setMinutesSaved(60);
  return { ...app, phone, setMinutesSaved };
}

type App = Awaited<ReturnType<typeof openApp>>;

test.each<[string, (app: App) => unknown]>([
  ["a sheet is open", () => Object.assign(actionSheet, { isOpen: true })],
  [
    "the user hasn't seen the latest release notes",
    ({ appSettingService }) =>
      appSettingService.updateAppSettings({ releaseNotesShownVersions: { "1.6.0": true } }),
  ],
  [
    "the app has already asked the user",
    ({ inAppReviewService }) => inAppReviewService.setReviewRecord({ hasShowed: true }),
  ],
  ["the device is offline", ({ phone }) => phone.settings.update({ online: false })],
  ["the user is signed out", ({ userInfoService }) => userInfoService.clearUserInfo()],
  [
    "the onboarding isn't finished",
    ({ appSettingService }) => appSettingService.updateAppSettings({ hasFinishOnboarding: false }),
  ],
  ["another app is in the foreground", ({ phone }) => phone.showApp("notes")],
  ["dictating has saved the user less than an hour", ({ setMinutesSaved }) => setMinutesSaved(59)],
])("doesn't ask for a review if %s", async (_, setUpCondition) => {
  const app = await openApp();
  await setUpCondition(app);
  expect(await app.inAppReviewService.tryRequestInAppReview()).toBe(false);
  expect(app.phone.prompts.current).toBeFalsy();
  actionSheet.isOpen = false;
});

test("doesn't ask for a review if the app was opened with a deep link", async () => {
  const { inAppReviewService } = await openApp("talvoran://main/home");
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
});

test("asks for a review only once, even if the user declines", async () => {
  const { phone, inAppReviewService, setMinutesSaved } = await openApp();
  await setMinutesSaved(59);
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
  await setMinutesSaved(60);
  inAppReviewService.initialize();
  // The review dialog opens 1.5 s after the launch: the simulator reports the launch after 0.5 s,
  // and the service waits another second.
  await vi.waitFor(() => expect(phone.prompts.current).toBeTruthy(), 5000);
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
  phone.prompts.resolveCurrentPrompt("Not now");
  await expect.poll(() => inAppReviewService.getReviewRecord()).toMatchObject({ hasShowed: true });
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
});
