import { useLayoutEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { type SymbolBubblePayload, useSymbolBubbleStore } from "../../shell/symbolBubble";
import { SymbolBubbleMenu } from "./SymbolBubbleMenu";
import { useSymbolSelection } from "./useSymbolSelection";

/**
 * Displays the open symbol bubble on top of everything else on the voice page. This layer ignores
 * touches.
 */
export function SymbolBubbleLayer() {
  const payload = useSymbolBubbleStore((state) => (state.visible ? state.payload : null));
  return payload && <SymbolBubble payload={payload} />;
}

function SymbolBubble({ payload }: { payload: SymbolBubblePayload }) {
  const selectedIndex = useSymbolSelection(payload);
  const layerRef = useRef<View>(null);
  const [origin, setOrigin] = useState<{ x: number; y: number } | null>(null);
  // `keyLayout` is relative to the keyboard, but the bubble's position must be relative to this
  // layer.
  useLayoutEffect(() => {
    layerRef.current?.measure((_x, _y, _width, _height, x, y) => setOrigin({ x, y }));
  }, []);
  const { items, keyLayout } = payload;
  return (
    <View ref={layerRef} collapsable={false} pointerEvents="none" style={StyleSheet.absoluteFill}>
      {origin && (
        <SymbolBubbleMenu
          items={items}
          selectedIndex={selectedIndex}
          keyLayout={{
            ...keyLayout,
            x: keyLayout.x - origin.x,
            y: keyLayout.y - origin.y,
          }}
        />
      )}
    </View>
  );
}
