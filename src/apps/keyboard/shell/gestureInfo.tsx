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

/**
 * One finger of a touch event. Positions are in points, relative to the keyboard's top left corner.
 */
export interface Touch {
  identifier: string | number;
  pageX: number;
  pageY: number;
  /**
   * Time of the event in milliseconds. Only differences are meaningful, because the clock starts at
   * an arbitrary time.
   */
  timestamp?: number;
}

/** State of the tracked finger. If several fingers are down, only the first one is tracked. */
export interface GestureInfo {
  /** Whether an overlay disables the keys. */
  isDisabled: boolean;
  isPanning: boolean;
  /**
   * Whether the last touch ended without a touch-up event, for example because Android cancelled
   * it.
   */
  isCancelled: boolean;
  /** Event timestamps of the start and end of the last touch. */
  pressedAt?: number;
  liftedAt?: number;
  /**
   * Recent taps that may have made the tapped element disappear, newest first. At most two are
   * stored, one for each thumb.
   */
  recentDismissTaps: Touch[];
  touchId: Touch["identifier"] | null;
  absoluteX: number;
  absoluteY: number;
  startX: number;
  startY: number;
  deltaX: number;
  deltaY: number;
  /**
   * Size of the keyboard. Until the first layout, the width is the screen's width, and the height
   * is 0.
   */
  containerWidth: number;
  containerHeight: number;
  containerRef: RefObject<View | null>;
  /**
   * Horizontal distance from the touch-down position. Updated on every touch move, whereas updates
   * of the positions above are throttled.
   */
  deltaXAnim: Animated.Value;

  startPan(touch: Touch): void;
  updatePan(touch: Touch): void;
  endPan(touch: Touch): void;
  cancelPan(touch: Touch): void;
  updateWidth(width: number): void;
  updateHeight(height: number): void;
  setDisabled(isDisabled: boolean): void;
  recordDismissTap(touch: Touch): void;
  /**
   * Whether to ignore this touch as accidental, for example because it is the second tap of a
   * double tap whose first tap closed the tapped element.
   */
  isAccidentalTap(touch: Touch): boolean;
}

export type GestureInfoStore = StoreApi<GestureInfo>;

/** Throttles position updates while the finger moves, to limit how often components re-render. */
const POSITION_UPDATE_INTERVAL_MS = 50;

/**
 * Two taps within this time and distance (in points) count as a double tap. The time is long enough
 * for users who tap slowly.
 */
const MAX_DOUBLE_TAP_DELAY_MS = 400;
const MAX_DOUBLE_TAP_DISTANCE = 20;

const isOnboardingActive = () =>
  useAppOnboardingState.getState().currentOnboardingStep !== undefined;

/**
 * Creates a store for the current touch. The keyboard uses a new store each time it appears.
 * `isSelfApp` is true if the user is typing in Talvoran's main app.
 */
export function createGestureInfoStore(isSelfApp = false): GestureInfoStore {
  const createdAt = performance.now();
  return createStore<GestureInfo>()((set, get) => {
    const isTrackedTouch = (touch: Touch) => get().touchId === touch.identifier;
    const getTouchPosition = ({ pageX, pageY }: Touch) => {
      const { startX, startY } = get();
      return { absoluteX: pageX, absoluteY: pageY, deltaX: pageX - startX, deltaY: pageY - startY };
    };
    const updatePosition = throttle(
      (touch: Touch) => set(getTouchPosition(touch)),
      POSITION_UPDATE_INTERVAL_MS,
    );
    const endTouch = (touch: Touch, isCancelled: boolean) => {
      if (!isTrackedTouch(touch)) return;
      updatePosition.cancel();
      get().deltaXAnim.setValue(touch.pageX - get().startX);
      const liftedAt = touch.timestamp;
      set({ touchId: null, isPanning: false, isCancelled, liftedAt, ...getTouchPosition(touch) });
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
      // Start with the screen's width, because the keyboard is usually as wide. The first frame
      // then already has the right layout.
      containerWidth: SCREEN_WIDTH,
      containerHeight: 0,
      containerRef: createRef<View>(),
      deltaXAnim: new Animated.Value(0),

      startPan(touch) {
        if (get().touchId !== null && !isTrackedTouch(touch)) return;
        updatePosition.cancel();
        get().deltaXAnim.setValue(0);
        // Record the second tap as well, so that a third quick tap is also ignored.
        if (get().isAccidentalTap(touch)) get().recordDismissTap(touch);
        // React Native sends no touch-up event if the touched view was unmounted. In this case, end
        // the previous touch now, so that subscribers are notified.
        if (isTrackedTouch(touch)) set({ isPanning: false, isCancelled: true });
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
        if (!isTrackedTouch(touch)) return;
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
        // An onboarding exercise opens the keyboard under the finger that tapped its button, so
        // another quick tap would accidentally hit a key.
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
 * Whether the last touch was shorter than a long press, based on its event timestamps. The
 * long-press timer is unreliable on a busy device: it may fire before a touch-up event that is
 * already in the queue.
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

/**
 * Returns the store without subscribing to it, so the component doesn't re-render when the state
 * changes. Use it in event handlers.
 */
export function useGestureInfoStore(): GestureInfoStore {
  const store = useContext(GestureInfoStoreContext);
  if (!store) throw new Error("useGestureInfoStore must be used within GestureInfoProvider");
  return store;
}

export function useGestureInfoState<Selected>(select: (state: GestureInfo) => Selected): Selected {
  return useStore(useGestureInfoStore(), select);
}
