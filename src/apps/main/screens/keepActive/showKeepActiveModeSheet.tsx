import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { KeepActiveMode } from "./KeepActiveMode";

/**
 * Opens the settings for how the main app stays ready for the keyboard. Only for iOS: on Android,
 * the keyboard opens the microphone itself.
 */
export function showKeepActiveModeSheet(): void {
  GlobalActionSheet.show({
    render: ({ close }) => <KeepActiveMode onChangeAudioCloseDelay={close} />,
  });
}
