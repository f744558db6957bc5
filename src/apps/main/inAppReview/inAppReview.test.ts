import { expect, test, vi } from "vitest";
import { signedInPhone } from "../../../../phone/testing/signedInPhone";

const sheet = vi.hoisted(() => ({ isOpen: false }));
vi.mock("../../../ui/overlays/GlobalActionSheet", () => ({
  GlobalActionSheet: { getState: () => sheet },
}));

const load = async () => ({
  ...(await import("./inAppReviewService")),
  ...(await import("../../../services/account/userInfoService")),
  ...(await import("../../../foundation/settings/appSettingService")),
  ...(await import("../../../foundation/storage/localStorageService")),
});

/** Somebody who knows the app well has just opened it. */
async function openApp(link: string | null = null) {
  const { phone } = await signedInPhone();
  const app = await phone.run("main", load);
  phone.show("main", link);
  await app.appSettingService.updateAppSettings({
    hasFinishOnboarding: true,
    releaseNotesShownVersions: { "1.10.0": true },
  });
  const saved = (mins_saved: number) =>
    app.localStorageService.setItem("user-usage", {
      total_words: 0,
      total_audio_seconds: 0,
      avg_wpm: 0,
      mins_saved,
    });
  await saved(60);
  return { ...app, phone, saved };
}

type App = Awaited<ReturnType<typeof openApp>>;

test.each<[string, (app: App) => unknown]>([
  ["has a sheet open", () => Object.assign(sheet, { isOpen: true })],
  [
    "has not seen what is new",
    ({ appSettingService }) =>
      appSettingService.updateAppSettings({ releaseNotesShownVersions: { "1.6.0": true } }),
  ],
  [
    "has been asked",
    ({ inAppReviewService }) => inAppReviewService.setReviewRecord({ hasShowed: true }),
  ],
  ["is offline", ({ phone }) => phone.settings.change({ online: false })],
  ["has signed out", ({ userInfoService }) => userInfoService.clearUserInfo()],
  [
    "is still learning",
    ({ appSettingService }) => appSettingService.updateAppSettings({ hasFinishOnboarding: false }),
  ],
  ["has left again", ({ phone }) => phone.show("notes")],
  ["has saved 59 minutes", ({ saved }) => saved(59)],
])("nobody is asked to rate the app who %s", async (_, change) => {
  const app = await openApp();
  await change(app);
  expect(await app.inAppReviewService.tryRequestInAppReview()).toBe(false);
  expect(app.phone.prompts.open).toBeFalsy();
  sheet.isOpen = false;
});

test("nor whom a link has brought", async () => {
  const { inAppReviewService } = await openApp("talvoran://main/home");
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
});

test("whoever opens the app is asked once, whatever the answer", async () => {
  const { phone, inAppReviewService, saved } = await openApp();
  await saved(59);
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
  await saved(60);
  inAppReviewService.initialize();
  // They see the app first: the phone tells of the launch, and a second later it asks.
  await vi.waitFor(() => expect(phone.prompts.open).toBeTruthy(), 5000);
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
  phone.prompts.answer("Not now");
  await expect.poll(() => inAppReviewService.getReviewRecord()).toMatchObject({ hasShowed: true });
  expect(await inAppReviewService.tryRequestInAppReview()).toBe(false);
});
