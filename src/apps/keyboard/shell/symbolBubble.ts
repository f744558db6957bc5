import { create } from "zustand";

export type SymbolBubbleItem = string | { type: string; value?: string; label?: string };

export interface SymbolBubblePayload {
  items: SymbolBubbleItem[];
  /** The held key, in window coordinates. */
  keyLayout: { x: number; y: number; left: number; top: number; width: number; height: number };
  onSelect(item: SymbolBubbleItem): void;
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
