import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { type Dictation, useDictation } from "../../services/voice/dictation";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";
import { getContextSnapshot } from "../host/contextSnapshot";
import { useTrackedTranscriptState } from "./trackedTranscriptState";
import { transcriptTrackerService } from "./transcriptTrackerService";

const { ERROR, SUCCESS } = VoiceRecorderStatusEnum;

/** From this length on a rewrite takes long enough to show that it runs. */
const LONG_TEXT = 50;

/** Writes each text into the host's field as it comes. Returns how to stop. */
export const receiveRefinedTexts = (): (() => void) =>
  // Not by way of a render: it is on its way to the host before anything is drawn.
  useDictation.subscribe((now, before) => {
    if (now.status !== SUCCESS || before.status === SUCCESS || !now.refinedText) return;
    fireAndForget(write(now, now.refinedText, before.status === ERROR));
  });

async function write(
  { audioId, sessionMode, field }: Dictation,
  text: string,
  isAskedAgain: boolean,
): Promise<void> {
  const replaced = sessionMode === VoiceSessionModeEnum.COMMAND && field?.selectedText;
  let isWritten = replaced ? await rewrite(replaced, text, field) : false;
  // A rewrite that finds its place no more goes to the caret only when somebody wants it there.
  if (!isWritten && (!replaced || isAskedAgain)) {
    isWritten = await transcriptTrackerService.insertText(text, field);
  }
  if (!isWritten) voiceRecorderService.handleUnwritten(audioId, text);
}

async function rewrite(old: string, text: string, field: Dictation["field"]): Promise<boolean> {
  useTrackedTranscriptState.setState({ isRewriting: old.length >= LONG_TEXT });
  const isWritten = await transcriptTrackerService.replaceText(
    old,
    text,
    field && getContextSnapshot(field),
  );
  useTrackedTranscriptState.setState({ isRewriting: false });
  return isWritten;
}
