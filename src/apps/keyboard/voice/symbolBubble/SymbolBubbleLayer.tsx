export function SymbolBubbleLayer() {
  return null;
}
