import { vi } from "vitest";
import { createKeyboardEntry } from "../../../../../phone/process/createKeyboardSettings";
import { FakeTextField } from "../../../../../phone/testing/FakeTextField";
import { advanceTime, runTimersUntil } from "../../../../../phone/testing/fakeTime";
import { TestPhone } from "../../../../../phone/testing/TestPhone";

const GRID_SIZE = { width: 400, height: 216 };

const loadKeyboardModules = async () => ({
  ...(await import("../../../../foundation/state/sharedLocalSettings")),
  ...(await import("../../../../keyboard-engine/composition/inputMethodEngineService")),
  ...(await import("../../../../keyboard-engine/composition/inputMethodEngineState")),
  ...(await import("../../../../input-methods/inputMethods")),
  ...(await import("../../shell/gestureInfo")),
  ...(await import("../../shell/pages/Pager")),
  ...(await import("../../shell/swipeInfo")),
  ...(await import("../activateTypingPage")),
  ...(await import("../inputMethodInfo")),
  ...(await import("../keys/resolveKey")),
  ...(await import("../KeyPressHandler")),
  ...(await import("../touches/KeyTouchDispatcher")),
  ...(await import("../enqueueTyping")),
});

interface Point {
  x: number;
  y: number;
}

interface TypingPageOptions {
  isViewTouchFirst?: boolean;
  isReturnKeyDisabled?: boolean;
  /**
   * Whether the composition engine is running. By default, it isn't, and letters are inserted
   * directly.
   */
  hasEngine?: boolean;
  /** Input type of the text field, as in `HostInputContext`. */
  keyboardType?: number;
}

/**
 * Opens a keyboard with a typing page and an empty second page. Nothing is rendered. Tests operate
 * the keyboard with simulated touches.
 */
export async function openTypingPage(id: string, text = "", options: TypingPageOptions = {}) {
  const openPage = await startKeyboard();
  return openPage(id, text, options);
}

/**
 * Starts a keyboard and returns a function that opens typing pages. Close each page before opening
 * the next one.
 */
export async function startKeyboard(phone: TestPhone = new TestPhone()) {
  vi.useRealTimers();
  const app = await phone.loadInApp("keyboard", loadKeyboardModules);
  const { inputMethodEngineService: engine } = app;
  app.useSharedLocalSettingsState.setState({ enableInputMethodHaptics: true });
  phone.focusTextField();
  engine.subscribeToHostEvents();
  // Start the engine before faking the timers, because starting it takes real time.
  await engine.initialize(createEntryFromId("ime:ja-JP:kana_12key_flick"));
  await engine.deactivate();
  return (...pageArgs: Parameters<typeof openTypingPage>) => openPage(phone, app, ...pageArgs);
}

const createEntryFromId = (id: string) => createKeyboardEntry(id.replace("ime:", ""));

