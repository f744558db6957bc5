import { createContext, useContext } from "react";
import { createStore, type StoreApi, useStore } from "zustand";
import type { InputMethod, KeyboardLayoutView } from "../../../input-methods/InputMethod";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { buildKeyCells, type InputKeyCell, type Size } from "./keys/buildKeyCells";
import type { ShiftState } from "./keys/InputKey";
import { isAtSentenceStart } from "./keys/isAtSentenceStart";
import type { KeyOverlay } from "./overlays/KeyOverlay";

/** UI state of one typing page. */
export interface InputMethodInfoState {
  readonly method: InputMethod;
  /** Size of the area that contains the keys. */
  gridSize: Size;
  shiftState: ShiftState;
  viewMode: string;
  /** `cellKey` of the pressed key. */
  pressedCellKey: number | null;
  /** Popup for the pressed key: a preview, a long-press menu or a flick cross. */
  overlay: KeyOverlay | null;
  /** Whether the user is moving the caret with the space bar. */
  isCursorMoving: boolean;
  /** Whether the list of all candidates replaces the keys. */
  isCandidatePanelOpen: boolean;

  setGridSize(size: Size): void;
  getLayoutView(): KeyboardLayoutView;
  /** Returns the keys of the current view with their positions. */
  getCells(): InputKeyCell[];
  toggleShift(): void;
  /** Turns off shift after a letter has been typed. Caps lock stays on. */
  autoLowerShift(): void;
  /**
   * Starts automatic capitalisation for the next letter. The returned function turns shift on or
   * off. It has no effect while caps lock is on, after the user has typed a letter or tapped shift,
   * or after another call of `startAutoShift`.
   */
  startAutoShift(): (shouldCapitalize: () => boolean) => void;
  setViewMode(viewMode: string): void;
  /** Resets the page to its initial state. */
  reset(): void;
}

export type InputMethodInfoStore = StoreApi<InputMethodInfoState>;

/** Two taps on shift within this time turn on caps lock. */
const MAX_DOUBLE_TAP_DELAY_MS = 350;

/**
 * IDs of the input methods with caps lock on. Caps lock survives switching to another page and
 * back, until the keyboard hides.
 */
const capsLockedMethodIds = new Set<string>();
keyboardInputService.addListener("onKeyboardWillHide", () => capsLockedMethodIds.clear());

/**
 * Grid size of the last measured page. All pages have the same size, so a new page can render its
 * keys before it has been measured.
 */
let latestGridSize: Size = { width: 0, height: 0 };

export function createInputMethodInfoStore(method: InputMethod): InputMethodInfoStore {
  const { views } = method.layout;
  const { autoCapitalize } = method.behaviors;
  /** Uses the host app's last report, because the first frame must not wait for a new one. */
  const getInitialShiftState = (): ShiftState => {
    if (capsLockedMethodIds.has(method.id)) return "capsLock";
    const { latestContext } = keyboardInputService;
    return autoCapitalize && latestContext && isAtSentenceStart(latestContext) ? "shift" : "off";
  };
  const getInitialState = () => ({
    shiftState: getInitialShiftState(),
    viewMode: "alpha",
    pressedCellKey: null,
    overlay: null,
    isCursorMoving: false,
    isCandidatePanelOpen: false,
  });
  let lastShiftTapAt = Number.NEGATIVE_INFINITY;
  /**
   * Increases when the user types a letter or taps shift, and when `startAutoShift` is called. This
   * invalidates the functions that earlier calls of `startAutoShift` returned.
   */
  let shiftRevision = 0;
  let cachedLayout: { view: KeyboardLayoutView; gridSize: Size; cells: InputKeyCell[] } | undefined;
  return createStore<InputMethodInfoState>()((set, get) => ({
    method,
    gridSize: latestGridSize,
    ...getInitialState(),

    setGridSize({ width, height }) {
      const { gridSize } = get();
      if (width === gridSize.width && height === gridSize.height) return;
      latestGridSize = { width, height };
      set({ gridSize: latestGridSize });
    },
    getLayoutView: () => (views[get().viewMode] ?? views.numeric) as KeyboardLayoutView,
    getCells() {
      const { gridSize } = get();
      const view = get().getLayoutView();
      if (cachedLayout?.view !== view || cachedLayout.gridSize !== gridSize) {
        cachedLayout = { view, gridSize, cells: buildKeyCells(view, gridSize) };
      }
      return cachedLayout.cells;
    },
    toggleShift() {
      shiftRevision++;
      const { shiftState } = get();
      const isDoubleTap = performance.now() - lastShiftTapAt < MAX_DOUBLE_TAP_DELAY_MS;
      lastShiftTapAt = performance.now();
      if (isDoubleTap && shiftState !== "capsLock") {
        capsLockedMethodIds.add(method.id);
        set({ shiftState: "capsLock" });
      } else {
        capsLockedMethodIds.delete(method.id);
        set({ shiftState: shiftState === "off" ? "shift" : "off" });
      }
    },
    autoLowerShift() {
      // Reset the double-tap detection, so that one tap on shift before the letter and one after it
      // don't turn on caps lock.
      lastShiftTapAt = Number.NEGATIVE_INFINITY;
      shiftRevision++;
      if (get().shiftState === "shift") set({ shiftState: "off" });
    },
    startAutoShift() {
      const revisionAtStart = ++shiftRevision;
      return (shouldCapitalize) => {
        if (revisionAtStart !== shiftRevision || get().shiftState === "capsLock") return;
        set({ shiftState: autoCapitalize && shouldCapitalize() ? "shift" : "off" });
      };
    },
    setViewMode: (viewMode) => set({ viewMode, isCandidatePanelOpen: false }),
    reset: () => set(getInitialState()),
  }));
}

export const InputMethodInfoContext = createContext<InputMethodInfoStore | null>(null);

/**
 * Returns the page's store without subscribing to it, so the component doesn't re-render when the
 * state changes. Use it in event handlers.
 */
export function useInputMethodInfoStore(): InputMethodInfoStore {
  const store = useContext(InputMethodInfoContext);
  if (!store) throw new Error("useInputMethodInfoStore must be used within Provider");
  return store;
}

export function useInputMethodInfoState<Selected>(
  select: (state: InputMethodInfoState) => Selected,
): Selected {
  return useStore(useInputMethodInfoStore(), select);
}
