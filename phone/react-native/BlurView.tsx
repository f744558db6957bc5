/** @jsxImportSource react */
import type { ReactNode } from "react";
import { View } from "react-native-web";

interface Props {
  style?: unknown;
  blurIntensity?: number;
  darkenIntensity?: number;
}

/** The native view that blurs the content behind it. */
export function BlurView({ style, blurIntensity = 0, darkenIntensity = 0 }: Props): ReactNode {
  const blurStyle = {
    backdropFilter: `blur(${blurIntensity / 2}px)`,
    backgroundColor: `rgba(0, 0, 0, ${darkenIntensity})`,
  };
  return <View pointerEvents="none" style={[style, blurStyle]} />;
}
