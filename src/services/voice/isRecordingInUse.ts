import { isKeyboardApp } from "../../foundation/appConstants";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { useDictation } from "./dictation";
import { readVoiceRecorderState } from "./voiceRecorderStore";

const { IDLE, SUCCESS } = VoiceRecorderStatusEnum;

/**
 * Returns whether the keyboard or the main app may still need the recording of its dictation. Pings
 * the other app, because its published state is stale if the app was killed.
 */
export async function isRecordingInUse(): Promise<boolean> {
  const needsRecording = ({ status }: { status: VoiceRecorderStatusEnum }) =>
    status !== IDLE && status !== SUCCESS;
  const dictation = useDictation.getState();
  if (!dictation.isRemote && needsRecording(dictation)) return true;
  const publishedState = await readVoiceRecorderState();
  if (!publishedState || !needsRecording(publishedState)) return false;
  return (await darwinEventBusService.pingApp(isKeyboardApp() ? "main" : "keyboard")).success;
}
