import {
  createContext,
  createRef,
  type ReactNode,
  type RefObject,
  useContext,
  useState,
} from "react";
import { Animated, type View } from "react-native";
import { createStore, type StoreApi, useStore } from "zustand";
import { SCREEN_WIDTH } from "../../../foundation/screenConstants";
import { useAppOnboardingState } from "../../../foundation/state/appOnboardingState";
import { useKeyboardContext } from "../../../keyboard-engine/host/keyboardContext";
import { throttle } from "../../../ui/hooks/throttle";

/** One finger of a touch event; positions are points from the keyboard's top left corner. */
export interface Touch {
  identifier: string | number;
  pageX: number;
  pageY: number;
  /** In milliseconds, by a clock of the phone's own. */
  timestamp?: number;
}

/** The one finger that the keyboard as a whole follows: the first that went down. */
export interface GestureInfo {
  /** An overlay blocks typing. */
  isDisabled: boolean;
  isPanning: boolean;
  /** The system has taken the last finger away: it was lifted nowhere. */
  isCancelled: boolean;
  /** When the last finger came down and was lifted, by its own time. */
  pressedAt?: number;
  liftedAt?: number;
  /** The latest touches on what goes when it is tapped: two thumbs may have one each. */
  recentDismissTaps: Touch[];
  touchId: Touch["identifier"] | null;
  absoluteX: number;
  absoluteY: number;
  startX: number;
  startY: number;
  deltaX: number;
  deltaY: number;
  /** 0 until the first layout: use the screen's width then. */
  containerWidth: number;
  containerHeight: number;
  containerRef: RefObject<View | null>;
  /** The horizontal distance at every move; the fields above lag up to 50 ms behind. */
  deltaXAnim: Animated.Value;

  startPan(touch: Touch): void;
  updatePan(touch: Touch): void;
  endPan(touch: Touch): void;
  cancelPan(touch: Touch): void;
  updateWidth(width: number): void;
  updateHeight(height: number): void;
  setDisabled(isDisabled: boolean): void;
  recordDismissTap(touch: Touch): void;
  /** Whoever taps twice on what then goes means nothing that comes to its place. */
  isAccidentalTap(touch: Touch): boolean;
}

export type GestureInfoStore = StoreApi<GestureInfo>;

/** Whoever draws the position is drawn anew at most this often. */
const POSITION_UPDATE_INTERVAL_MS = 50;

/** In milliseconds, for a slow hand, and in points. */
const MAX_DOUBLE_TAP_DELAY_MS = 400;
const MAX_DOUBLE_TAP_DISTANCE = 20;

const isOnboardingActive = () =>
  useAppOnboardingState.getState().currentOnboardingStep !== undefined;

/** One for each showing of the keyboard. */
export function createGestureInfoStore(isSelfApp = false): GestureInfoStore {
  const createdAt = performance.now();
  return createStore<GestureInfo>()((set, get) => {
    const isTracked = (touch: Touch) => get().touchId === touch.identifier;
    const getPosition = ({ pageX, pageY }: Touch) => {
      const { startX, startY } = get();
      return { absoluteX: pageX, absoluteY: pageY, deltaX: pageX - startX, deltaY: pageY - startY };
    };
    const updatePosition = throttle(
      (touch: Touch) => set(getPosition(touch)),
      POSITION_UPDATE_INTERVAL_MS,
    );
    const endTouch = (touch: Touch, isCancelled: boolean) => {
      if (!isTracked(touch)) return;
      updatePosition.cancel();
      get().deltaXAnim.setValue(touch.pageX - get().startX);
      const liftedAt = touch.timestamp;
      set({ touchId: null, isPanning: false, isCancelled, liftedAt, ...getPosition(touch) });
    };

    return {
      isDisabled: false,
      isPanning: false,
      isCancelled: false,
      recentDismissTaps: [],
      touchId: null,
      absoluteX: 0,
      absoluteY: 0,
      startX: 0,
      startY: 0,
      deltaX: 0,
      deltaY: 0,
      // Until the keyboard is measured: what it draws first need not move then.
      containerWidth: SCREEN_WIDTH,
      containerHeight: 0,
      containerRef: createRef<View>(),
      deltaXAnim: new Animated.Value(0),

      startPan(touch) {
        if (get().touchId !== null && !isTracked(touch)) return;
        updatePosition.cancel();
        get().deltaXAnim.setValue(0);
        // A third tap as quick is no more meant than the second.
        if (get().isAccidentalTap(touch)) get().recordDismissTap(touch);
        // The end of a touch is lost when the view under it goes.
        if (isTracked(touch)) set({ isPanning: false, isCancelled: true });
        set({
          touchId: touch.identifier,
          isPanning: true,
          isCancelled: false,
          pressedAt: touch.timestamp,
          absoluteX: touch.pageX,
          absoluteY: touch.pageY,
          startX: touch.pageX,
          startY: touch.pageY,
          deltaX: 0,
          deltaY: 0,
        });
      },
      updatePan(touch) {
        if (!isTracked(touch)) return;
        get().deltaXAnim.setValue(touch.pageX - get().startX);
        updatePosition(touch);
      },
      endPan: (touch) => endTouch(touch, false),
      cancelPan: (touch) => endTouch(touch, true),
      updateWidth: (containerWidth) => set({ containerWidth }),
      updateHeight: (containerHeight) => set({ containerHeight }),
      setDisabled: (isDisabled) => set({ isDisabled }),
      recordDismissTap({ identifier, pageX, pageY, timestamp }) {
        const touch = { identifier, pageX, pageY, timestamp };
        set({ recentDismissTaps: [touch, ...get().recentDismissTaps.slice(0, 1)] });
      },
      isAccidentalTap({ pageX, pageY, timestamp = Number.NaN }) {
        // The keyboard comes up under the finger that has gone on to an exercise.
        if (
          isSelfApp &&
          isOnboardingActive() &&
          performance.now() - createdAt < MAX_DOUBLE_TAP_DELAY_MS
        )
          return true;
        return get().recentDismissTaps.some(
          (dismissTap) =>
            timestamp - (dismissTap.timestamp ?? Number.NaN) < MAX_DOUBLE_TAP_DELAY_MS &&
            Math.hypot(pageX - dismissTap.pageX, pageY - dismissTap.pageY) <
              MAX_DOUBLE_TAP_DISTANCE,
        );
      },
    };
  });
}

/**
 * Whether the last finger was lifted sooner than something counts as held, by its own time:
 * on a busy phone the timer of a long press comes before a lift that has been waiting.
 */
export const wasTap = (
  { isCancelled, pressedAt = 0, liftedAt = Number.POSITIVE_INFINITY }: GestureInfo,
  longPressDelayMs: number,
) => !isCancelled && liftedAt - pressedAt < longPressDelayMs;

const GestureInfoStoreContext = createContext<GestureInfoStore | null>(null);

export function GestureInfoProvider({ children }: { children: ReactNode }) {
  const { isSelfApp } = useKeyboardContext();
  const [store] = useState(() => createGestureInfoStore(isSelfApp));
  return <GestureInfoStoreContext value={store}>{children}</GestureInfoStoreContext>;
}

/** For handlers, which read it when they run. */
export function useGestureInfoStore(): GestureInfoStore {
  const store = useContext(GestureInfoStoreContext);
  if (!store) throw new Error("useGestureInfoStore must be used within GestureInfoProvider");
  return store;
}

export function useGestureInfoState<Selected>(select: (state: GestureInfo) => Selected): Selected {
  return useStore(useGestureInfoStore(), select);
}
