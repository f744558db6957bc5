import fc from "fast-check";
import { expect, onTestFinished, vi } from "vitest";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../../../phone/testing/fuzz";
import { startTalvoranServer } from "../../../../../server/startTalvoranServer";
import type { Pages } from "../testing/Pages";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../navigation/navigationRef", () => pages);

const load = async () => ({
  ...(await import("./authInfo")),
  ...(await import("./signIn")),
  ...(await import("../firstRoute/checkPermissionAndOnboarding")),
  ...(await import("../testing/Pages")),
  ...(await import("../../../../foundation/settings/appSettingService")),
});

const somebody = fc.record({
  hasFinished: fc.boolean(),
  hasMicrophone: fc.boolean(),
  /** After how many steps of the phone each run of the app ends. */
  ends: fc.array(fc.integer({ min: 1, max: 90 }), { minLength: 1, maxLength: 3 }),
  /** At the last start but one. */
  isOnline: fc.boolean(),
});

fuzz(
  "whoever is cut off while signing in goes on where they belong",
  { all: 300, share: 12 },
  async () => {
    const server = await startTalvoranServer();
    onTestFinished(() => server.close());
    let count = 0;

    return fc.asyncProperty(somebody, async ({ hasFinished, hasMicrophone, ends, isOnline }) => {
      const microphone = hasMicrophone ? "granted" : "denied";
      const phone = new FaultyPhone({ permissions: { microphone } });
      phone.show("main");
      const open = async () => {
        const app = await phone.run("main", load);
        pages.navigationRef = new app.Pages();
        return app;
      };
      const store = (name: string, values: object) =>
        phone.own.call("StorageModule", "set", [name, values]);
      await store("shared", { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url });
      await store("local", {
        "app-settings": { settingsVersion: 4, hasFinishOnboarding: hasFinished },
      });

      const user = { onboarding: { android: { completed: hasFinished } } };
      const link = server.signIn({ email: `person${count++}@example.com`, user });
      const first = await open();
      await first.authInfoActions.loginWithEmail();
      let work: () => Promise<unknown> = () => first.authInfoActions.loginWithAuthInfo({ ...link });
      for (const end of ends) {
        await untilKilled(phone, end, work);
        work = (await open()).resumeSignIn;
      }
      phone.settings.change({ online: isOnline });
      await work();

      phone.settings.change({ online: true });
      const app = await open();
      await app.resumeSignIn();
      const { isLogin, route } = await app.checkPermissionAndOnboarding();
      const settings = await app.appSettingService.getAppSettings();
      const isThrough = hasFinished && hasMicrophone;
      expect(route).toBe(!isLogin ? "Login" : isThrough ? "Main" : "PermissionAccess");
      if (isLogin && !isThrough) {
        expect(settings.completedOnboardingStep).toBe(hasFinished ? 8 : undefined);
      }
    });
  },
);

/** The app does nothing any more after so many steps, unless the work has ended before. */
async function untilKilled(phone: FaultyPhone, end: number, work: () => Promise<unknown>) {
  let steps = 0;
  const killed = new Promise<void>((resolve) => {
    phone.onStep = () => {
      if (++steps < end) return;
      phone.connect("main");
      resolve();
    };
  });
  await Promise.race([killed, work()]);
  phone.onStep = () => {};
}
