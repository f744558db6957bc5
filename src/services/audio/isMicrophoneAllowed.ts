import { PermissionsAndroid } from "react-native";
import { IS_IOS } from "../../foundation/platformConstants";

/**
 * Checks the microphone permission without requesting it. Always true on iOS, because iOS asks for
 * the permission itself when the app opens the microphone.
 */
export const isMicrophoneAllowed = async (): Promise<boolean> =>
  IS_IOS || PermissionsAndroid.check(PermissionsAndroid.PERMISSIONS.RECORD_AUDIO);
