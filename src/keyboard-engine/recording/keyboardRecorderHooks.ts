import { useEffect, useMemo } from "react";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { useVoiceRecorderState } from "../../services/voice/voiceRecorderStore";
import { triggerKeyboardHaptic } from "../haptics";
import { useKeyboardContext } from "../host/keyboardContext";
import { cancelVoiceRecording } from "./cancelVoiceRecording";
import { restSpeechMode } from "./restSpeechMode";
import { retryProcessing } from "./retryProcessing";
import {
  InteractionModeEnum,
  speechModeActions,
  TranscriptionModeEnum,
  useSpeechModeState,
} from "./speechModeState";
import { startVoiceRecording } from "./startVoiceRecording";
import { useMainAppWatch } from "./useMainAppWatch";

export { useVoiceRecorderState };

const { IDLE, STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

/** Two presses in a row mean one stop. */
const STOP_GUARD_TIME = 1000;
let lastStop = Number.NEGATIVE_INFINITY;

async function cancelRecording(): Promise<void> {
  lastStop = Number.NEGATIVE_INFINITY;
  await cancelVoiceRecording();
}

async function stopRecording(): Promise<void> {
  const { status } = useVoiceRecorderState.getState();
  if (Date.now() - lastStop < STOP_GUARD_TIME || status === PROCESSING) return;
  if (status !== RECORDING && status !== STARTING) {
    await cancelRecording();
    return;
  }
  lastStop = Date.now();
  useVoiceRecorderState.setState({ timestamp: lastStop, status: PROCESSING });
  await darwinEventBusService.emit("onStopVoiceRecording");
}

/** What the voice controls can do. The dictation itself runs in the voice services. */
export function useVoiceRecorderActions() {
  const { hostAppBundleId } = useKeyboardContext();
  return useMemo(
    () => ({
      /** In the mode that the controls show, unless the caller knows a later one. */
      startRecording: (mode = useSpeechModeState.getState().transcriptionMode) => {
        // The stop before belonged to another recording.
        lastStop = Number.NEGATIVE_INFINITY;
        return startVoiceRecording(mode, hostAppBundleId);
      },
      stopRecording,
      cancelRecording,
      retryProcessing,
    }),
    [hostAppBundleId],
  );
}

/** Lets the keyboard answer to every state of a dictation, whoever caused it. */
export function useInitVoiceRecorder(): void {
  useMainAppWatch();
  useEffect(() => {
    let current: VoiceRecorderStatusEnum | undefined;
    const answer = (status: VoiceRecorderStatusEnum) => {
      if (status === current) return;
      const previous = current;
      current = status;
      answerStatus(status, previous);
    };
    answer(useVoiceRecorderState.getState().status);
    return useVoiceRecorderState.subscribe(({ status }) => answer(status));
  }, []);
}

function answerStatus(
  status: VoiceRecorderStatusEnum,
  previous: VoiceRecorderStatusEnum | undefined,
): void {
  switch (status) {
    case IDLE:
      speechModeActions.setOpacityVisible();
      if (previous === PROCESSING || previous === RECORDING) restSpeechMode();
      return;
    case ERROR:
      restSpeechMode();
      return;
    case STARTING:
    case RECORDING:
      triggerKeyboardHaptic();
      speechModeActions.setOpacityInvisible();
      speechModeActions.stopProgressAnimation();
      return;
    case PROCESSING:
      speechModeActions.setOpacityInvisible();
      speechModeActions.stopProgressAnimation();
      speechModeActions.startProgressAnimation();
      return;
    case SUCCESS:
      speechModeActions.updateSpeechMode({
        transcriptionMode: TranscriptionModeEnum.DICTATION,
        interactionMode: InteractionModeEnum.IDLE,
        completeProgress: true,
      });
  }
}
