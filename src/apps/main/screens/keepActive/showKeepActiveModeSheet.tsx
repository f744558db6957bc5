import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { KeepActiveMode } from "./KeepActiveMode";

/**
 * Opens a sheet with the settings for how the main app stays ready to record for the keyboard. Only
 * needed on iOS, because an Android keyboard opens the microphone itself.
 */
export function showKeepActiveModeSheet(): void {
  GlobalActionSheet.show({
    render: ({ close }) => <KeepActiveMode onChangeAudioCloseDelay={close} />,
  });
}
