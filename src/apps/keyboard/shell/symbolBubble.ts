import { create } from "zustand";
import type { KeyDefinition } from "../../../input-methods/InputMethod";
import type { KeyLayout } from "./KeyLayout";

export interface SymbolBubblePayload {
  items: KeyDefinition[];
  /** The held key. */
  keyLayout: KeyLayout;
  onSelect(item: KeyDefinition): void;
  onDismiss(): void;
}

interface SymbolBubbleState {
  visible: boolean;
  payload: SymbolBubblePayload | null;
}

/** The row of symbols over a held key; the pages stay in place while it is open. */
export const useSymbolBubbleStore = create<SymbolBubbleState>()(() => ({
  visible: false,
  payload: null,
}));

export const showSymbolBubble = (payload: SymbolBubblePayload) =>
  useSymbolBubbleStore.setState({ visible: true, payload });

export const hideSymbolBubble = () =>
  useSymbolBubbleStore.setState({ visible: false, payload: null });
