// @vitest-environment jsdom
import fc from "fast-check";
import { afterEach, expect, onTestFinished, vi } from "vitest";
import { fuzz } from "../../../../phone/testing/fuzz";
import { startTalvoranServer } from "../../../../server/startTalvoranServer";
import type { Pages } from "../shell/testing/Pages";
import { NewUser } from "./testing/NewUser";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../shell/navigation/navigationRef", () => pages);
vi.mock("../screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../../../ui/overlays/GlobalActionSheet", () => ({ GlobalActionSheet: {} }));

afterEach(() => void vi.useRealTimers());

type Deed = (newcomer: NewUser) => unknown;

const DEEDS: Record<string, Deed> = {
  goOn: (newcomer) => newcomer.goOn(),
  goOnTwice: (newcomer) => Promise.all([newcomer.goOn(), newcomer.goOn()]),
  goBack: ({ offers, page }) => offers[page]?.back?.(),
  goBackAndOn: ({ offers, page }) => Promise.all([offers[page]?.back?.(), offers[page]?.next()]),
  speak: (newcomer) => newcomer.speak(),
  leave: ({ phone }) => phone.home(),
  comeBack: ({ phone }) => phone.show("main"),
  chooseOtherKeyboard: ({ phone }) => phone.settings.change({ keyboardActive: false }),
  removeKeyboard: (newcomer) => newcomer.elsewhere({ keyboardEnabled: false }),
  refuseMicrophone: (newcomer) => newcomer.answerMicrophone("Don't allow"),
  takeMicrophone: (newcomer) => newcomer.elsewhere({ permissions: { microphone: "denied" } }),
  loseNetwork: ({ phone }) => phone.settings.change({ online: false }),
  findNetwork: ({ phone }) => phone.settings.change({ online: true }),
  failStorage: ({ phone }) => phone.failFor(1000, "StorageModule"),
  kill: (newcomer) => newcomer.open(),
};

const deed = fc.record({
  name: fc.oneof(
    { weight: 2, arbitrary: fc.constant("goOn") },
    { weight: 1, arbitrary: fc.constantFrom(...Object.keys(DEEDS)) },
  ),
  /** Until the next one, in milliseconds. */
  wait: fc.constantFrom(0, 20, 300, 1500),
});

const deeds = fc.array(deed, { maxLength: 40, size: "max" });

const step = fc.option(fc.nat(12), { nil: undefined });

/** Most begin at the beginning, and some with what an older version has left. */
const settings = fc.oneof(
  { weight: 3, arbitrary: fc.constant({}) },
  {
    weight: 1,
    arbitrary: fc.record({
      currentOnboardingStep: step,
      completedOnboardingStep: step,
      hasFinishOnboarding: fc.boolean(),
      hasActiveKeyboard: fc.boolean(),
      hasAllowPrivate: fc.boolean(),
    }),
  },
);

fuzz("nobody gets stuck on the way to the first page", { all: 1000, share: 15 }, async () => {
  const server = await startTalvoranServer({ clock: () => Date.now() });
  onTestFinished(() => server.close());
  return fc.asyncProperty(settings, deeds, async (settings, deeds) => {
    const newcomer = new NewUser(pages);
    await newcomer.start(server, settings);
    vi.useFakeTimers({
      toFake: ["Date", "performance", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
    });
    try {
      await newcomer.live(1500);
      for (const { name, wait } of deeds) {
        const work = Promise.resolve(DEEDS[name]?.(newcomer)).catch(() => {});
        if (name === "kill") await work;
        await newcomer.live(wait);
      }
      newcomer.phone.settings.change({ online: true });
      // The storage works again by then.
      await newcomer.live(1000);
      for (let taps = 0; newcomer.page !== "Main" && taps < 40; taps++) {
        newcomer.goOn();
        await newcomer.live(1500);
      }
      expect(newcomer.page).toBe("Main");
      expect(newcomer.falls).toEqual([]);
    } finally {
      newcomer.close();
      vi.useRealTimers();
    }
  });
});
