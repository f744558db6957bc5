import { isKeyboardApp } from "../../foundation/appConstants";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { useDictation } from "./dictation";
import { readVoiceRecorderState } from "./voiceRecorderStore";

const { IDLE, SUCCESS } = VoiceRecorderStatusEnum;

/**
 * Returns whether a dictation in either app may still need its recording. The other app may have
 * been killed after it published its state, so it must also respond to a ping.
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
