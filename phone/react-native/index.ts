/**
 * The module "react-native" in the browser. It extends react-native-web, and replaces everything
 * that has to behave as on Android.
 */
import "./animatedStyle";

export * from "react-native-web";
export { KeyboardAvoidingView } from "./KeyboardAvoidingView";
export { Modal } from "./Modal";
export { requireNativeComponent, UIManager } from "./nativeViews";
export { Pressable } from "./Pressable";
export {
  AccessibilityInfo,
  Alert,
  Appearance,
  AppState,
  BackHandler,
  DeviceEventEmitter,
  Dimensions,
  I18nManager,
  Keyboard,
  Linking,
  NativeEventEmitter,
  NativeModules,
  PermissionsAndroid,
  PixelRatio,
  Platform,
  TurboModuleRegistry,
  useColorScheme,
  useWindowDimensions,
} from "./system";
export { Text } from "./Text";
export { TextInput } from "./TextInput";
export { View } from "./View";
