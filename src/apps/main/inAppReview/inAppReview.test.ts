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

/** Somebody who knows the app well has just opened it. */
async function openApp(link: string | null = null) {
  const { phone } = await openSignedInPhone();
  const app = await phone.loadInApp("main", load);
  phone.show("main", link);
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
  ["has a sheet open", () => Object.assign(actionSheet, { isOpen: true })],
  [
    "has not seen what is new",
    ({ appSettingService }) =>
      appSettingService.updateAppSettings({ releaseNotesShownVersions: { "1.6.0": true } }),
  ],
  [
    "has been asked",
    ({ inAppReviewService }) => inAppReviewService.setReviewRecord({ hasShowed: true }),
  ],
  ["is offline", ({ phone }) => phone.settings.update({ online: false })],
  ["has signed out", ({ userInfoService }) => userInfoService.clearUserInfo()],
  [
    "is still learning",
    ({ appSettingService }) => appSettingService.updateAppSettings({ hasFinishOnboarding: false }),
  ],
  ["has left again", ({ phone }) => phone.show("notes")],
  ["has saved 59 minutes", ({ setMinutesSaved }) => setMinutesSaved(59)],
])("nobody is asked to rate the app who %s", async (_, setUpCondition) => {
  const app = await openApp();
  await setUpCondition(app);
  expect(await app.inAppReviewService.tryRequestInAppReview()).toBe(false);
  expect(app.phone.prompts.current).toBeFalsy();
  actionSheet.isOpen = false;
});

test("nor whom a link has brought", async () => {
  const { inAppReviewService } = await openApp("talvoran://main/home");
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
});

test("whoever opens the app is asked once, whatever the answer", async () => {
  const { phone, inAppReviewService, setMinutesSaved } = await openApp();
  await setMinutesSaved(59);
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
  await setMinutesSaved(60);
  inAppReviewService.initialize();
  // They see the app first: the phone tells of the launch, and a second later it asks.
  await vi.waitFor(() => expect(phone.prompts.current).toBeTruthy(), 5000);
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
  phone.prompts.choose("Not now");
  await expect.poll(() => inAppReviewService.getReviewRecord()).toMatchObject({ hasShowed: true });
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
});
