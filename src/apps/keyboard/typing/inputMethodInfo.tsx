import { createContext, useContext } from "react";
import { createStore, type StoreApi, useStore } from "zustand";
import type { InputMethod, KeyboardLayoutView } from "../../../input-methods/InputMethod";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { beginsSentence } from "./keys/beginsSentence";
import { buildCells, type InputKeyCell, type Size } from "./keys/buildCells";
import type { ShiftState } from "./keys/InputKey";
import type { KeyOverlay } from "./overlays/KeyOverlay";

/** What one page of keys shows. */
export interface InputMethodInfo {
  readonly method: InputMethod;
  /** Of the room for the keys. */
  size: Size;
  shiftState: ShiftState;
  viewMode: string;
  /** The cell under the finger. */
  pressedCell: number | null;
  /** What rises from that key. */
  overlay: KeyOverlay | null;
  /** The space bar moves the caret. */
  isCursorMoving: boolean;
  /** Candidates cover the keys. */
  isCandidatePanelOpen: boolean;

  layOut(size: Size): void;
  getView(): KeyboardLayoutView;
  /** The keys of the view, in their places. */
  getCells(): InputKeyCell[];
  toggleShift(): void;
  /** After one capital. */
  autoLowerShift(): void;
  /** Answers how to say whether the next letter is a capital: that is asked until a key has settled it. */
  expectCapital(): (isCapital: () => boolean) => void;
  setViewMode(viewMode: string): void;
  /** As it is before anybody has touched it. */
  reset(): void;
}

export type InputMethodInfoStore = StoreApi<InputMethodInfo>;

/** Two taps on shift within this time lock it. */
const DOUBLE_TAP = 350;

/** Input methods with caps lock on: their pages come and go, and it stays until the keyboard hides. */
const capsLocked = new Set<string>();
keyboardInputService.addListener("onKeyboardWillHide", () => capsLocked.clear());

/** All pages have the same: one that opens later is drawn with its keys at once. */
let latestSize: Size = { width: 0, height: 0 };

export function createInputMethodInfoStore(method: InputMethod): InputMethodInfoStore {
  const { views } = method.layout;
  const { autoCapitalize } = method.behaviors;
  /** As far as the host has told: the first picture does not wait for it. */
  const shiftOnOpening = (): ShiftState => {
    if (capsLocked.has(method.id)) return "capsLock";
    const { latestContext } = keyboardInputService;
    return autoCapitalize && latestContext && beginsSentence(latestContext) ? "shift" : "off";
  };
  const untouched = () => ({
    shiftState: shiftOnOpening(),
    viewMode: "alpha",
    pressedCell: null,
    overlay: null,
    isCursorMoving: false,
    isCandidatePanelOpen: false,
  });
  let lastShiftAt = Number.NEGATIVE_INFINITY;
  /** Counts whatever settles the next letter's case. */
  let revision = 0;
  let cells: { view: KeyboardLayoutView; size: Size; placed: InputKeyCell[] } | undefined;
  return createStore<InputMethodInfo>()((set, get) => ({
    method,
    size: latestSize,
    ...untouched(),

    layOut({ width, height }) {
      const { size } = get();
      if (width === size.width && height === size.height) return;
      latestSize = { width, height };
      set({ size: latestSize });
    },
    getView: () => (views[get().viewMode] ?? views.numeric) as KeyboardLayoutView,
    getCells() {
      const { size } = get();
      const view = get().getView();
      if (cells?.view !== view || cells.size !== size) {
        cells = { view, size, placed: buildCells(view, size) };
      }
      return cells.placed;
    },
    toggleShift() {
      revision++;
      const { shiftState } = get();
      const isDouble = performance.now() - lastShiftAt < DOUBLE_TAP;
      lastShiftAt = performance.now();
      if (isDouble && shiftState !== "capsLock") {
        capsLocked.add(method.id);
        set({ shiftState: "capsLock" });
      } else {
        capsLocked.delete(method.id);
        set({ shiftState: shiftState === "off" ? "shift" : "off" });
      }
    },
    autoLowerShift() {
      // Two taps with a letter between them are none on each other's heels.
      lastShiftAt = Number.NEGATIVE_INFINITY;
      revision++;
      if (get().shiftState === "shift") set({ shiftState: "off" });
    },
    expectCapital() {
      const expected = ++revision;
      return (isCapital) => {
        if (expected !== revision || get().shiftState === "capsLock") return;
        set({ shiftState: autoCapitalize && isCapital() ? "shift" : "off" });
      };
    },
    setViewMode: (viewMode) => set({ viewMode, isCandidatePanelOpen: false }),
    reset: () => set(untouched()),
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
  select: (state: InputMethodInfo) => Selected,
): Selected {
  return useStore(useInputMethodInfoStore(), select);
}
