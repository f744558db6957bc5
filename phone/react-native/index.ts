/**
 * The module "react-native" in the phone's browser page: react-native-web's
 * views, and the phone's own answers where those of a browser would not do.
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
