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
 * State of the symbol bubble, which is a row of symbols above a long-pressed key. Page swipes are
 * blocked while it is open.
 */
export const useSymbolBubbleStore = create<SymbolBubbleState>()(() => ({
  visible: false,
  payload: null,
}));

export const showSymbolBubble = (payload: SymbolBubblePayload) =>
  useSymbolBubbleStore.setState({ visible: true, payload });

export const hideSymbolBubble = () =>
  useSymbolBubbleStore.setState({ visible: false, payload: null });
