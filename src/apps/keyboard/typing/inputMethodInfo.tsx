import { createContext, useContext } from "react";
import { createStore, type StoreApi, useStore } from "zustand";
import type { InputMethod, KeyboardLayoutView } from "../../../input-methods/InputMethod";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { buildCells, type InputKeyCell, type Size } from "./keys/buildCells";
import type { ShiftState } from "./keys/InputKey";
import { isAtSentenceStart } from "./keys/isAtSentenceStart";
import type { KeyOverlay } from "./overlays/KeyOverlay";

/** What one page of keys shows. */
export interface InputMethodInfoState {
  readonly method: InputMethod;
  /** Of the room for the keys. */
  gridSize: Size;
  shiftState: ShiftState;
  viewMode: string;
  /** The cell under the finger. */
  pressedCellKey: number | null;
  /** What rises from that key. */
  overlay: KeyOverlay | null;
  /** The space bar moves the caret. */
  isCursorMoving: boolean;
  /** Candidates cover the keys. */
  isCandidatePanelOpen: boolean;

  setGridSize(size: Size): void;
  getLayoutView(): KeyboardLayoutView;
  /** The keys of the view, in their places. */
  getCells(): InputKeyCell[];
  toggleShift(): void;
  /** After one capital. */
  autoLowerShift(): void;
  /** Answers how to say whether the next letter is a capital: that is asked until a key has settled it. */
  startAutoShift(): (shouldCapitalize: () => boolean) => void;
  setViewMode(viewMode: string): void;
  /** As it is before anybody has touched it. */
  reset(): void;
}

export type InputMethodInfoStore = StoreApi<InputMethodInfoState>;

/** Two taps on shift within this time lock it. */
const MAX_DOUBLE_TAP_DELAY_MS = 350;

/** Input methods with caps lock on: their pages come and go, and it stays until the keyboard hides. */
const capsLockedMethodIds = new Set<string>();
keyboardInputService.addListener("onKeyboardWillHide", () => capsLockedMethodIds.clear());

/** All pages have the same: one that opens later is drawn with its keys at once. */
let latestGridSize: Size = { width: 0, height: 0 };

export function createInputMethodInfoStore(method: InputMethod): InputMethodInfoStore {
  const { views } = method.layout;
  const { autoCapitalize } = method.behaviors;
  /** As far as the host has told: the first picture does not wait for it. */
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
  /** Counts whatever settles the next letter's case. */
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
        cachedLayout = { view, gridSize, cells: buildCells(view, gridSize) };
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
      // Two taps with a letter between them are none on each other's heels.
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

/** For handlers, which read it when they run. */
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
