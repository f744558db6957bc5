import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { KeepActiveMode } from "./KeepActiveMode";

/** For iOS alone: elsewhere the keyboard opens the microphone itself. */
export function showKeepActiveModeSheet(): void {
  GlobalActionSheet.show({
    render: ({ close }) => <KeepActiveMode onChangeAudioCloseDelay={close} />,
  });
}
