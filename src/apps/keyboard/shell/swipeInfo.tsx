import { createContext, type ReactNode, useContext, useState } from "react";
import { createStore, type StoreApi, useStore } from "zustand";

export interface SwipeInfoState {
  /** Whether at least one control is currently blocking page swipes. */
  isSwipeLocked: boolean;
  /** Whether the user is currently swiping from one page to another. */
  isSwipeGesture: boolean;
  /** Index of the visible page in the list of the user's keyboards. */
  currentIndex: number;
}

type PageNavigator = (index: number) => void;

/**
 * Actions and getters. The getters return the latest value immediately, without waiting for a
 * re-render.
 */
export interface SwipeInfoActions {
  /** Blocks page swipes. Locks are counted, so each call needs a matching call of `unlockSwipe`. */
  lockSwipe(): void;
  unlockSwipe(): void;
  setSwipeGesture(isSwipeGesture: boolean): void;
  getSwipeLocked(): boolean;
  getSwipeGesture(): boolean;
  setCurrentIndex(index: number): void;
  getCurrentIndex(): number;
  markKeyPress(): void;
  /**
   * Returns the time of the last key press, as measured by `performance.now()`. Returns `-Infinity`
   * if no key has been pressed yet.
   */
  getLastKeyPressAt(): number;
  getLastLockAt(): number;
  getLastUnlockAt(): number;
  navigateToPage(index: number): void;
  registerNavigateToPage(navigator: PageNavigator): void;
}

export interface SwipeInfo {
  store: StoreApi<SwipeInfoState>;
  actions: SwipeInfoActions;
}

const INITIAL_STATE: SwipeInfoState = {
  isSwipeLocked: false,
  isSwipeGesture: false,
  currentIndex: 0,
};

export function createSwipeInfo(): SwipeInfo {
  const store = createStore<SwipeInfoState>()(() => INITIAL_STATE);
  const { getState, setState } = store;
  let lockCount = 0;
  let lastLockAt = Number.NEGATIVE_INFINITY;
  let lastUnlockAt = Number.NEGATIVE_INFINITY;
  let lastKeyPressAt = Number.NEGATIVE_INFINITY;
  let navigate: PageNavigator = () => {};

  /** Notifies subscribers only if the value has changed. */
  const updateState = <Key extends keyof SwipeInfoState>(key: Key, value: SwipeInfoState[Key]) => {
    if (getState()[key] !== value) setState({ [key]: value });
  };

  return {
    store,
    actions: {
      lockSwipe() {
        lastLockAt = performance.now();
        lockCount++;
        updateState("isSwipeLocked", true);
      },
      unlockSwipe() {
        lastUnlockAt = performance.now();
        lockCount = Math.max(0, lockCount - 1);
        updateState("isSwipeLocked", lockCount > 0);
      },
      setSwipeGesture: (isSwipeGesture) => updateState("isSwipeGesture", isSwipeGesture),
      getSwipeLocked: () => getState().isSwipeLocked,
      getSwipeGesture: () => getState().isSwipeGesture,
      setCurrentIndex: (index) => updateState("currentIndex", index),
      getCurrentIndex: () => getState().currentIndex,
      markKeyPress() {
        lastKeyPressAt = performance.now();
      },
      getLastKeyPressAt: () => lastKeyPressAt,
      getLastLockAt: () => lastLockAt,
      getLastUnlockAt: () => lastUnlockAt,
      navigateToPage: (index) => navigate(index),
      registerNavigateToPage(navigator) {
        navigate = navigator;
      },
    },
  };
}

const noop = () => {};
const returnFalse = () => false;
const returnNegativeInfinity = () => Number.NEGATIVE_INFINITY;

const DEFAULT_SWIPE_INFO: SwipeInfo = {
  store: createStore<SwipeInfoState>()(() => INITIAL_STATE),
  actions: {
    lockSwipe: noop,
    unlockSwipe: noop,
    setSwipeGesture: noop,
    getSwipeLocked: returnFalse,
    getSwipeGesture: returnFalse,
    setCurrentIndex: noop,
    getCurrentIndex: () => INITIAL_STATE.currentIndex,
    markKeyPress: noop,
    getLastKeyPressAt: returnNegativeInfinity,
    getLastLockAt: returnNegativeInfinity,
    getLastUnlockAt: returnNegativeInfinity,
    navigateToPage: noop,
    registerNavigateToPage: noop,
  },
};

const SwipeInfoContext = createContext(DEFAULT_SWIPE_INFO);

export function SwipeInfoProvider({ children }: { children: ReactNode }) {
  const [swipeInfo] = useState(createSwipeInfo);
  return <SwipeInfoContext value={swipeInfo}>{children}</SwipeInfoContext>;
}

/**
 * Returns a part of the swipe state. Select only the values that the component renders, because the
 * others change during every swipe and would re-render it.
 */
export function useSwipeInfoState<Selected>(select: (state: SwipeInfoState) => Selected): Selected {
  return useStore(useContext(SwipeInfoContext).store, select);
}

/** Returns the store and its actions without subscribing the component to the state. */
export const useSwipeInfo = () => useContext(SwipeInfoContext);

export const useSwipeInfoActions = () => useContext(SwipeInfoContext).actions;
