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

/** Blurs the content behind this view. Renders nothing if the native view is missing. */
export function BlurView(props: Props) {
  return NativeBlurView && <NativeBlurView {...props} />;
}
