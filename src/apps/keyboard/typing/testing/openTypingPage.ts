import { vi } from "vitest";
import { typingPage } from "../../../../../phone/process/keyboardsOf";
import { FakeTextField } from "../../../../../phone/testing/FakeTextField";
import { advanceTime, runTimersUntil } from "../../../../../phone/testing/fakeTime";
import { TestPhone } from "../../../../../phone/testing/phone";

const SIZE = { width: 400, height: 216 };

const load = async () => ({
  ...(await import("../../../../foundation/state/sharedLocalSettings")),
  ...(await import("../../../../keyboard-engine/composition/inputMethodEngineService")),
  ...(await import("../../../../keyboard-engine/composition/inputMethodEngineState")),
  ...(await import("../../../../input-methods/inputMethods")),
  ...(await import("../../shell/gestureInfo")),
  ...(await import("../../shell/pages/Pager")),
  ...(await import("../../shell/swipeInfo")),
  ...(await import("../comeIntoView")),
  ...(await import("../inputMethodInfo")),
  ...(await import("../keys/resolveKey")),
  ...(await import("../TypingPage")),
  ...(await import("../touches/KeyTouches")),
  ...(await import("../enqueueTyping")),
});

interface Point {
  x: number;
  y: number;
}

interface Options {
  feelsViewsFirst?: boolean;
  isReturnKeyDisabled?: boolean;
  /** Words are composed; else their letters stand for themselves. */
  composes?: boolean;
  /** Of the field. */
  keyboardType?: number;
}

/** One page of keys under real fingers, beside a page without any; only the picture is missing. */
export async function openTypingPage(id: string, text = "", options: Options = {}) {
  const openPage = await startKeyboard();
  return openPage(id, text, options);
}

/** For many pages, one after the other: close each when its work is done. */
export async function startKeyboard(phone: TestPhone = new TestPhone()) {
  vi.useRealTimers();
  const app = await phone.run("keyboard", load);
  const { inputMethodEngineService: engine } = app;
  app.useSharedLocalSettingsState.setState({ enableInputMethodHaptics: true });
  phone.focusText();
  engine.followHost();
  // It may take a while, by the real clock.
  await engine.initialize(toEntry("ime:ja-JP:kana_12key_flick"));
  await engine.leave();
  return (...page: Parameters<typeof openTypingPage>) => openPage(phone, app, ...page);
}

const toEntry = (id: string) => typingPage(id.replace("ime:", ""));

