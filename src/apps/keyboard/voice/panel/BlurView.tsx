import { requireNativeComponent, type StyleProp, UIManager, type ViewStyle } from "react-native";

interface Props {
  style?: StyleProp<ViewStyle>;
  blurStyle?: string;
  blurIntensity?: number;
  darkenIntensity?: number;
  fadePercent?: number;
}

const NATIVE_VIEW_NAME = "QVBlurViewModule";
const NativeBlurView = UIManager.hasViewManagerConfig(NATIVE_VIEW_NAME)
  ? requireNativeComponent<Props>(NATIVE_VIEW_NAME)
  : null;

/** Blurs what lies behind it; nothing on a phone that has no such view. */
export function BlurView(props: Props) {
  return NativeBlurView && <NativeBlurView {...props} />;
}