async function openPage(
  phone: TestPhone,
  app: Awaited<ReturnType<typeof loadKeyboardModules>>,
  inputMethodId: string,
  text = "",
  {
    isViewTouchFirst = true,
    isReturnKeyDisabled = false,
    hasEngine = false,
    keyboardType = 0,
  }: TypingPageOptions = {},
) {
  vi.useFakeTimers({ now: 1_000_000 });
  const field = new FakeTextField("com.example.notes", keyboardType);
  field.replace(0, 0, text);
  phone.focusField(field);
  const engine = app.inputMethodEngineService;
  await runTimersUntil<unknown>(
    hasEngine ? engine.initialize(createEntryFromId(inputMethodId)) : engine.deactivate(),
  );

  const method = app.getAllInputMethods().find((inputMethod) => inputMethod.id === inputMethodId);
  if (!method) throw new Error(`Unknown input method: ${inputMethodId}`);
  const gestureStore = app.createGestureInfoStore();
  const swipeInfo = app.createSwipeInfo();
  const infoStore = app.createInputMethodInfoStore(method);
  infoStore.getState().setGridSize(GRID_SIZE);
  const { pressKey } = new app.KeyPressHandler(infoStore, () => isReturnKeyDisabled);
  const touchDispatcher = new app.KeyTouchDispatcher({
    infoStore,
    swipeInfo,
    gestureStore,
    pressKey,
  });
  const pager = new app.Pager({
    pageCount: 2,
    initialPage: 0,
    width: GRID_SIZE.width,
    swipeActions: swipeInfo.actions,
    isPagingBlocked: () => false,
    onPageChange: () => {},
  });
  const stopPager = pager.subscribeToGestures(gestureStore);
  let deactivatePage = app.activateTypingPage(infoStore, touchDispatcher, "");
  await advanceTime(10);
  swipeInfo.store.subscribe((current, previous) => {
    if (current.currentIndex === previous.currentIndex) return;
    deactivatePage();
    deactivatePage =
      current.currentIndex === 0
        ? app.activateTypingPage(infoStore, touchDispatcher, "")
        : () => {};
  });

  const fingerPositions = new Map<number, Point>();
  /** Callbacks of the touched candidates, syllables and symbols, by finger ID. */
  const targetSelections = new Map<number, () => void>();
  const { startPan, updatePan, endPan, cancelPan } = gestureStore.getState();
  const viewTouchHandlers = { Start: startPan, Move: updatePan, End: endPan, Cancel: cancelPan };
  type TouchPhase = keyof typeof viewTouchHandlers;
  const sendViewTouch = (
    phase: TouchPhase,
    identifier: number,
    { x, y }: Point,
    timestamp = performance.now(),
  ) => {
    // On a device, the coordinates of React Native's touch events are less precise than those of
    // native touch events.
    const touch = { identifier, pageX: Math.fround(x), pageY: Math.fround(y), timestamp };
    const select = targetSelections.get(identifier);
    if (phase === "Start") {
      const removeTarget =
        select &&
        touchDispatcher.targets.addTarget({
          current: { createHitTest: () => () => true, select, mayDisappear: true },
        });
      touchDispatcher.handleViewTouchStart(touch);
      removeTarget?.();
    } else if (phase === "Move") {
      touchDispatcher.handleViewTouchMove(touch);
    } else {
      targetSelections.delete(identifier);
      touchDispatcher.handleViewTouchEnd(touch, phase === "Cancel");
    }
    viewTouchHandlers[phase](touch);
  };
  const sendNativeTouch = (phase: TouchPhase, finger: number, { x, y }: Point) =>
    phone.emit("keyboard", `onNativeTouch${phase}`, { touches: [{ id: finger, x, y }] });
  /**
   * Touches that will be delivered when the JS thread is unblocked. Null if the thread isn't
   * blocked.
   */
  let pendingTouches: (() => Promise<void>)[] | null = null;
  /**
   * Sends a touch twice, as it happens on a device: as a React Native touch event and as a native
   * event. `isViewTouchFirst` determines which one arrives first.
   */
  const sendTouch = async (...[phase, finger, point]: Parameters<typeof sendNativeTouch>) => {
    const touchedAt = performance.now();
    const deliverTouch = async () => {
      if (isViewTouchFirst) sendViewTouch(phase, finger, point, touchedAt);
      sendNativeTouch(phase, finger, point);
      await advanceTime(0);
      if (!isViewTouchFirst) sendViewTouch(phase, finger, point, touchedAt);
    };
    if (pendingTouches) pendingTouches.push(deliverTouch);
    else await deliverTouch();
  };
  const createTypingTask = (performEdit: () => Promise<unknown>) => () =>
    app.enqueueTyping(performEdit);
  return {
    phone,
    field,
    async closePage() {
      deactivatePage();
      stopPager();
      phone.blurField();
      await advanceTime(500);
      vi.useRealTimers();
    },
    getInfoState: infoStore.getState,
    /** Turns haptic feedback for typing on or off, like the setting in the main app. */
    setHaptics: (enableInputMethodHaptics: boolean) =>
      app.useSharedLocalSettingsState.setState({ enableInputMethodHaptics }),
    getPageIndex: swipeInfo.actions.getCurrentIndex,
    switchPage: (index = 1) => swipeInfo.actions.navigateToPage(index),
    getEngineState: app.useInputMethodEngineState.getState,
    /**
     * Returns a displayed candidate, and the callback that must be passed to `press` to select it.
     */
    getCandidate(index: number) {
      const { candidates, input } = app.useInputMethodEngineState.getState();
      const candidate = candidates[index % candidates.length];
      return (
        candidate && {
          candidate,
          input,
          select: createTypingTask(() => engine.selectCandidate(candidate, input)),
        }
      );
    },
    insertSymbol: app.insertTextWithoutComposing,
    enqueueTyping: (performEdit: (engineService: typeof engine) => Promise<unknown>) =>
      createTypingTask(() => performEdit(engine))(),
    /** Simulates a busy device. Touches during this time are delivered only when it is over. */
    blockJsThread(durationMs: number): void {
      pendingTouches ??= [];
      setTimeout(async () => {
        for (
          let deliverTouch = pendingTouches?.shift();
          deliverTouch;
          deliverTouch = pendingTouches?.shift()
        )
          await deliverTouch();
        pendingTouches = null;
      }, durationMs);
    },
    openCandidatePanel: () => infoStore.setState({ isCandidatePanelOpen: true }),
    closeCandidatePanel: () => infoStore.setState({ isCandidatePanelOpen: false }),
    advanceTime,
    runTimersUntil,
    /**
     * Returns the centre of the key with this label or type. "gap:a" is the gap next to the key
     * "a".
     */
    getKeyCenter(keyName: string): Point {
      const { shiftState, getCells } = infoStore.getState();
      const cell = getCells().find(
        ({ key }) =>
          (shiftState === "off" ? key.label : key.uppercaseLabel) === keyName ||
          key.type === keyName ||
          `gap:${key.delegateKey}` === keyName,
      );
      if (!cell) throw new Error(`The current view has no key "${keyName}".`);
      const { x, y, width, height } = cell.layout;
      return { x: x + width / 2, y: y + height / 2 };
    },
    async press(point: Point, finger = 0, select?: () => void) {
      fingerPositions.set(finger, point);
      if (select) targetSelections.set(finger, select);
      await sendTouch("Start", finger, point);
    },
    async slideFinger(x: number, y = 0, finger = 0) {
      const from = fingerPositions.get(finger) as Point;
      const point = { x: from.x + x, y: from.y + y };
      fingerPositions.set(finger, point);
      await sendTouch("Move", finger, point);
    },
    async liftFinger(finger = 0) {
      await sendTouch("End", finger, fingerPositions.get(finger) as Point);
      fingerPositions.delete(finger);
    },
    /**
     * Simulates a swipe on a busy device. The native events arrive only after React Native has
     * delivered the whole swipe.
     */
    async swipeWhileBusy(from: Point, x: number, y = 0, beforeNativeTouches = () => {}) {
      const to = { x: from.x + x, y: from.y + y };
      const events: Parameters<typeof sendNativeTouch>[] = [
        ["Start", 0, from],
        ["Move", 0, to],
        ["End", 0, to],
      ];
      for (const event of events) sendViewTouch(...event);
      beforeNativeTouches();
      for (const event of events) sendNativeTouch(...event);
      await advanceTime(0);
    },
    /**
     * Simulates several taps on a busy device. React Native delivers the touches only after all
     * native events have arrived.
     */
    async tapWithLateViewTouches(...taps: { point: Point; select?: (() => void) | undefined }[]) {
      for (const { point } of taps) {
        sendNativeTouch("Start", 0, point);
        sendNativeTouch("End", 0, point);
      }
      await advanceTime(0);
      for (const { point, select } of taps) {
        if (select) targetSelections.set(0, select);
        sendViewTouch("Start", 0, point);
        sendViewTouch("End", 0, point);
      }
      await advanceTime(100);
    },
    /** Simulates a tap on a notice that covers the keys and closes when it is tapped. */
    async tapNotice(point: Point) {
      const { setDisabled, recordDismissTap } = gestureStore.getState();
      const touch = { identifier: 0, pageX: point.x, pageY: point.y, timestamp: performance.now() };
      setDisabled(true);
      viewTouchHandlers.Start(touch);
      sendNativeTouch("Start", 0, point);
      await advanceTime(50);
      viewTouchHandlers.End(touch);
      recordDismissTap(touch);
      sendNativeTouch("End", 0, point);
      await advanceTime(0);
      setDisabled(false);
    },
    async cancelTouch(finger = 0) {
      await sendTouch("Cancel", finger, fingerPositions.get(finger) as Point);
      fingerPositions.delete(finger);
    },
  };
}
