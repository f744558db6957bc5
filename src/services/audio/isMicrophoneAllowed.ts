import { PermissionsAndroid } from "react-native";
import { IS_IOS } from "../../foundation/platformConstants";

/** Without asking the user. iOS says so itself when the microphone is to open. */
export const isMicrophoneAllowed = async (): Promise<boolean> =>
  IS_IOS || PermissionsAndroid.check(PermissionsAndroid.PERMISSIONS.RECORD_AUDIO);
