import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { runBeside } from "../../foundation/tasks/runBeside";
import { useVoiceRecorderState } from "../../services/voice/voiceRecorderStore";
import { useTranscriptProcessState } from "./transcriptProcessState";
import { transcriptTrackerService } from "./transcriptTrackerService";

/** An older result belongs to a field that the person has left. */
const MAX_AGE = 500;
const MIN_DISTANCE = 100;
/** From this length on a rewrite takes long enough to show that it runs. */
const LONG_TEXT = 50;

// They outlive the keyboard's tree, which goes when the keyboard hides.
let handledTime = 0;
let handledAudioId: string | undefined;

let lookAgain: ReturnType<typeof setTimeout> | undefined;

/** Writes the text of a dictation that has just succeeded into the host's field, once. */
export function receiveRefinedText(): void {
  clearTimeout(lookAgain);
  const state = useVoiceRecorderState.getState();
  if (state.status !== VoiceRecorderStatusEnum.SUCCESS || !state.refinedText) return;
  const now = Date.now();
  const age = now - state.timestamp;
  if (age === 0) {
    // Only a result from before this moment is sure to be no left-over of a clock set back.
    lookAgain = setTimeout(receiveRefinedText, 1);
    return;
  }
  if (age < 0 || age >= MAX_AGE || Math.abs(now - handledTime) <= MIN_DISTANCE) return;
  if (state.audioId && state.audioId === handledAudioId) return;
  handledTime = now;
  handledAudioId = state.audioId;
  runBeside(insertRefinedText(state.refinedText, state));
}

export const stopReceiving = () => clearTimeout(lookAgain);

async function insertRefinedText(
  refinedText: string,
  { sessionMode, processMode }: VoiceRecorderStateRecord,
): Promise<void> {
  // Taken now: the next dictation may begin before this text is written.
  const { pendingSnapshot } = transcriptTrackerService.getState();
  const replaced = sessionMode === VoiceSessionModeEnum.COMMAND && pendingSnapshot?.selectedText;
  if (!replaced) {
    await transcriptTrackerService.insertText(refinedText);
    return;
  }
  if (replaced.length >= LONG_TEXT) {
    const recorderStatus = VoiceRecorderStatusEnum.PROCESSING;
    useTranscriptProcessState.setState({ recorderStatus, processMode });
  }
  try {
    await transcriptTrackerService.replaceText(replaced, refinedText, pendingSnapshot);
  } finally {
    if (useTranscriptProcessState.getState().recorderStatus) {
      useTranscriptProcessState.setState({}, true);
    }
  }
}
