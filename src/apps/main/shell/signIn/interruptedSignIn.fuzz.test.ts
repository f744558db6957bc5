import fc from "fast-check";
import { expect, onTestFinished, vi } from "vitest";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../../../phone/testing/fuzz";
import { startTalvoranServer } from "../../../../../server/startTalvoranServer";
import type { FakeNavigationRef } from "../testing/FakeNavigationRef";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("../navigation/navigationRef", () => mocks);

const load = async () => ({
  ...(await import("./authInfo")),
  ...(await import("./signIn")),
  ...(await import("../routing/checkPermissionAndOnboarding")),
  ...(await import("../testing/FakeNavigationRef")),
  ...(await import("../../../../foundation/settings/appSettingService")),
});

const userArbitrary = fc.record({
  hasCompletedOnboarding: fc.boolean(),
  hasMicrophone: fc.boolean(),
  /** For each launch of the app, the number of native calls after which it is killed. */
  killAfterCalls: fc.array(fc.integer({ min: 1, max: 90 }), { minLength: 1, maxLength: 3 }),
  /**
   * Whether the device is online in the launch after that. In the last launch, it is always online.
   */
  isOnline: fc.boolean(),
});

fuzz(
  "resumes an interrupted sign-in and restores the user's onboarding progress",
  { fullRuns: 300, quickRuns: 12 },
  async () => {
    const server = await startTalvoranServer();
    onTestFinished(() => server.close());
    let userCount = 0;

    return fc.asyncProperty(
      userArbitrary,
      async ({ hasCompletedOnboarding, hasMicrophone, killAfterCalls, isOnline }) => {
        const microphone = hasMicrophone ? "granted" : "denied";
        const phone = new FaultyPhone({ permissions: { microphone } });
        phone.showApp("main");
        const openApp = async () => {
          const app = await phone.loadInApp("main", load);
          mocks.navigationRef = new app.FakeNavigationRef();
          return app;
        };
        const storeValues = (name: string, values: object) =>
          phone.backendModules.call("StorageModule", "set", [name, values]);
        await storeValues("shared", { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url });
        await storeValues("local", {
          "app-settings": { settingsVersion: 4, hasFinishOnboarding: hasCompletedOnboarding },
        });

        const user = { onboarding: { android: { completed: hasCompletedOnboarding } } };
        const link = server.signIn({ email: `person${userCount++}@example.com`, user });
        const firstApp = await openApp();
        await firstApp.authInfoActions.loginWithEmail();
        let continueSignIn: () => Promise<unknown> = () =>
          firstApp.authInfoActions.loginWithAuthInfo({ ...link });
        for (const maxCalls of killAfterCalls) {
          await runUntilKilled(phone, maxCalls, continueSignIn);
          continueSignIn = (await openApp()).resumeSignIn;
        }
        phone.settings.update({ online: isOnline });
        await continueSignIn();

        phone.settings.update({ online: true });
        const app = await openApp();
        await app.resumeSignIn();
        const { isLogin, route } = await app.checkPermissionAndOnboarding();
        const settings = await app.appSettingService.getAppSettings();
        const isFullyOnboarded = hasCompletedOnboarding && hasMicrophone;
        expect(route).toBe(!isLogin ? "Login" : isFullyOnboarded ? "Main" : "PermissionAccess");
        if (isLogin && !isFullyOnboarded) {
          expect(settings.completedOnboardingStep).toBe(hasCompletedOnboarding ? 8 : undefined);
        }
      },
    );
  },
);

/** Runs the task, but kills the app as soon as the task has made `maxCalls` native calls. */
async function runUntilKilled(phone: FaultyPhone, maxCalls: number, task: () => Promise<unknown>) {
  let callCount = 0;
  const killed = new Promise<void>((resolve) => {
    phone.onCallCompleted = () => {
      if (++callCount < maxCalls) return;
      phone.connect("main");
      resolve();
    };
  });
  await Promise.race([killed, task()]);
  phone.onCallCompleted = () => {};
}
