import { create } from "zustand";
import type { KeyDefinition } from "../../../input-methods/InputMethod";
import type { KeyLayout } from "./KeyLayout";

export interface SymbolBubblePayload {
  items: KeyDefinition[];
  /** Position and size of the pressed key. */
  keyLayout: KeyLayout;
  onSelect(item: KeyDefinition): void;
  onDismiss(): void;
}

interface SymbolBubbleState {
  visible: boolean;
  payload: SymbolBubblePayload | null;
}

/**
 * Row of symbols above a key that the user holds. The pages can't be swiped while the row is open.
 */
export const useSymbolBubbleStore = create<SymbolBubbleState>()(() => ({
  visible: false,
  payload: null,
}));

export const showSymbolBubble = (payload: SymbolBubblePayload) =>
  useSymbolBubbleStore.setState({ visible: true, payload });

export const hideSymbolBubble = () =>
  useSymbolBubbleStore.setState({ visible: false, payload: null });