async function openPage(
  phone: TestPhone,
  app: Awaited<ReturnType<typeof load>>,
  id: string,
  text = "",
  {
    feelsViewsFirst = true,
    isReturnKeyDisabled = false,
    composes = false,
    keyboardType = 0,
  }: Options = {},
) {
  vi.useFakeTimers({ now: 1_000_000 });
  const field = new FakeTextField("com.example.notes", keyboardType);
  field.replace(0, 0, text);
  phone.focusField(field);
  const engine = app.inputMethodEngineService;
  await runTimersUntil<unknown>(composes ? engine.initialize(toEntry(id)) : engine.leave());

  const method = app.getAllInputMethods().find((each) => each.id === id);
  if (!method) throw new Error(`There is no ${id}.`);
  const gestures = app.createGestureInfoStore();
  const swipe = app.createSwipeInfo();
  const info = app.createInputMethodInfoStore(method);
  info.getState().layOut(SIZE);
  const { pressKey } = new app.TypingPage(info, () => isReturnKeyDisabled);
  const touches = new app.KeyTouches({ info, swipe, gestures, pressKey });
  const pager = new app.Pager({
    pageCount: 2,
    initialPage: 0,
    width: SIZE.width,
    swipe: swipe.actions,
    isBlocked: () => false,
    onTurn: () => {},
  });
  const stopPager = pager.follow(gestures);
  let stop = app.comeIntoView(info, touches, "");
  await advanceTime(10);
  swipe.store.subscribe((now, before) => {
    if (now.currentIndex === before.currentIndex) return;
    stop();
    stop = now.currentIndex === 0 ? app.comeIntoView(info, touches, "") : () => {};
  });

  const down = new Map<number, Point>();
  /** What has been offered where a finger came down. */
  const offered = new Map<number, () => void>();
  const { startPan, updatePan, endPan, cancelPan } = gestures.getState();
  const VIEWS = { Start: startPan, Move: updatePan, End: endPan, Cancel: cancelPan };
  type Kind = keyof typeof VIEWS;
  const feel = (kind: Kind, identifier: number, { x, y }: Point, timestamp = performance.now()) => {
    // With fewer digits than the phone tells it, as on a device.
    const touch = { identifier, pageX: Math.fround(x), pageY: Math.fround(y), timestamp };
    const choose = offered.get(identifier);
    if (kind === "Start") {
      const withdraw =
        choose &&
        touches.targets.add({ current: { locate: () => () => true, choose, mayGo: true } });
      touches.feel(touch);
      withdraw?.();
    } else if (kind === "Move") {
      touches.feelMove(touch);
    } else {
      offered.delete(identifier);
      touches.feelNoMore(touch, kind === "Cancel");
    }
    VIEWS[kind](touch);
  };
  const tell = (kind: Kind, finger: number, { x, y }: Point) =>
    phone.emit("keyboard", `onNativeTouch${kind}`, { touches: [{ id: finger, x, y }] });
  /** What the script has had no time to hear of. */
  let unheard: (() => Promise<void>)[] | null = null;
  /** The raw touch comes in a task of its own: before the views have felt the finger, or after. */
  const touch = async (...[kind, finger, point]: Parameters<typeof tell>) => {
    const now = performance.now();
    const hear = async () => {
      if (feelsViewsFirst) feel(kind, finger, point, now);
      tell(kind, finger, point);
      await advanceTime(0);
      if (!feelsViewsFirst) feel(kind, finger, point, now);
    };
    if (unheard) unheard.push(hear);
    else await hear();
  };
  const type = (effect: () => Promise<unknown>) => () => app.enqueueTyping(effect);
  return {
    phone,
    field,
    async close() {
      stop();
      stopPager();
      phone.blurField();
      await advanceTime(500);
      vi.useRealTimers();
    },
    info: info.getState,
    /** As chosen in the main app. */
    setHaptics: (enableInputMethodHaptics: boolean) =>
      app.useSharedLocalSettingsState.setState({ enableInputMethodHaptics }),
    page: swipe.actions.getCurrentIndex,
    turn: (page = 1) => swipe.actions.navigateToPage(page),
    composed: app.useInputMethodEngineState.getState,
    /** For `press`: what lies beside the keys, as it is shown now. */
    word(place: number) {
      const { candidates, input } = app.useInputMethodEngineState.getState();
      const word = candidates[place % candidates.length];
      return word && { word, input, choose: type(() => engine.selectCandidate(word, input)) };
    },
    writeSign: app.insertDirectly,
    type: (effect: (service: typeof engine) => Promise<unknown>) => type(() => effect(engine))(),
    /** For so long the script has no time for any finger. */
    stall(milliseconds: number): void {
      unheard ??= [];
      setTimeout(async () => {
        for (let hear = unheard?.shift(); hear; hear = unheard?.shift()) await hear();
        unheard = null;
      }, milliseconds);
    },
    openCandidates: () => info.setState({ isCandidatePanelOpen: true }),
    closeCandidates: () => info.setState({ isCandidatePanelOpen: false }),
    pass: advanceTime,
    finish: runTimersUntil,
    /** The middle of a key, by what it shows or what it is; "gap:a" is the room beside "a". */
    key(name: string): Point {
      const { shiftState, getCells } = info.getState();
      const cell = getCells().find(
        ({ key }) =>
          (shiftState === "off" ? key.label : key.uppercaseLabel) === name ||
          key.type === name ||
          `gap:${key.delegateKey}` === name,
      );
      if (!cell) throw new Error(`There is no key ${name}.`);
      const { x, y, width, height } = cell.layout;
      return { x: x + width / 2, y: y + height / 2 };
    },
    async press(point: Point, finger = 0, choose?: () => void) {
      down.set(finger, point);
      if (choose) offered.set(finger, choose);
      await touch("Start", finger, point);
    },
    async slide(x: number, y = 0, finger = 0) {
      const from = down.get(finger) as Point;
      const point = { x: from.x + x, y: from.y + y };
      down.set(finger, point);
      await touch("Move", finger, point);
    },
    async lift(finger = 0) {
      await touch("End", finger, down.get(finger) as Point);
      down.delete(finger);
    },
    /** The keyboard is too busy to hear of the finger before it has lifted. */
    async swipeUnheard(from: Point, x: number, y = 0, afterwards = () => {}) {
      const to = { x: from.x + x, y: from.y + y };
      const events: Parameters<typeof tell>[] = [
        ["Start", 0, from],
        ["Move", 0, to],
        ["End", 0, to],
      ];
      for (const event of events) feel(...event);
      afterwards();
      for (const event of events) tell(...event);
      await advanceTime(0);
    },
    /** The phone has told of all these taps before any view feels the first. */
    async tapUnfelt(...taps: { point: Point; choose?: (() => void) | undefined }[]) {
      for (const { point } of taps) {
        tell("Start", 0, point);
        tell("End", 0, point);
      }
      await advanceTime(0);
      for (const { point, choose } of taps) {
        if (choose) offered.set(0, choose);
        feel("Start", 0, point);
        feel("End", 0, point);
      }
      await advanceTime(100);
    },
    /** A notice lies over the keys, feels the finger in their place, and goes with it. */
    async tapNotice(point: Point) {
      const { setDisabled, recordDismissTap } = gestures.getState();
      const touch = { identifier: 0, pageX: point.x, pageY: point.y, timestamp: performance.now() };
      setDisabled(true);
      VIEWS.Start(touch);
      tell("Start", 0, point);
      await advanceTime(50);
      VIEWS.End(touch);
      recordDismissTap(touch);
      tell("End", 0, point);
      await advanceTime(0);
      setDisabled(false);
    },
    async cancel(finger = 0) {
      await touch("Cancel", finger, down.get(finger) as Point);
      down.delete(finger);
    },
  };
}
