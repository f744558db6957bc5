import { PermissionsAndroid } from "react-native";
import { IS_IOS } from "../../foundation/platformConstants";

/**
 * Checks the microphone permission without requesting it. Always true on iOS, which handles the
 * permission itself when the microphone is opened.
 */
export const isMicrophoneAllowed = async (): Promise<boolean> =>
  IS_IOS || PermissionsAndroid.check(PermissionsAndroid.PERMISSIONS.RECORD_AUDIO);
